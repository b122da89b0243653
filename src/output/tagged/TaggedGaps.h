#pragma once

// Writes a line's words and the gaps between them.

#include "format/FormatRecords.h"
#include "output/tagged/TaggedBlockWriter.h"
#include "output/tagged/TaggedWords.h"

#include <deque>

struct TabSet;
struct PageLine;
struct WhiteMarkup;

class TaggedGaps {
public:
    // `set`: the table that the line belongs to, or null. `hasLabel`: the line's reference gap is a tab.
    TaggedGaps(TaggedPage&, TaggedWords&, PageLine&, const TabSet* set, bool hasLabel);

    void Out_WriteLineWords(int firstColumn); // where the first word stands in the table; -1: nowhere

private:
    struct TabGap {
        bool isTab;
        int column;
    };
    void writeFirstCell(int column);
    void writeGapBefore(const LineWord&);
    void Out_WriteGap(const WhiteMarkup&, TabGap);
    void Out_WriteTabGap(const WhiteMarkup&, int column);
    void Out_WriteReferenceGap(const WhiteMarkup&);
    void writeGapRecord(const WhiteMarkup&, TabGap);
    void writeBlanks(const WhiteMarkup&) const;
    void moveLeaderToGap(LineWord&);

    TaggedPage& page_;
    TaggedWords& words_;
    PageLine& line_;
    const TabSet* set_;
    bool hasLabel_;
    int lastColumn_ = 0, pad_ = 0;
    std::deque<WhiteMarkup> gapsWithLeaders_;
};

// Starts a cell of a table: its record, and blanks that bring its text to where the column is aligned. Notes how wide
// the cells of the column are. `pad`: blanks that the cell before still owes.
void Out_WriteTabCell(const TabSet&, PageLine&, const WhiteMarkup* gap, int column, int& pad);
