#pragma once

// The image of the page that is being read.

#include "engine/PageGeometry.h"
#include "imaging/bitmap/Bitmap.h"

PageGeometry& Eng_EditPage(); // for whoever brings a page in or measures it

Bitmap& Eng_PageImage(); // false: there is none
// Makes this the page. It keeps its place, resolution and number.
void Eng_SetPageImage(Bitmap);
// The same for an image that was turned; a quarter turn exchanges resolutions and offsets.
void Eng_TurnedPageImage(Bitmap, bool byAQuarter);
void Eng_ReleasePageImage();

bool Eng_IsLowResolution();
