#pragma once

// Notes in the right margin of running text. They are blocks of their own, which the page text has behind it.

#include "output/PageBlocks.h"
#include "output/html/HtmlStyles.h"

#include <vector>

class RightMargin {
public:
    RightMargin(const TextBlockRecord& text, Blocks behind, const HtmlStyles&);

    bool hasNotes() const { return !notes_.empty(); }
    std::string styleOfText() const; // of an element around text and notes, which leaves room for these
    void writeNotesDownTo(const PageLine&) const;

private:
    const HtmlStyles& styles_;
    std::vector<TextBlockRecord*> notes_;
    int left_, right_; // of the margin, on the page
};
