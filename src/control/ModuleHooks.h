#pragma once

// The fixed orders in which the modules of the engine are prepared and released.

void Eng_RegisterModulePools(); // the engine starts

// The page's resolution or recognition mode is known. Nothing to do while they are those of the last page. 0, or
// Result::NoTemplateSlot.
int Eng_StartPageModules(int xDpi, int yDpi);
void Eng_ResetPageCounters();
void Eng_EndSessionModules(); // forgets the letters learnt in the session

enum class RunEnd {
    Page,      // its text stays
    Failure,   // its text goes too
    OneObject, // of an object that was read on its own: lines of other objects stay
};
void Eng_FinishRecognition(RunEnd);
