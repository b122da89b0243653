/*
 * Takes narrow blocks at the right of running text for its margin notes and writes them as floats
 * beside it. The constructor gathers the blocks and fixes the margin; without notes left_ and
 * right_ are equal, so the margin has no width. The element with styleOfText has to surround both
 * text and notes, because a negative margin moves the floats out into the room that it leaves.
 */
#include "output/html/RightMargin.h"

#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "output/PageUnits.h"
#include "output/html/HtmlBlocks.h"
#include "output/html/HtmlText.h"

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
    // The index counts from 0. Five lines need 150 characters among them, so a short last line
    // does no harm.
    return last && !block.zoneRecord && last->index + 1 >= fewestLines &&
           charactersOf(block) >= fewestCharacters * (last->index + 1);
}

// By some of their rows
bool standsAtRightOf(const TextBlockRecord& text, const TextBlockRecord& block) {
    // Blocks without lines drop out here, so isNoteBeside can use the first and last line
    // unchecked.
    return Fa_FirstLine(&block) && extentOnPage(block).left > extentOnPage(text).right &&
           baselineOnPage(*Fa_LastLine(&block)) > baselineOnPage(*Fa_FirstLine(&text)) &&
           baselineOnPage(*Fa_FirstLine(&block)) < baselineOnPage(*Fa_LastLine(&text));
}

// Little text in a narrow column, which begins and ends beside the other
bool isNoteBeside(const TextBlockRecord& text, const TextBlockRecord& block) {
    const LineExtent place = extentOnPage(block), beside = extentOnPage(text);
    // Half a line of play, as a note needn't share its baselines with the text.
    const int nearly = linePitch(text) / 2;
    return !block.zoneRecord && 2 * (place.right - place.left) < beside.right - beside.left &&
           baselineOnPage(*Fa_FirstLine(&block)) >= baselineOnPage(*Fa_FirstLine(&text)) - nearly &&
           baselineOnPage(*Fa_LastLine(&block)) <= baselineOnPage(*Fa_LastLine(&text)) + nearly &&
           4 * charactersOf(block) < charactersOf(text);
}

}

RightMargin::RightMargin(const TextBlockRecord& text, Blocks behind, const HtmlStyles& styles)
    : styles_(styles), left_(extentOnPage(text).right), right_(left_) {
    if (!isRunningText(text)) return;
    std::ranges::copy_if(behind, std::back_inserter(notes_),
                         [&](const TextBlockRecord* block) { return standsAtRightOf(text, *block); });
    const auto isNote = [&](const TextBlockRecord* block) { return isNoteBeside(text, *block); };
    // A single block that fails the test drops the others, too, and right_ then stays at left_.
    if (!std::ranges::all_of(notes_, isNote)) notes_.clear(); // another column
    for (const TextBlockRecord* note : notes_) right_ = std::max(right_, extentOnPage(*note).right);
}

std::string RightMargin::styleOfText() const { return styles_.length("margin-right", right_ - left_); }

void RightMargin::writeNotesDownTo(const PageLine& line) const {
    for (TextBlockRecord* note : notes_) {
        // The limit lies half a line below the baseline, so that what stands level with this line
        // is included. A note with nothing above it gets no empty element.
        if (!hasPartsAbove(baselineOnPage(line) + linePitch(*line.block) / 2, *note)) continue;
        const int gap = extentOnPage(*note).left - left_; // half of it is room for a browser's wider letters
        // For a margin from 1000 to 1300 and a gap of 40, the note is 280 wide and moved out by
        // 300: it begins 20 behind the text and ends at 1300.
        const HtmlElement element("div", attribute("style", "float:right;clear:right;" +
                                                                styles_.length("width", right_ - left_ - gap / 2) +
                                                                styles_.length("margin-right", left_ - right_)));
        writeNotesAbove(baselineOnPage(line) + linePitch(*line.block) / 2, *note, styles_);
    }
}
