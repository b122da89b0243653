#pragma once

// Writes the lines of a text block, paragraph by paragraph and table by table.

#include "format/FormatRecords.h"
#include "pagetext/PageTextModel.h"

// Paragraphs of one page that follow each other with the same edges
struct ParagraphGroup {
    bool isOpen;
    const FuzzyAverage *indent, *right;                     // of the open group
    const FuzzyAverage *rememberedIndent, *rememberedRight; // of the last paragraph outside of one
};

// What is carried from block to block.
struct TaggedPage {
    bool isFormatted = false; // blanks instead of gap records
    bool skipsNextGap = false;
    ParagraphGroup group{};
    const FuzzyAverage* lineSpacing = nullptr; // the average used last
    int lastSpacing = unset;
};

void writeBlockText(TaggedPage&, TextBlockRecord&);

// Paragraphs that share their right edge and stand deeper than the one before them are a group, which this one opens
// when it begins one.
void Out_ParagraphGroupTest(TaggedPage&, const PpdRecord&);
// Closes the group unless the paragraph after the entry belongs to it.
void continueParagraphGroup(TaggedPage&, const BlockEntry&, const TextBlockRecord&);
void closeParagraphGroup(TaggedPage&);
