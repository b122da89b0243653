/*
 * Finds blocks that stand as notes in the margin of a running text, and how far they reach beside
 * its paragraphs. notesBeside follows the text down through the blocks that go on with it, gathers
 * what stands beside this column, first right and then left, and accepts a side only if each block
 * there passes as a note. endOfNotesBeside and areColumn then work on such notes. Heights are
 * baselines on the page, which grow downward.
 */
#include "output/MarginNotes.h"

#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "output/PageUnits.h"

#include <algorithm>
#include <cstdlib>

namespace {

LineExtent extentOnPage(const TextBlockRecord& block) {
    // Lines count from the origin of their block, so the sides of two blocks compare only once it
    // is added.
    const LineExtent extent = lineExtent(block);
    return {block.originX + extent.left, block.originX + extent.right};
}

int charactersOf(const TextBlockRecord& block) {
    int characters = 0;
    for (const PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line))
        characters += int(charsOf(*line).size());
    return characters;
}

// From the top of the page
std::vector<int> baselinesOf(Blocks blocks) {
    std::vector<int> baselines;
    for (const TextBlockRecord* block : blocks)
        for (const PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line))
            baselines.push_back(baselineOnPage(*line));
    std::ranges::sort(baselines);
    return baselines;
}

// Indexes run from 0. The block must have a line.
int linesOf(const TextBlockRecord& block) { return Fa_LastLine(&block)->index + 1; }

// A text, with what goes on below it. Under a headline, smaller print does not.
struct Column {
    const LineExtent sides;
    const int top, pitch;
    int bottom = 0, lines = 0, characters = 0;

    // The text must have a line. Blocks that begin at or above the bottom reached so far are
    // passed over, but the first one below that does not fit ends the column, whatever follows it.
    Column(const TextBlockRecord& text, Blocks behind)
        : sides(extentOnPage(text)), top(baselineOnPage(*Fa_FirstLine(&text))), pitch(linePitch(text)) {
        add(text);
        for (const TextBlockRecord* block : behind) {
            if (!Fa_FirstLine(block) || baselineOnPage(*Fa_FirstLine(block)) <= bottom) continue;
            const LineExtent extent = extentOnPage(*block);
            // Under a pitch of 80, print with a pitch of 60 still goes on and 59 does not. Either
            // side may stick out by one pitch.
            if (block->zoneRecord || 4 * linePitch(*block) < 3 * pitch || extent.left < sides.left - pitch ||
                extent.right > sides.right + pitch)
                break;
            add(*block);
        }
    }

    void add(const TextBlockRecord& block) {
        bottom = baselineOnPage(*Fa_LastLine(&block));
        lines += linesOf(block);
        characters += charactersOf(block);
    }

    int width() const { return sides.right - sides.left; }
};

const PageLine* firstToWrite(const TextBlockRecord& block) {
    const PageLine* line = Fa_FirstLine(&block);
    while (line && line->formatFlags & FormatFlag::Written) line = Fa_NextLine(line);
    return line;
}

// White between them where they stand beside each other by some of their rows; else less than none
int whiteBetween(const Column& text, const TextBlockRecord& block, bool isLeft) {
    const PageLine* first = firstToWrite(block);
    // Lines already written do not count for the block's top, so a block whose upper part is done
    // may no longer stand beside the text.
    if (!first || baselineOnPage(*Fa_LastLine(&block)) <= text.top || baselineOnPage(*first) >= text.bottom) return -1;
    return isLeft ? text.sides.left - extentOnPage(block).right : extentOnPage(block).left - text.sides.right;
}

int widthOf(const TextBlockRecord& block) { return extentOnPage(block).right - extentOnPage(block).left; }

// Little text, which begins beside the other: the last note may go on below, but no column does.
bool isNoteBeside(const Column& text, const TextBlockRecord& block) {
    // There is a line to write here, because whiteBetween has turned down blocks without one.
    const int first = baselineOnPage(*firstToWrite(block)), last = baselineOnPage(*Fa_LastLine(&block));
    // The middle of the note must not lie below the column, so up to half of its height may hang
    // over the end.
    return !block.zoneRecord && first > text.top - text.pitch && (first + last) / 2 <= text.bottom &&
           4 * charactersOf(block) < text.characters;
}

} // namespace

MarginNotes notesBeside(const TextBlockRecord& text, Blocks behind) {
    constexpr int fewestLines = 5, fewestCharacters = 30; // in a line
    // Ten lines need 300 characters in all; short lines are made up for by long ones. The test for
    // a first line also has to come before Column, which reads it.
    if (text.zoneRecord || !Fa_FirstLine(&text) || charactersOf(text) < fewestCharacters * linesOf(text)) return {};
    const Column column(text, behind);
    if (column.lines < fewestLines) return {};
    for (const bool areLeft : {false, true}) {
        MarginNotes notes{.areLeft = areLeft};
        for (TextBlockRecord* block : behind) {
            const int gap = whiteBetween(column, *block, areLeft);
            if (gap <= 0) continue;
            notes.gap = notes.blocks.empty() ? gap : std::min(notes.gap, gap);
            // The width takes in the white, so the margin reaches to the far side of its widest
            // block, while gap keeps the narrowest white.
            notes.width = std::max(notes.width, gap + widthOf(*block));
            notes.blocks.push_back(block);
        }
        const auto isNote = [&](const TextBlockRecord* block) { return isNoteBeside(column, *block); };
        // Beside a text 1000 wide, the margin may take up to 499.
        const bool isMargin = !notes.blocks.empty() && 2 * notes.width < column.width(); // no other column
        if (isMargin && std::ranges::all_of(notes.blocks, isNote)) return notes;
    }
    return {};
}

int endOfNotesBeside(const PageLine& lastOfParagraph, const TextBlockRecord& notes) {
    const int pitch = linePitch(*lastOfParagraph.block);
    int end = baselineOnPage(lastOfParagraph) + pitch / 2;
    for (const PageLine* line = Fa_FirstLine(&notes); line; line = Fa_NextLine(line)) {
        const PageLine* above = Fa_PrevLine(line);
        // With a pitch of 40 and a last baseline at 1000, end is 1020. A note line at 1015 counts,
        // and one at 1060 goes on from it, being 45 below. One at 1110 is 50 below and past the
        // end, so it begins a later note.
        const bool goesOn = above && 8 * (baselineOnPage(*line) - baselineOnPage(*above)) <= 9 * pitch;
        if (baselineOnPage(*line) > end && !goesOn) break;
        end = std::max(end, baselineOnPage(*line));
    }
    return end;
}

bool areColumn(const MarginNotes& notes, Blocks text) {
    constexpr size_t fewestLines = 6;
    // The text must have at least one block.
    const int pitch = linePitch(*text.front());
    const std::vector<int> baselines = baselinesOf(notes.blocks), ofText = baselinesOf(text);
    const auto isLevel = [&](int baseline) {
        return std::ranges::any_of(ofText, [&](int other) { return 8 * std::abs(other - baseline) <= pitch; });
    };
    // Level means within an eighth of the pitch. If more than three quarters of the lines are,
    // they label the lines of the text.
    if (notes.areLeft || baselines.size() < fewestLines ||
        4 * std::ranges::count_if(baselines, isLevel) > 3 * std::ssize(baselines))
        return false;
    int widest = 0;
    for (size_t line = 1; line < baselines.size(); ++line)
        widest = std::max(widest, baselines[line] - baselines[line - 1]);
    // With a pitch of 40 the widest step must be over 45 and under 100: white parts some
    // paragraphs, but no large hole does, as between notes.
    return 8 * widest > 9 * pitch && 2 * widest < 5 * pitch;
}
