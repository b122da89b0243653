#pragma once

// Taking the page image through the page pipeline.

#include <cstdint>

// Steps of a run, as the control reads them. The pipeline knows more.
namespace RunFlag {
enum : uint32_t {
    Thicken = 0x1,
    FindRegions = 0x4,
    TurnLeft = 0x8,
    TurnRight = 0x10,
    TurnHalf = 0x20,
    TopBand = 0x40,
    TestOrientation = 0x80,
    Invert = 0x100,
    TestInvertedFurther = 0x800,
    CorrectOrientation = 0x1000,
    TestInverted = 0x4000,
    Measure = 0x8000,
    PageMeasure = 0x40000,
    MeasureSkew = 0x80000,
    SearchInverted = 0x200000
};
}

void Eng_StartSessionControl(); // the engine starts
void Eng_StopSessionControl();

int Eng_RunPage();                         // as recognition needs it
int Eng_RunPageGuarded(uint32_t runFlags); // as the caller wants it; Result::Cancelled after a stop

// The engine code of an image operation's result. After a failure no pass runs before the next page or run.
int Eng_MapIpStatus(int status);

// For the pipeline. The first two leave a guarded run by throwing RunCancelled when a stop was requested.
void Eng_CheckCancel();
void Eng_CheckCancelWithPoll();
bool Eng_PollCancel();
void Eng_RequestPageRerun(); // the pass found that the page needs another one, with other settings
void Eng_SetPageReuse();     // the next run may use what this one made of the page
void Eng_ClearPageReuse();

// After a guarded run found the regions, recognition makes none for the whole page.
bool Eng_GetPageRegionSuppression();
void Eng_ClearPageRegionSuppression();

void Eng_NewPageImage();
void Eng_ResetPageWork();
void Eng_EndPageWork();
