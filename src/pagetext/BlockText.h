#pragma once

// Makes the lines of a block out of parts of others.

#include "pagetext/ChangeList.h"

// Words of a line that follow each other. The first word of a line has no gap before it.
struct LinePart {
    const PageLine* line;
    const WhiteMarkup *before, *after; // null: from the line's start, to its end

    int firstChar() const { return before ? before->charIndex : line->firstChar; }
    int lastChar() const { return after ? after->charIndex - 1 : line->lastChar; }
    bool isEmpty() const { return line->firstChar < 0 || firstChar() > lastChar(); }
};

// Of a block above its first baseline and below its last
struct LineRoom {
    int ascent, descent;
};
LineRoom roomAround(const TextBlockRecord&);

class BlockText {
public:
    explicit BlockText(PageContext&);

    void add(const LinePart&); // as a line of its own
    bool isEmpty() const { return !lines_.first; }
    void giveTo(TextBlockRecord&, const LineRoom&); // once, in place of what it holds

private:
    int takeCharacters(const LinePart&, PageLine&); // how much further on in this text they stand
    void takeGaps(const LinePart&, PageLine&, int shift);
    void takeMarkers(const LinePart&, PageLine&, int shift);

    PageContext& page_;
    Chain<PageLine> lines_{};
    std::vector<PageChar> chars_;
    ChangeList fonts_, zones_;
};
