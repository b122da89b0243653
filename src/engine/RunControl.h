#pragma once

// What a run over the page image and the steps in it agree on.

#include <cstdint>

// Steps of a run, as the control reads them. The pipeline knows more (PassFlags.h).
namespace RunFlag {
enum : uint32_t {
    Thicken = 0x1,
    FindRegions = 0x4,
    FindDrawings = 0x100000,
    TurnClockwise = 0x8,
    TurnCounterClockwise = 0x10,
    TurnHalf = 0x20,
    TopBand = 0x40,
    TestOrientation = 0x80,
    Invert = 0x100,
    TestInvertedFurther = 0x800,
    CorrectOrientation = 0x1000,
    Straighten = 0x2000,
    TestInverted = 0x4000,
    Measure = 0x8000,
    PageMeasure = 0x40000,
    MeasureSkew = 0x80000,
    SearchInverted = 0x200000
};
}

struct RunControl {
    bool isGuarded;    // a stop leaves the run by throwing RunCancelled
    bool mayReusePage; // the next run may use what this one made of the page
    bool needsRerun;   // the pass found that the page needs another one, with other settings
};
RunControl& Eng_RunControl();

void Eng_CheckCancel();
void Eng_CheckCancelWithPoll(); // asks the host first
