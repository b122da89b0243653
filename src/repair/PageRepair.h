#pragma once

// What makes a page image easier to read; bridge/PagePreparation.cpp tells when each is needed.

#include "host/HostPage.h"
#include "repair/PrintedLetters.h"

#include <functional>
#include <optional>
#include <vector>

// Without the specks of dirt that photocopies have all over. None when there are few, or when they may belong to the
// print: to full stops, leaders, or broken letters.
std::optional<hostara::BitImage> withoutDirt(const hostara::BitImage&, const PrintedLetters&);

// Without thin strokes that run over the page from edge to edge: streaks of dirty scanners, and folds. They would part
// or link columns as rulings do. Letters that they cross stay whole. None where there are no such strokes. `tilt`: by
// how much the page was turned clockwise, in radians.
std::optional<hostara::BitImage> withoutStrokesAcross(const hostara::BitImage&, double tilt = 0);

// Without the squares of paper whose lines run through the print and tie it together; letters stay whole. None: the
// paper has no squares, or the print stands between their lines, as in puzzles.
std::optional<hostara::BitImage> withoutSquares(const hostara::BitImage&, const PrintedLetters&);

// Stamps on a text hold it together, so that it would be taken for a picture. Without their slanting frames its lines
// are free again; what they cross is mended. Nothing when there are none.
std::optional<hostara::BitImage> withoutSlantingFrames(const hostara::BitImage&, const PrintedLetters&);

// With the gaps closed of rulings that are dotted or dashed: their dots pass for letters, leaders and bullets. None:
// the page has no such rulings.
std::optional<hostara::BitImage> withSolidRulings(const hostara::BitImage&, const PrintedLetters&);

// Round corners of frames look like parentheses, and their sides meet no ruling. With frames whose corners are square.
// None: the page has no round ones.
std::optional<hostara::BitImage> withSquareCorners(const hostara::BitImage&, const PrintedLetters&);

// With white between rulings and the check boxes that touch them: these would go with the ruling. None: no box does.
std::optional<hostara::BitImage> withFreeCheckBoxes(const hostara::BitImage&, const PrintedLetters&);

struct MovedLetter {
    Box place;
    int columns; // to the left, from where it was
};

// Without the boxes that hold one letter each, as those for dates and numbers in forms: letters between upright lines
// are hard to tell from these. The letters close up, so that they are words as all others. None: the page has no such
// boxes.
std::optional<hostara::BitImage> withoutLetterBoxes(const hostara::BitImage&, const PrintedLetters&,
                                                    std::vector<MovedLetter>&);

// A ruling that makes room for a heading in its midst parts nothing from what is above, and passes for a line to write
// on. With such rulings whole, and above their headings. None: the page has none.
std::optional<hostara::BitImage> withRulingsAboveHeadings(const hostara::BitImage&, const PrintedLetters&);

// Without the boxes that documents draw around links: their sides touch letters, and pass for rulings. None: the page
// has no such boxes.
std::optional<hostara::BitImage> withoutLinkBoxes(const hostara::BitImage&, const PrintedLetters&);

// Without the ticks at a chart's axis, which would be read with its numbers. None: no axis has any.
std::optional<hostara::BitImage> withoutTicks(const hostara::BitImage&, const PrintedLetters&);

// With the dots of grey screens joined that have light print on them: on ground as dark as any other, it is found. None
// where there is no such print, as on nearly all pages.
std::optional<hostara::BitImage> withSolidScreens(const hostara::BitImage&);

// Grey comes to a black-and-white page as dots, and letters made of them, or standing between them, are no letters to
// the engine. With grey letters made solid, and without the dots of grey grounds. None: the page has no print of that
// kind.
std::optional<hostara::BitImage> withoutDots(const hostara::BitImage&);

// Letters of worn ribbons and empty cartridges fall to pieces. Whether thin strokes are missing all over while thick
// ones are whole: there withStrongerPrint would do harm.
bool lacksThinStrokes(const hostara::BitImage&, const PrintedLetters&);

// The image with wider strokes, which join the pieces. None where letters are whole.
std::optional<hostara::BitImage> withStrongerPrint(const hostara::BitImage&, const PrintedLetters&);

// Whether so much of the page's print is rough: grey made of dots, or black whose blurred edges were. Each pixel's
// colour says little there, the pixels around it tell more.
bool hasRoughPrint(const hostara::BitImage&, int leastPercent);

// The page in twice its resolution, with rough print as it may have looked on paper. Letters that touch tend to part.
// `isFaint`: all print instead, with the thin strokes that it lost. `goesOn` is asked now and then; the image is left
// unfinished when it says no.
hostara::BitImage restoredPrint(const hostara::BitImage&, bool isFaint, const std::function<bool()>& goesOn);

// Makes two pixels of one, across or down or both, and smooths the steps of slanting edges.
hostara::BitImage doubled(const hostara::BitImage&, bool across, bool down);

// Text lines that slant, or bend towards the fold of a book, become level when every column of the page moves down by
// so many rows, at least 0. Empty: the lines are level, or there are too few letters to tell.
std::vector<int> levellingShifts(const PrintedLetters&, const hostara::BitImage&);

// On a photo that was taken from the side, and of a book that does not lie flat, lines draw apart like a fan. With
// every column of the page stretched or shrunk and moved so that they run level, side by side. None: they do not fan
// out.
std::optional<hostara::BitImage> withParallelLines(const hostara::BitImage&, const PrintedLetters&);

// Taller by the largest shift.
hostara::BitImage withColumnsShifted(const hostara::BitImage&, const std::vector<int>& shifts);
