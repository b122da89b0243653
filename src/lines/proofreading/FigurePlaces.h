#pragma once

// Most faces give all figures one width. Where two of a number stand further apart than others, there is a mark between
// them, though a point that touches a foot hardly shows.

#include "lines/proofreading/FirstReading.h"
#include "lines/proofreading/Passage.h"

#include <string_view>
#include <vector>

struct NumberMarks {
    std::vector<int> figures; // the letters of the first reading behind which there is a mark
    int missed = 0;           // by that reading
    char ofThousands = 0;     // the one before three last figures, where something tells it

    // `origins`: as in Changes
    int missedBy(std::string_view text, const std::vector<int>& origins) const;
    // "1.234" behind "5,678" and "9,012"
    bool isOddAmongThousands(std::string_view text) const;
};

class FigurePlaces {
public:
    FigurePlaces() = default; // knows nothing
    // What is settled teaches the lines behind it.
    explicit FigurePlaces(Words line, bool isSettled = false);

    // Where there is room for them. White on both sides tells as much if the reading is likely, or holds old-style
    // figures, which the network seldom finds so: other marks may be crumbs of figures.
    NumberMarks marksIn(const FirstReading&, bool isLikely) const;
    // Whether all white between two figures, one of them a 1, belongs to their places. False where nothing tells.
    bool areOfOneNumber(const SChunk& left, const SChunk& right) const;
    // Whether there is no blank behind a mark. Where all letters have the same pitch, its own place looks like one:
    // "1,234".
    bool goOnBehind(const SChunk& figure, const SChunk& mark, const SChunk& next) const;

private:
    int height = 0;       // of most figures
    int pitch = 0;        // from one figure to the next; 0 when nothing tells, or each has another width
    bool isTyped = false; // a mark has a place as wide as that of a figure
    struct {
        int before = 0, behind = 0;
    } one; // from its middle to the ends of its place, which is a narrow one in some faces

    void measureOnes(Words line, bool isSettled);
    void compareWithLetters(Words line, bool isSettled);
    bool holdMark(const Box& left, const Box& right) const;
};

// Of a line that is settled.
void learnThousands(const TextLine&);
