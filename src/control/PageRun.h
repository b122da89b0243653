#pragma once

// Taking the page image through the page pipeline.

#include "engine/RunControl.h"

void Eng_StartSessionControl(); // the engine starts
void Eng_StopSessionControl();

int Eng_RunPage();                         // as recognition needs it
int Eng_RunPageGuarded(uint32_t runFlags); // as the caller wants it; Result::Cancelled after a stop

// The engine code of an image operation's result. After a failure no pass runs before the next page or run.
int Eng_MapIpStatus(int status);

// After a guarded run found the regions, recognition makes none for the whole page.
bool Eng_GetPageRegionSuppression();
void Eng_ClearPageRegionSuppression();

void Eng_NewPageImage();  // one has come: nothing that was measured of the last one holds
void Eng_ResetPageWork(); // the rulings, the label map and the images that runs have left behind go
void Eng_EndPageWork();   // and then the memory of these images
