#pragma once

// Parting text blocks, and putting blocks together from words of others. The lines must not be relative yet.

#include "pagetext/BlockText.h"

#include <map>
#include <optional>

// What stands behind the cut becomes a block of its own, the next on the page, whose number is returned. None, and
// nothing has changed, when there is no such block or one side would be empty.
std::optional<int> splitAfterLine(PageContext&, int block, int line); // counted from 0
std::optional<int> splitAtColumn(PageContext&, int block, int x);     // between words

// Blocks made of words of others, which stay as they are: one for each zone.
class ZoneBlocks {
public:
    explicit ZoneBlocks(PageContext& page) : page_(page) {}

    // The words of the block with these sequences become the zone's next line. False when there are none, or the page
    // has a block with the zone's number.
    bool take(int block, int zone, int firstWord, int lastWord);
    void appendToPage(); // numbered as their zones
    void clear() { blocks_.clear(); }

private:
    struct Made {
        Made(PageContext& page, const LineRoom& room) : text(page), room(room) {}

        BlockText text;
        LineRoom room;
    };
    PageContext& page_;
    std::map<int, Made> blocks_; // by their zones
};
