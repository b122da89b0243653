#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/rulings/RulingMasks.h"

namespace {

// In pixels of the large image. At the corners of a frame its sides pass for print beside each other.
constexpr int dotGap = 4, mostThickness = 6, besidePrint = 8, cornerGap = 3 * besidePrint, beside = 20;

struct DottedLines {
    Bitmap level, upright;
};

DottedLines dottedLines(const Bitmap& large, const PassSettings& settings) {
    const int length = settings.resolution.workXDpi / 2, height = settings.resolution.workYDpi / 2;
    const Bitmap joined = united(closedH(large, dotGap), closedV(large, dotGap));
    const Bitmap highPrint = dilatedH(openedV(joined, mostThickness), besidePrint);
    const Bitmap widePrint = dilatedV(openedH(joined, mostThickness), besidePrint);
    return {openedH(closedH(without(large, highPrint), dotGap), length),
            openedV(closedV(without(large, widePrint), dotGap), height)};
}

// Rows of dots that meet no upright line lead the eye through a list.
DottedLines sidesOfFrames(const DottedLines& lines, const RulingMasks& rulings) {
    const Bitmap level = dilatedH(lines.level, cornerGap), upright = dilatedV(lines.upright, cornerGap);
    const Bitmap levelRulings = dilatedH(doubled(rulings.horizontal), cornerGap);
    const Bitmap uprightRulings = dilatedV(doubled(rulings.vertical), cornerGap);
    return {
        common(connectedTo(common(level, united(upright, uprightRulings)), level, FillMode::Connected8), lines.level),
        common(connectedTo(common(upright, united(level, levelRulings)), upright, FillMode::Connected8),
               lines.upright)};
}

} // namespace

void takeDottedFrames(RulingMasks& rulings, Bitmap& large, const PassSettings& settings) {
    const DottedLines lines = dottedLines(large, settings);
    if (Bm_IsEmpty(lines.upright)) return;
    const DottedLines sides = sidesOfFrames(lines, rulings);
    if (Bm_IsEmpty(sides.upright)) return;
    add(rulings.horizontal, halved(sides.level));
    add(rulings.vertical, halved(sides.upright));

    const Bitmap all = doubled(united(rulings.horizontal, rulings.vertical));
    const Bitmap linked = dilatedH(dilatedV(all, cornerGap), cornerGap);
    const Bitmap frames = common(all, connectedTo(united(sides.level, sides.upright), linked, FillMode::Connected8));
    remove(large, frames);
    // Their remains hang on them. Print in a narrow box stands free.
    const Bitmap around = dilatedH(dilatedV(frames, beside), beside),
                 touch = dilatedH(dilatedV(frames, dotGap), dotGap);
    const Bitmap joined = common(united(closedH(large, dotGap), closedV(large, dotGap)), around);
    const Bitmap words =
        connectedTo(erodedV(erodedH(joined, 2 * mostThickness), mostThickness), joined, FillMode::Connected8);
    const Bitmap remains = connectedTo(touch, without(joined, words), FillMode::Connected8);
    remove(large, without(remains, connectedTo(without(large, around), large, FillMode::Connected8)));
}
