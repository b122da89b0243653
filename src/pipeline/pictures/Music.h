#pragma once

// Notes of music are pictures, and the words of songs stand between them.

#include "imaging/rects/Box.h"
#include "pipeline/PassImages.h"

// Takes the staves out of the page, with the notes on them. Their boxes, from top to bottom.
RectList takeMusic(Bitmap& page);

// The words are set under their notes: the white between them parts no columns.
void joinWordsOfSongs(PassImages&, const RectList& staves);

// Once the regions of the text have their order: pictures between them would take part in it.
void makePicturesOf(const RectList& staves);
