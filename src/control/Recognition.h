#pragma once

// Recognition runs outside the order of a page.

#include "layout/page/ObjectReading.h"

// Sets recognition up as D_PrepareRecognize does, without a run of the page pipeline.
int Eng_PrepareRecognition(int mode);

// Reads one object on its own and counts what it holds; nothing of it stays.
std::optional<ObjectReading> Eng_RecognizeOneObject(int handle);

// Brings the exact areas of the objects up to date.
int Eng_RunRegionBookkeeping();
// The same, after the whole page became a zone when nobody made any.
int Eng_PreparePageRegions();
