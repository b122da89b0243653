#pragma once

// What the page has taught while it was read. Later words are judged by it; it goes with the recognition run.

#include "lines/finishing/LetterSizes.h"
#include "lines/search/LetterPictures.h"
#include "lines/search/PageWords.h"

#include <vector>

// What became of the words that were cut.
struct CuttingYield {
    int letters = 0, characters = 0;
    int passedOver = 0; // since the last word that was cut
};

// Letters that come out the same again and again were never on paper. Only their exact likes are them.
struct ExactnessWatch {
    int chunks = 0, exactMatches = 0;
    bool wantsExactLetters = false;
};

// What the last numbers have before three last figures. The next table may have another one.
class ThousandsMark {
public:
    void learn(char mark) {
        times = mark == last ? times + 1 : 1;
        last = mark;
    }
    char mark() const { return times > 1 ? last : 0; }

private:
    char last = 0;
    int times = 0;
};

struct PageLore {
    LetterPictures letterPictures;
    PageWords pageWords;
    LetterSizes letterSizes;
    CuttingYield cutting;
    ExactnessWatch exactness;
    int oldFigures = 0;            // digits seen hanging below their line, less those that stand on it
    int flaggedOnes = 0;           // ones seen in numbers with a flag or foot, less bare strokes
    int curvedMarks = 0;           // strokes of quotation marks seen to open words, less those that are straight
    bool hasEnglishMarks = false;  // the last word in quotation marks opened with “ in a language that has others
    bool hasWideHyphens = false;   // typed, nearly as wide as the place of a letter
    int widestHyphen = 0;          // of those that show by their place that they are no dashes
    int xHeight = 0;               // of the last word whose line told it surely
    int smallLetters = 0;          // how high those of the last line are that has some
    int space = 0;                 // between the words of the last line that has several
    std::vector<int> behindCommas; // the white between words with a comma, in thousandths of their capitals' height
    // Letters side by side, those among them that stand as far apart as figures, and how far these stand in typed print
    struct {
        int pairs = 0, alike = 0, pitch = 0;
    } typed;
    // From one figure of a number to the next, as shares of the capitals' height
    std::vector<float> figurePitches;
    // From the middles of ones to the ends of their places, as shares of the distance between other figures
    std::vector<float> beforeOnes, behindOnes;
    ThousandsMark thousands;
    // The lines above may have left already; this tells where the last one with a list mark began.
    struct {
        int region = 0, left = 0;
    } lastListMark;

    bool hasOldFigures() const { return oldFigures >= 3; } // one may be read wrongly
    bool hasFlaggedOnes() const { return flaggedOnes > 0; }
};

PageLore& pageLore(); // of the current run
