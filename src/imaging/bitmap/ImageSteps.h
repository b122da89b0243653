#pragma once

// Operations that give their result as a new image, so that a row of them reads like a recipe. Images that meet have
// one size. Lengths are pixels of the image; LineMorphology.h tells which lines there are.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/bitmap/RasterOperations.h"
#include "imaging/bitmap/SeedFill.h"
#include "imaging/bitmap/Strel.h"

Bitmap copyOf(const Bitmap&);
Bitmap partOf(const Bitmap&, const Box&);
Bitmap blankLike(const Bitmap&);
Bitmap inverted(const Bitmap&);
Bitmap united(const Bitmap&, const Bitmap&);
Bitmap common(const Bitmap&, const Bitmap&);
Bitmap without(const Bitmap&, const Bitmap& removed);

void add(Bitmap& image, const Bitmap& ink);
void remove(Bitmap& image, const Bitmap& ink);

Bitmap eroded(const Bitmap&, const Strel&);
Bitmap dilated(const Bitmap&, const Strel&);
Bitmap opened(const Bitmap&, const Strel&);
Bitmap closed(const Bitmap&, const Strel&);
Bitmap closedByBlock(const Bitmap&, int width, int height);

// Lines are at most 62 pixels wide and 39 high: longer ones count as that long.
Bitmap erodedH(const Bitmap&, int length);
Bitmap dilatedH(const Bitmap&, int length);
Bitmap openedH(const Bitmap&, int length);
Bitmap closedH(const Bitmap&, int length);
Bitmap erodedV(const Bitmap&, int length);
Bitmap dilatedV(const Bitmap&, int length);
Bitmap openedV(const Bitmap&, int length);
Bitmap closedV(const Bitmap&, int length);

// The runs of more than so many pixels, in one direction or the other
Bitmap longRuns(const Bitmap&, int longerThanH, int longerThanV);

// What of the mask hangs together with a seed pixel on it
Bitmap connectedTo(const Bitmap& seeds, const Bitmap& mask, int fillMode);
// The same, and the mask loses it.
Bitmap takeConnected(const Bitmap& seeds, Bitmap& mask, int fillMode);

// Gaps of up to so many blank pixels between ink become ink, in rows or in columns.
Bitmap joinedH(const Bitmap&, int widestGap);
Bitmap joinedV(const Bitmap&, int widestGap);

// Blank areas that do not reach the border become ink. The mode is how the ink hangs together.
Bitmap withoutHoles(const Bitmap&, int fillMode = FillMode::Connected8);

// Half or twice the size in both directions, or in one. A halved pixel is ink when so many of its four are. What was
// halved with an odd size gets it back by the size that is wanted.
Bitmap halved(const Bitmap&, int inkOfFour = 1);
Bitmap doubled(const Bitmap&);
Bitmap halvedColumns(const Bitmap&, RasterCode);
Bitmap halvedRows(const Bitmap&, RasterCode);
Bitmap doubledColumns(const Bitmap&, int width);
Bitmap doubledRows(const Bitmap&, int height);
