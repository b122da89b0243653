#pragma once

// The white that runs down a page between pieces of print. It is looked for in the page image itself, as reduced images
// lose what is no wider than a letter. Blanks stand below each other by chance, too: how often a line of this page has
// white as wide at any place decides how many lines it takes to make a lane.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

// All lengths are those of the page image.
struct WhiteLane {
    std::vector<Box> parts; // from top to bottom, each as high as a line of dense print
    Box box;                // around them
    float evidence;         // against chance; 1 is the least
    int fill;               // how much of the lines beside it is print, in percent, on the side that has less
    bool isNarrow;          // no wider than the widest blanks
    bool isBesideLabels;    // on one side hardly a line is as long as those of a column
    bool partsLists;        // with rows of their own on both sides
};

// Those first for which there is most evidence. White beside a picture is no lane: it may go on above and below,
// through lines that have blanks there.
std::vector<WhiteLane> findWhiteLanes(const Bitmap& page, const Bitmap& pictures);

// Of the lanes of a page, those between columns of text that stand hardly further apart than words, as the columns of a
// newspaper do, and wider ones where at least three stand at equal distances, or a single one parts the page. Columns
// of a table have less print in their lines.
std::vector<WhiteLane> guttersAmong(const std::vector<WhiteLane>&);

// Between columns of which each has level rulings at heights of its own. Both images are at the middle scale.
std::vector<WhiteLane> guttersBetweenRulings(const Bitmap& levelRulings, const Bitmap& print);

// Between the columns of quick references, price lists and menus, each with lists of its own: no line or ruling crosses
// them, and the lines on both sides are out of step. The white between keys and what they mean, or items and prices,
// parts rows. Both images are at the large scale.
std::vector<WhiteLane> guttersBetweenLists(const Bitmap& large, const Bitmap& levelRulings);

WhiteLane uncrossedLane(const Box& white);

// Whether the lane runs down between two boxes, of which one may stand a little higher than the other
bool runsBetween(const WhiteLane&, const Box&, const Box&);
