#pragma once

// Parts of a page image as bitmaps, and back.

#include "host/HostPage.h"
#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

// The box, widened so that no byte of the image lies partly in it
Box wholeBytes(const Box&, const hostara::BitImage&);

// The box must have whole bytes.
Bitmap inkOf(const hostara::BitImage&, const Box&);
void putInk(const Bitmap&, const Box&, hostara::BitImage&);

// Copies the pixels of some columns from one row to another, which is blank there.
void copyColumns(const uint8_t* from, uint8_t* to, int first, int last);
