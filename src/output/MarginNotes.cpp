#include "output/MarginNotes.h"

#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "output/PageUnits.h"

#include <algorithm>

namespace {

LineExtent extentOnPage(const TextBlockRecord& block) {
    const LineExtent extent = lineExtent(block);
    return {block.originX + extent.left, block.originX + extent.right};
}

int charactersOf(const TextBlockRecord& block) {
    int characters = 0;
    for (const PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line))
        characters += int(charsOf(*line).size());
    return characters;
}

bool isRunningText(const TextBlockRecord& block) {
    constexpr int fewestLines = 5, fewestCharacters = 30; // in a line
    const PageLine* last = Fa_LastLine(&block);
    return last && !block.zoneRecord && last->index + 1 >= fewestLines &&
           charactersOf(block) >= fewestCharacters * (last->index + 1);
}

// White between them where they stand beside each other by some of their rows; else less than none
int whiteBetween(const TextBlockRecord& text, const TextBlockRecord& block, bool isLeft) {
    if (!Fa_FirstLine(&block) || baselineOnPage(*Fa_LastLine(&block)) <= baselineOnPage(*Fa_FirstLine(&text)) ||
        baselineOnPage(*Fa_FirstLine(&block)) >= baselineOnPage(*Fa_LastLine(&text)))
        return -1;
    return isLeft ? extentOnPage(text).left - extentOnPage(block).right
                  : extentOnPage(block).left - extentOnPage(text).right;
}

int widthOf(const TextBlockRecord& block) { return extentOnPage(block).right - extentOnPage(block).left; }

// Little text, which begins beside the other: the last note may go on below, but no column does.
bool isNoteBeside(const TextBlockRecord& text, const TextBlockRecord& block) {
    const int first = baselineOnPage(*Fa_FirstLine(&block)), last = baselineOnPage(*Fa_LastLine(&block));
    return !block.zoneRecord && first >= baselineOnPage(*Fa_FirstLine(&text)) - linePitch(text) / 2 &&
           (first + last) / 2 <= baselineOnPage(*Fa_LastLine(&text)) && 4 * charactersOf(block) < charactersOf(text);
}

} // namespace

MarginNotes notesBeside(const TextBlockRecord& text, Blocks behind) {
    if (!isRunningText(text)) return {};
    for (const bool areLeft : {false, true}) {
        MarginNotes notes{.areLeft = areLeft};
        for (TextBlockRecord* block : behind) {
            const int gap = whiteBetween(text, *block, areLeft);
            if (gap <= 0) continue;
            notes.gap = notes.blocks.empty() ? gap : std::min(notes.gap, gap);
            notes.width = std::max(notes.width, gap + widthOf(*block));
            notes.blocks.push_back(block);
        }
        const auto isNote = [&](const TextBlockRecord* block) { return isNoteBeside(text, *block); };
        const bool isMargin = !notes.blocks.empty() && 2 * notes.width < widthOf(text); // no other column
        if (isMargin && std::ranges::all_of(notes.blocks, isNote)) return notes;
    }
    return {};
}

int endOfNotesBeside(const PageLine& lastOfParagraph, const TextBlockRecord& notes) {
    const int pitch = linePitch(*lastOfParagraph.block);
    int end = baselineOnPage(lastOfParagraph) + pitch / 2;
    for (const PageLine* line = Fa_FirstLine(&notes); line; line = Fa_NextLine(line)) {
        const PageLine* above = Fa_PrevLine(line);
        const bool goesOn = above && 8 * (baselineOnPage(*line) - baselineOnPage(*above)) <= 9 * pitch;
        if (baselineOnPage(*line) > end && !goesOn) break;
        end = std::max(end, baselineOnPage(*line));
    }
    return end;
}
