/*
 * Makes, resets and empties the label map of a reduced page. The reset rebuilds a freed plane from
 * the width and height that the descriptor keeps.
 */
#include "imaging/PageImageDescriptor.h"

namespace {

std::optional<PixelPlane> labelPlane(int width, int height) {
    return Bm_CreatePixelPlane(width, height, 1, CellKind::Label);
}

}

std::optional<PageImageDescriptor> Bm_CreateImageDescriptor(int width, int height, int xShift, int yShift) {
    std::optional<PixelPlane> plane = labelPlane(width, height);
    if (!plane || xShift < 0 || yShift < 0) return {};
    return PageImageDescriptor{std::move(*plane), width, height, xShift, yShift};
}

void Bm_ResetImageDescriptor(PageImageDescriptor& descriptor, int value) {
    // A plane that still has its words is not made again, only overwritten below.
    if (descriptor.plane.words.empty()) descriptor.plane = *labelPlane(descriptor.width, descriptor.height);
    descriptor.zoneBounds = {};
    Bm_FillPlane(descriptor.plane, value);
}

void Bm_FreePlaneOfDescriptor(PageImageDescriptor& descriptor) { descriptor.plane = {}; }
