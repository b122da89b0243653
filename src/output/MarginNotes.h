#pragma once

// Notes in a margin of running text. They are blocks of their own, which the page text has behind it; in a text that
// flows, each stands before the paragraph that it is beside.

#include "output/PageBlocks.h"

#include <vector>

struct MarginNotes {
    std::vector<TextBlockRecord*> blocks{}; // may hold several notes each
    bool areLeft = false;
    int width = 0, gap = 0; // of the margin, and between its notes and the text
};

MarginNotes notesBeside(const TextBlockRecord& text, Blocks behind);

// How far down the notes reach that begin beside a paragraph of the text, which ends with this line
int endOfNotesBeside(const PageLine& lastOfParagraph, const TextBlockRecord& notes);

// Paragraphs that follow each other all the way down, as links or facts do right of an article: not notes to its
// paragraphs, which stand where these are, nor labels of its lines, which are level with them.
bool areColumn(const MarginNotes&, Blocks text);
