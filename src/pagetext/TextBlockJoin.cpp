/*
 * Merges the second of two text blocks into the first and takes it off the page.
 * Zone_JoinTextBlocks tests both blocks and pairs their lines before it writes anything, so a
 * refusal leaves the page as it was. BlockJoin then takes the pairs from top to bottom, gathers
 * characters, font changes and zone changes anew, and hands them to the first block in finish.
 * Values of the block as a whole follow, and the second block is unlinked last, since its lines
 * and characters are read until then.
 */
#include "pagetext/TextBlockJoin.h"

#include "engine/Parameters.h"
#include "imaging/rects/BoxUnion.h"
#include "pagetext/ChangeList.h"
#include "pagetext/PageModelChains.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

constexpr int rowTolerance = 15;

// Kinds may differ freely as long as neither is a headline; a headline joins another kind unless
// HeadlinesStay is 1.
bool areKindsJoinable(const TextBlockRecord& a, const TextBlockRecord& b) {
    const bool hasHeadline = a.layout.kind == LayoutKind::Headline || b.layout.kind == LayoutKind::Headline;
    return !hasHeadline || a.layout.kind == b.layout.kind || Eng_GetParam(Param::HeadlinesStay) != 1;
}

bool areJoinable(const TextBlockRecord& a, const TextBlockRecord& b) {
    if (!a.lines.first || !b.lines.first || a.isInverted || b.isInverted || !areKindsJoinable(a, b)) return false;
    const PageLine& start = *b.lines.first;
    // Baselines grow downwards. The second block must start below the first, stand right of it, or
    // have a first line that starts right of it and at most 15 higher: with 100 in the first, 85
    // will do and 84 will not.
    return start.baseline > a.lines.last->baseline || a.text.right < b.text.left ||
           (start.baseline >= a.lines.first->baseline - rowTolerance && a.text.right < start.left);
}

struct LinePair {
    PageLine *first, *second; // null: the other stands alone in its row
};

bool areSideBySide(const PageLine& a, const PageLine& b) {
    return a.left < b.left && std::abs(a.baseline - b.baseline) < rowTolerance;
}

// Merges both lists by baseline: 100, 140 and 105, 180 give (100, 105), (140, none), (none, 180)
// if the 100 stands left of the 105.
std::optional<std::vector<LinePair>> pairLines(PageLine* a, PageLine* b) {
    std::vector<LinePair> pairs;
    while (a || b) {
        const bool isPair = a && b && areSideBySide(*a, *b);
        // On one baseline but not left before right, neither line can go first.
        if (a && b && !isPair && a->baseline == b->baseline) return {};
        const bool takesFirst = isPair || !b || (a && a->baseline < b->baseline);
        pairs.push_back({takesFirst ? a : nullptr, isPair || !takesFirst ? b : nullptr});
        if (pairs.back().first) a = a->next;
        if (pairs.back().second) b = b->next;
    }
    return pairs;
}

template<class T> void append(Chain<T>& chain, const Chain<T>& rest) {
    // An empty rest would set last to null, and the chain would lose its end.
    if (!rest.first) return;
    (chain.last ? chain.last->next : chain.first) = rest.first;
    chain.last = rest.last;
}

class BlockJoin {
public:
    BlockJoin(PageContext& page, TextBlockRecord& block)
        : page_(page), block_(block), fonts_(page, &TextBlockRecord::fontChanges, &TextBlockRecord::firstFont),
          zones_(page, &TextBlockRecord::zoneChanges, &TextBlockRecord::firstZoneId) {}

    void take(const LinePair& pair) {
        PageLine& line = pair.first ? *pair.first : *pair.second;
        takeCharacters(line, line);
        // The characters of the half are moved first, because append copies its positions and
        // needs the shifted ones.
        if (pair.first && pair.second) {
            takeCharacters(*pair.second, line);
            append(line, *pair.second);
        }
        line.prev = lines_.last;
        line.index = line.prev ? line.prev->index + 1 : 0;
        link(lines_, line);
    }

    // Needs at least one line taken, which areJoinable ensures. Until here the lines keep their
    // old block and the first block its old characters, as takeCharacters reads through both.
    void finish() {
        lines_.last->next = nullptr;
        for (PageLine* line = lines_.first; line; line = line->next) line->block = &block_;
        block_.lines = lines_;
        block_.chars = std::move(chars_);
        fonts_.giveTo(block_);
        zones_.giveTo(block_);
        hangFontChangesOnLines(block_);
    }

private:
    void takeCharacters(PageLine& from, PageLine& line) {
        if (from.firstChar < 0) return;
        // With 40 characters gathered, a line that held 25 to 34 is shifted by 15 and holds 40 to
        // 49.
        const int shift = int(chars_.size()) - from.firstChar;
        const auto start = from.block->chars.begin();
        chars_.insert(chars_.end(), start + from.firstChar, start + from.lastChar + 1);
        fonts_.take(from, {from.firstChar, from.lastChar}, line, shift);
        zones_.take(from, {from.firstChar, from.lastChar}, line, shift);
        for (WhiteMarkup* gap = from.markup.first; gap; gap = gap->next) {
            gap->charIndex += shift;
            gap->line = &line;
        }
        for (PageMarker* marker = from.markers.first; marker; marker = marker->next) marker->charIndex += shift;
        // Shifted last: the copy and both change lists work with the old positions.
        from.firstChar += shift;
        from.lastChar += shift;
    }

    // White parts the two halves of the line.
    void append(PageLine& line, const PageLine& half) {
        WhiteMarkup& white = appendNew(line.markup, page_.markupStore);
        white.line = &line;
        white.sequence = half.sequence;
        white.charIndex = std::max(half.firstChar, 0);
        // Must be read before line.right moves to the end of the half.
        white.gapLeft = line.right;
        white.gapRight = half.left;
        white.word = half.firstWord;
        ::append(line.markup, half.markup);
        ::append(line.markers, half.markers);
        line.singleFont &= half.singleFont && half.font == line.font;
        if (line.firstChar < 0) line.firstChar = half.firstChar;
        if (half.firstChar >= 0) line.lastChar = half.lastChar;
        line.right = half.right;
    }

    PageContext& page_;
    TextBlockRecord& block_;
    Chain<PageLine> lines_{};
    std::vector<PageChar> chars_;
    ChangeList fonts_, zones_;
};

void takeValues(TextBlockRecord& block, const TextBlockRecord& gone) {
    // A headline takes the kind of the block it absorbs.
    if (block.layout.kind == LayoutKind::Headline) block.layout.kind = gone.layout.kind;
    Box_Union(block.text, gone.text);
    Box_Union(block.box, gone.box);
    block.minLineLeft = std::min(block.minLineLeft, gone.minLineLeft);
    block.maxLineRight = std::max(block.maxLineRight, gone.maxLineRight);
    block.layout.flags |= gone.layout.flags & (LayoutFlag::BreakBefore | LayoutFlag::BreakAfter);
    block.changeMarks |= BlockChange::OthersJoined | BlockChange::LinesChanged;
    for (PageLine* line = gone.insertedLines.first; line; line = line->next) line->block = &block;
    append(block.insertedLines, gone.insertedLines);
}

} // namespace

bool Zone_JoinTextBlocks(PageContext& page, int firstBlock, int secondBlock) {
    TextBlockRecord *first = findBlock(page, firstBlock), *second = findBlock(page, secondBlock);
    if (!first || !second || first == second || !areJoinable(*first, *second)) return false;
    const std::optional<std::vector<LinePair>> pairs = pairLines(first->lines.first, second->lines.first);
    if (!pairs) return false;
    BlockJoin join(page, *first);
    for (const LinePair& pair : *pairs) join.take(pair);
    join.finish();
    takeValues(*first, *second);
    unlink(page.blocks, *second);
    return true;
}
