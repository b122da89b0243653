#pragma once

// Words in the left margin of running text that were read with its lines: notes, or the dates of a career.

#include "pagetext/PageTextModel.h"

#include <optional>

class MarginWords {
public:
    explicit MarginWords(const TextBlockRecord&);

    // The white between them and the text. Null: the line has not both.
    const WhiteMarkup* gapIn(const PageLine&) const;
    int startOfText(const PageLine&) const;
    bool standsBesideMargin(const PageLine& line) const { return edge_ && startOfText(line) > *edge_ - slight_; }

    // The sentence goes on in the next line, and only such words made it seem to end.
    bool interruptSentenceAfter(const PageLine&) const;

private:
    const WhiteMarkup* gapAt(int edge, const PageLine&) const;

    int slight_ = 0;          // less than a character
    std::optional<int> edge_; // of the text; none: the block has no such margin
};
