#pragma once

// The changes of font or zone of a block that is put together from characters of others.

#include "pagetext/PageTextModel.h"

#include <optional>

struct CharRange {
    int first, last;
};

class ChangeList {
public:
    ChangeList(PageContext& page, Chain<TextChange> TextBlockRecord::*chain, int TextBlockRecord::*firstValue)
        : page_(page), chain_(chain), firstValue_(firstValue) {}

    // For characters of a line that come next, so far on in the new block, in that line.
    void take(const PageLine& from, const CharRange&, PageLine& line, int shift);
    void giveTo(TextBlockRecord&) const;

private:
    void put(int value, int charIndex, PageLine& line);

    PageContext& page_;
    Chain<TextChange> TextBlockRecord::*chain_;
    int TextBlockRecord::*firstValue_;
    Chain<TextChange> changes_{};
    std::optional<int> first_;
};

void hangFontChangesOnLines(TextBlockRecord&); // each line knows its own
