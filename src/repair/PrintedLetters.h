#pragma once

// What the page image itself tells of its print, before any letter is read.

#include "host/HostPage.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/Box.h"

#include <memory>
#include <vector>

struct PrintedLetters {
    std::vector<Box> boxes; // of all pieces of ink that may be letters; empty when that is noise
    std::vector<Box> marks; // smaller pieces, and specks that stand alone
    std::vector<Box> tall;  // pieces that are too tall for letters, but not the dark beside the sheet
    int height = 0;         // the usual one of letters; 0 without any
    mutable std::shared_ptr<const CcrObject> largePieces{}; // see InkParts.h; found when they are first needed
};

// Reads the image only.
PrintedLetters findLetters(hostara::BitImage&);

// Half of the ink's height stands in letters up to this one: rows of dots and dirt hardly count. Only specks in masses
// have half of the height, and still little of the ink. 0 without letters.
int usualHeight(const PrintedLetters&);
