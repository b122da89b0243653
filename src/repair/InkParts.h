#pragma once

// Parts of a page image as bitmaps, and back.

#include "host/HostPage.h"
#include "imaging/bitmap/Bitmap.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/Box.h"
#include "repair/PrintedLetters.h"

#include <functional>
#include <optional>

// The box, widened so that no byte of the image lies partly in it
Box wholeBytes(const Box&, const hostara::BitImage&);

// The box must have whole bytes.
Bitmap inkOf(const hostara::BitImage&, const Box&);
void putInk(const Bitmap&, const Box&, hostara::BitImage&);

// What of the box lies in the image becomes ink.
void fill(Bitmap&, const Box&);

// The places of pieces that stand beside one of like height, filled up to that one: the ink there is print, whatever
// else it looks like.
Bitmap lettersInLines(const hostara::BitImage&, const PrintedLetters&);

// A connected piece of ink, alone in its box
Bitmap pieceOf(const CcrComponent&);

// Whether the box is drawn along these sides
bool hasUprightSides(const Bitmap& ink, const Box&);
bool hasLevelSide(const Bitmap& ink, const Box&, bool isTop);

// The pieces of ink that are four letters high, or two wide and half a one high. The letters are the image's own, and
// keep these for the next step.
const CcrObject& largePiecesOf(const hostara::BitImage&, const PrintedLetters&);

// The image with what `change` makes of its large pieces from a size on. An empty bitmap leaves the piece as it is.
// None: all stay.
std::optional<hostara::BitImage> withPiecesChanged(const hostara::BitImage&, const PrintedLetters&, int narrowest,
                                                   int lowest,
                                                   const std::function<Bitmap(const CcrComponent&)>& change);

// Copies the pixels of some columns from one row to another, which is blank there.
void copyColumns(const uint8_t* from, uint8_t* to, int first, int last);
