#pragma once

// Writes the words of a block's lines: markers, underlines, fonts, boxes and characters.

#include "format/LineWalkers.h"
#include "pagetext/PageTextModel.h"

#include <vector>

struct TaggedOptions {
    bool withheldWords, confidence, wordBoxes, characterBoxes, headlineMarks;
    int lowestConfidence, highestConfidence;
};

// They hold from one page's opening record to the next.
const TaggedOptions& taggedOptions();
void readTaggedOptions();

// The leader is an underscore and covers more than that percentage of the gap.
bool isUnderscoreLeader(const WhiteMarkup*, int leastCover);
int leaderCover(const WhiteMarkup&); // percent

class TaggedWords {
public:
    explicit TaggedWords(const TextBlockRecord&);

    // Some line records tell readers a font.
    void startLine(const PageLine&, int fontOfRecord = unset);
    // What stands behind the last word. `goesOn`: the next line belongs to the same paragraph.
    void endLine(const PageLine&, bool goesOn);

    void startWord(const WordValues&); // its property, and whether it is withheld
    void writeFontAt(int charIndex);   // when readers don't have it
    void writeValues(const WordValues&);
    void Out_WriteWordChars(const LineWord&, bool inTable);

    // The text must not show an underline while something else is written, or must show one.
    bool showsUnderline() const { return showsUnderline_; }
    void showUnderline(bool);
    bool isUnderlined() const { return isUnderlined_; }
    bool underlineGoesOnAt(int charIndex) const; // also behind the markers there

private:
    void takeMarkers(int charIndex);
    bool Out_UnderlineCarriesOver(const PageLine&) const;
    bool isShownByItself(const LineWord&, int charIndex, bool inTable) const;
    void writeCharacter(const PageChar&) const;

    const TextBlockRecord& block_;
    const TextChange* nextFontChange_;
    const PageMarker* nextMarker_ = nullptr;
    int font_, readersFont_ = unset;
    bool isFirstLine_ = true, isWithheld_ = false, isUnderlined_ = false, showsUnderline_ = false;
};
