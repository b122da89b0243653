/*
 * Measures how far the page leans and turns the page image straight by a small angle. Pg_Deskew
 * measures once, leaves angle and confidence in the engine state, and marks a correction as
 * pending when the whole page and its text alone both lean too much. The pending correction is
 * made at once, or by a later call when the page may still lie on its side. What is known lasts
 * from call to call in skew and in the engine state, so Pg_ResetSkewState has to clear both before
 * another page is measured.
 */
#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "engine/RunControl.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/scaling/SkewDetection.h"
#include "imaging/scaling/SmallAngleRotation.h"
#include "pipeline/PipelineHooks.h"
#include "repair/LettersInLines.h"

#include <algorithm>
#include <cstdlib>

namespace {

struct Skew {
    bool isMeasured = false, isPending = false; // pending: to be corrected once the page is known to stand upright
};

Skew skew;

struct Tilt {
    int angle = 0, confidence = 0;
};

// The edges of a scan are not looked at.
Tilt tiltOf(const Bitmap& image) {
    constexpr int border = 32, smallestPage = 128, lineStep = 4;
    if (image.width < smallestPage || image.height < smallestPage) return {};
    const PageGeometry& page = Eng_Page();
    // An image row has eight pixels to a byte, so 32 pixels of border are 4 bytes. The border has
    // to stay a multiple of 8 for the inner rows to start at a whole byte. The smallest page, 128
    // by 128, leaves 64 by 64 pixels to measure.
    const ImageRows all = imageRows(image), inner{all.first + border * all.bytesPerRow + border / 8, all.bytesPerRow,
                                                  all.width - 2 * border, all.height - 2 * border};
    Tilt tilt;
    Ip_DetectSkew(Ip_State(), inner, lineStep, page.xDpi, page.yDpi, tilt.angle, tilt.confidence);
    return tilt;
}

void measureSkew() {
    const Tilt tilt = tiltOf(Eng_PageImage());
    Eng_SetState(State::SkewMeasured, tilt.angle);
    Eng_SetState(State::SkewToCorrect, tilt.angle);
    Eng_SetState(State::SkewConfidence, tilt.confidence);
    skew.isMeasured = true;
}

// Pictures have edges of their own.
bool hasLetters() {
    const LettersInLines letters = findLettersInLines(Eng_PageImage(), Eng_Page().yDpi, Print::Dark);
    return letters.across || letters.down;
}

// Rulings are sharper than text, and may lean where it is level.
Tilt tiltOfText() {
    constexpr int roughEdge = 2;
    const Bitmap& image = Eng_PageImage();
    // Ink that runs on for about half an inch, 150 pixels at 300 dpi, counts as a ruling. It is
    // made five rows high before it is taken out, so that two rows of rough edge on either side go
    // with it.
    const Bitmap rulings = Bm_DropShortRunsH(image, Eng_Page().xDpi / 2);
    return tiltOf(without(image, dilatedV(rulings, 1 + 2 * roughEdge)));
}

// The stored angle and confidence are tested first because they cost nothing, then the letters,
// and last comes a second measurement. The text must pass the same two limits as the whole page,
// or else slanting rulings could turn level text.
bool isWorthCorrecting() {
    const bool joinsBlocks = Eng_GetParam(Param::JoinBlocks) && !Eng_IsLowResolution();
    const int largest = Eng_GetParam(joinsBlocks ? Param::JoinedBlocksSkew : Param::LargestSkew);
    const auto isSure = [](int confidence) { return confidence > Eng_GetParam(Param::SkewConfidence); };
    if (std::abs(Eng_GetState(State::SkewToCorrect)) <= largest || !isSure(Eng_GetState(State::SkewConfidence)) ||
        !hasLetters())
        return false;
    const Tilt text = tiltOfText();
    return std::abs(text.angle) > largest || !isSure(text.confidence);
}

void correctSkew() {
    // A larger angle is corrected only as far as the limit, and SkewApplied gets the angle that
    // was really used. The angle still to correct becomes zero while the measurement stays valid,
    // which keeps a later Pg_Deskew from turning the page again.
    const int angle = std::clamp(Eng_GetState(State::SkewToCorrect), -largestSmallAngle, largestSmallAngle);
    const PageGeometry& page = Eng_Page();
    Ip_RotateSmallAngle(Ip_State(), page.rows, angle, page.xDpi, page.yDpi);
    Eng_EditPage().skewCorrections += angle;
    Eng_RunControl().mayReusePage = false;
    Eng_SetState(State::SkewApplied, angle);
    Eng_SetState(State::SkewToCorrect, 0);
    skew.isPending = false;
}

} // namespace

void Pg_ResetSkewState() {
    skew = {};
    for (const State state : {State::SkewMeasured, State::SkewToCorrect, State::SkewConfidence}) Eng_SetState(state, 0);
}

bool Pg_DeskewPending() { return skew.isPending; }

void Pg_Deskew(uint32_t flags) {
    constexpr uint32_t questions = RunFlag::Straighten | RunFlag::MeasureSkew;
    if (!skew.isMeasured && flags & questions) measureSkew();
    if (flags & RunFlag::Straighten && isWorthCorrecting()) skew.isPending = true;
    // While the orientation is asked for but not yet known, the correction stays pending. A later
    // call makes it even if its flags no longer ask for straightening.
    const bool mayLieOnItsSide = flags & RunFlag::CorrectOrientation && !Pg_GetOrientationFlag();
    if (skew.isPending && !mayLieOnItsSide) correctSkew();
}
