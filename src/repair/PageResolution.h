#pragma once

// For images that don't tell how they were scanned.

#include "host/HostPage.h"
#include "repair/PrintedLetters.h"

inline constexpr int lowestDpi = 50; // less is no resolution of a scan: files without one often state 1

// Sets the page's dots per inch, from its sides when they are those of a sheet of paper, or else from the height of its
// letters. Gives these, which take long to find.
PrintedLetters guessResolution(hostara::Page&);

// Cameras and drawing programs state the resolution of a screen, whatever the image shows. True: the image has such a
// one, and is full of print that would have 15 points or more by it.
bool printBeliesResolution(hostara::BitImage&);

// A coarse scan may be said to be a fine one: by that its text would have less than 6 points, and its sides
// are no sheet's.
void correctResolution(hostara::BitImage&, const PrintedLetters&);

// Those of faxes are often twice as high as wide.
bool hasSquarePixels(const hostara::BitImage&);
