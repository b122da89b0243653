/*
 * Puts a block together from parts of existing lines. Each add copies a line and the part's
 * characters, gaps, markers, font and zone changes, with indexes moved by one shift so that they
 * count in the new text. giveTo then hands the result to a block and works out its box. The copied
 * lines, gaps and markers live in the page's stores, which are deques, so appending leaves earlier
 * links valid.
 */
#include "pagetext/BlockText.h"

#include "pagetext/PageModelChains.h"

#include <algorithm>
#include <utility>

namespace {

void startAt(PageLine& line, const WhiteMarkup& gap) {
    // The gap itself drops out: the line starts where it ends, and its word becomes the first
    // word.
    line.left = line.textLeft = gap.gapRight;
    line.sequence = gap.sequence;
    line.firstWord = gap.word;
    line.lineBox = nullptr;
}

} // namespace

// The block must have a line. With top 100 and a first baseline of 140 the ascent is 40, which
// giveTo takes off the new first baseline to get the new top.
LineRoom roomAround(const TextBlockRecord& block) {
    return {block.lines.first->baseline - block.text.top, block.text.bottom - block.lines.last->baseline};
}

BlockText::BlockText(PageContext& page)
    : page_(page), fonts_(page, &TextBlockRecord::fontChanges, &TextBlockRecord::firstFont),
      zones_(page, &TextBlockRecord::zoneChanges, &TextBlockRecord::firstZoneId) {}

void BlockText::add(const LinePart& part) {
    PageLine& line = page_.lineStore.emplace_back(*part.line);
    line.next = nullptr;
    line.prev = lines_.last;
    line.index = line.prev ? line.prev->index + 1 : 0;
    // The copied chains still lead to the source's records, and linking to them would change the
    // source line.
    line.markup = {};
    line.markers = {};
    line.attachedItems = line.referenceGap = nullptr;
    if (part.before) startAt(line, *part.before);
    if (part.after) line.right = part.after->gapLeft;
    link(lines_, line);
    const int shift = part.isEmpty() ? 0 : takeCharacters(part, line);
    takeGaps(part, line, shift);
    takeMarkers(part, line, shift);
}

void BlockText::giveTo(TextBlockRecord& block, const LineRoom& room) {
    block.minLineLeft = block.maxLineRight = unset;
    for (PageLine* line = lines_.first; line; line = line->next) {
        line->block = &block;
        // The first line sets the minimum, as std::min would keep the -2 of unset.
        block.minLineLeft = line == lines_.first ? line->left : std::min(block.minLineLeft, line->left);
        block.maxLineRight = std::max(block.maxLineRight, line->right);
    }
    block.box = block.text = {.left = block.minLineLeft,
                              .top = lines_.first->baseline - room.ascent,
                              .right = block.maxLineRight,
                              .bottom = lines_.last->baseline + room.descent};
    block.lines = lines_;
    block.chars = std::move(chars_);
    fonts_.giveTo(block);
    zones_.giveTo(block);
    hangFontChangesOnLines(block);
}

int BlockText::takeCharacters(const LinePart& part, PageLine& line) {
    const CharRange range{part.firstChar(), part.lastChar()};
    // Taken before the insertion: with 30 characters here and a range of 12 to 17 the shift is 18,
    // and they land at 30 to 35.
    const int shift = int(chars_.size()) - range.first;
    const std::vector<PageChar>& from = part.line->block->chars;
    chars_.insert(chars_.end(), from.begin() + range.first, from.begin() + range.last + 1);
    fonts_.take(*part.line, range, line, shift);
    zones_.take(*part.line, range, line, shift);
    line.firstChar = range.first + shift;
    line.lastChar = range.last + shift;
    return shift;
}

void BlockText::takeGaps(const LinePart& part, PageLine& line, int shift) {
    // The gaps at both cuts are left out: startAt has used up the one before, and the loop stops
    // at the one after.
    for (const WhiteMarkup* gap = part.before ? part.before->next : part.line->markup.first; gap != part.after;
         gap = gap->next) {
        WhiteMarkup& copy = page_.markupStore.emplace_back(*gap);
        copy.next = copy.nextAttached = nullptr;
        copy.line = &line;
        copy.charIndex += shift;
        link(line.markup, copy);
    }
}

// A line's underline is switched on and off: what is on at the cut starts and ends there.
void BlockText::takeMarkers(const LinePart& part, PageLine& line, int shift) {
    const int end = part.after ? part.lastChar() : part.lastChar() + 1;
    bool isUnderlined = false;
    const auto put = [&](const PageMarker& marker, int charIndex) {
        PageMarker& copy = page_.markerStore.emplace_back(marker);
        copy.next = nullptr;
        copy.charIndex = charIndex;
        link(line.markers, copy);
    };
    const PageMarker underline{.letter = 'U'};
    const PageMarker* marker = part.line->markers.first;
    for (; marker && part.before && marker->charIndex < part.firstChar(); marker = marker->next)
        isUnderlined ^= marker->letter == 'U';
    // With 'U' at 2 and 12 in the source, a part of 5 to 8 cut at both ends and a shift of 10, the
    // copy gets its own 'U' at 15 and 19.
    if (isUnderlined) put(underline, line.firstChar);
    for (; marker && marker->charIndex <= end; marker = marker->next) {
        isUnderlined ^= marker->letter == 'U';
        put(*marker, marker->charIndex + shift);
    }
    if (isUnderlined && part.after) put(underline, line.lastChar + 1);
}
