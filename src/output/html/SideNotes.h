#pragma once

// Notes in the margin, beside the paragraphs of their text

#include "output/MarginNotes.h"
#include "output/html/HtmlStyles.h"

#include <string>

class SideNotes {
public:
    SideNotes(MarginNotes notes, const HtmlStyles& styles)
        : notes_(std::move(notes)), side_(notes_.areLeft ? "left" : "right"), styles_(styles) {}

    bool areNone() const { return notes_.blocks.empty(); }
    std::string styleOfText() const; // of an element around text and notes, which leaves room for these
    void writeDownTo(const PageLine&) const;

private:
    const MarginNotes notes_;
    const std::string side_;
    const HtmlStyles& styles_;
};
