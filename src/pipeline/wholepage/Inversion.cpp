#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "pipeline/PipelineHooks.h"
#include "repair/LettersInLines.h"

#include <algorithm>

namespace {

int countLetters(Print print) {
    const LettersInLines letters = findLettersInLines(Eng_PageImage(), Eng_Page().yDpi, print);
    return std::max(letters.across, letters.down);
}

} // namespace

// A dark picture, or the black around a small page, is no reason to invert the page: light letters are.
int Pg_TestInverted(bool& isInverted) {
    constexpr int fewest = 20;
    const Bitmap& page = Eng_PageImage();
    isInverted = 2 * Bm_CountPixels(page) > int64_t(page.width) * page.height;
    if (isInverted) {
        const int light = countLetters(Print::Light);
        isInverted = light >= fewest && light > countLetters(Print::Dark);
    }
    Eng_SetState(State::Inverted, isInverted);
    return 0;
}
