#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "engine/RunControl.h"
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

// The edges of a scan are not looked at.
void measureSkew() {
    constexpr int border = 32, smallestPage = 128, lineStep = 4;
    const PageGeometry& page = Eng_Page();
    int angle = 0, confidence = 0;
    if (page.width >= smallestPage && page.height >= smallestPage) {
        const ImageRows inner{page.rows.first + border * page.rows.bytesPerRow + border / 8, page.rows.bytesPerRow,
                              page.width - 2 * border, page.height - 2 * border};
        Ip_DetectSkew(Ip_State(), inner, lineStep, page.xDpi, page.yDpi, angle, confidence);
    }
    Eng_SetState(State::SkewMeasured, angle);
    Eng_SetState(State::SkewToCorrect, angle);
    Eng_SetState(State::SkewConfidence, confidence);
    skew.isMeasured = true;
}

// Pictures have edges of their own.
bool hasLetters() {
    const LettersInLines letters = findLettersInLines(Eng_PageImage(), Eng_Page().yDpi, Print::Dark);
    return letters.across || letters.down;
}

bool isWorthCorrecting() {
    const bool joinsBlocks = Eng_GetParam(Param::JoinBlocks) && !Eng_IsLowResolution();
    const Param largest = joinsBlocks ? Param::JoinedBlocksSkew : Param::LargestSkew;
    return std::abs(Eng_GetState(State::SkewToCorrect)) > Eng_GetParam(largest) &&
           Eng_GetState(State::SkewConfidence) > Eng_GetParam(Param::SkewConfidence) && hasLetters();
}

void correctSkew() {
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
    const bool mayLieOnItsSide = flags & RunFlag::CorrectOrientation && !Pg_GetOrientationFlag();
    if (skew.isPending && !mayLieOnItsSide) correctSkew();
}
