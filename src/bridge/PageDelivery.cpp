#include "bridge/PageDelivery.h"

#include "bridge/ByteStreams.h"
#include "engine/control/EngineApi.h"

#include <algorithm>
#include <string>

using hostara::BitImage;

namespace {

// The image's rows as the engine takes them: blank beyond the width.
std::string rowsOf(const BitImage& image) {
    std::string rows(image.rows.begin(), image.rows.end());
    const size_t stride = size_t(image.bytesPerRow), lastByte = size_t(image.width / 8);
    for (size_t row = 0; row < size_t(image.height); ++row) {
        if (lastByte == stride) break;
        char* bytes = rows.data() + row * stride;
        bytes[lastByte] = char(uint8_t(bytes[lastByte]) & ~(0xFF >> image.width % 8));
        std::fill(bytes + lastByte + 1, bytes + stride, '\0');
    }
    return rows;
}

}

bool giveImage(const BitImage& image) {
    PageSetup setup{};
    setup.xDpi = image.xDpi;
    setup.yDpi = image.yDpi;
    setup.width = image.width;
    setup.height = setup.rowsPerStrip = image.height;
    setup.rowBytes = image.bytesPerRow;
    if (D_SetPage(setup) != 0) return false;
    const std::string rows = rowsOf(image);
    CIoBufferObj stream{std::string_view(rows)};
    int streamFlags = 0;
    return D_ReadPageImage(*stream.callbacks(), streamFlags) == 0;
}
