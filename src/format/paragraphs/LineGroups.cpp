/*
 * Finds runs of lines that share a left edge and stand evenly apart, then decides for each run
 * whether its lines are items of their own or running text. Fa_MarkLineGroups goes first and
 * leaves InGroup on the lines of a run except its last. Fa_DecideLineGroups reads the flags back
 * into spans, weighs how their lines begin and end, and sets or clears KeptAlone. In a block
 * marked as a column of figures, the lines behind the first are kept alone whatever was decided
 * for the runs.
 */
#include "format/CharacterWidths.h"
#include "format/LinePositions.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "format/paragraphs/ParagraphSteps.h"
#include "text/ActiveChars.h"

#include <algorithm>
#include <span>
#include <vector>

namespace {

using Lines = std::span<PageLine* const>;

std::vector<PageLine*> linesOf(const TextBlockRecord& block) {
    std::vector<PageLine*> lines;
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) lines.push_back(line);
    return lines;
}

// The distances between lines around one of them
class Spacings {
public:
    explicit Spacings(Lines lines) : lines_(lines) {}

    int above(size_t i) const { return lines_[i]->baseline - lines_[i - 1]->baseline; }
    // Of the white above one line and above another, by the measure of a third
    int deviation(size_t of, size_t from, size_t measure) const {
        return Fa_SpacingDeviation(above(of), above(from), true, *lines_[measure]);
    }
    bool haveOneEdge(size_t a, size_t b) const {
        return Fa_SpacingDeviation(lines_[a]->left, lines_[b]->left, false, *lines_[a]) == 0;
    }

private:
    Lines lines_;
};

// Three lines at one edge and as far apart, and no nearer to those around them than to each other.
bool startsGroup(Lines lines, size_t i) {
    const Spacings spacings(lines);
    if (i + 2 >= lines.size() || !spacings.haveOneEdge(i, i + 1) || !spacings.haveOneEdge(i + 1, i + 2)) return false;
    if (spacings.deviation(i + 1, i + 2, i) != 0) return false;
    // A fourth line nearer to the third than the third is to the second draws the third away, so
    // no run begins here.
    if (i + 3 < lines.size() && spacings.deviation(i + 3, i + 2, i + 1) < 0) return false;
    return i == 0 || spacings.deviation(i, i + 1, i) >= 0;
}

// Needs i > 0. The spacing test waits for i > 1, as the white above line i - 1 takes line i - 2 to
// measure. The last test lets a line go that stands nearer to its follower than to the line above.
bool leavesGroup(Lines lines, size_t i) {
    const Spacings spacings(lines);
    return !spacings.haveOneEdge(i, i - 1) || (i > 1 && spacings.deviation(i, i - 1, i) != 0) ||
           (i + 1 < lines.size() && spacings.deviation(i + 1, i, i) < 0);
}

bool startsWithFigure(const PageLine& line) {
    return Lang_CharHasFlags(firstCharacter(line), Char::Numeric) || firstCharacter(line) == '(';
}
bool startsAnItem(const PageLine& line) {
    return Lang_CharHasFlags(firstCharacter(line), Char::Capital) || startsWithFigure(line);
}
bool dividesWord(const PageLine& line) {
    return endsInsideWord(line) || (Fa_LineEndsHyphenated(line) && Lang_CharHasFlags(lastCharacter(line), Char::Small));
}
bool endsWithComma(const PageLine& line) { return lastCharacter(line) == ','; }
bool endsWithBlankToFill(const PageLine& line) {
    const WhiteMarkup* gap = line.markup.last;
    return lastCharacter(line) == '_' ||
           (gap && gap->charIndex > line.lastChar && gap->leader[0] == '_' && !gap->leader[1]);
}

// Figures, or a single letter
bool isShortWord(const PageLine& line, const LineWord& word) {
    int letters = 0;
    for (int i = word.firstChar; i <= word.lastChar; i++) {
        const uint8_t code = Fa_CharAt(line, i);
        letters += code != CharCode::NotRead && !Lang_CharHasFlags(code, Char::Numeric);
    }
    // A word with a closing bracket also passes if at least one of its characters is a figure or
    // was not read, as in 12a).
    return letters < 2 || (letters <= word.lastChar - word.firstChar && Fa_CharAt(line, word.lastChar) == ')');
}

bool hasShortFirstWord(const PageLine& line) { return isShortWord(line, firstWordOf(line)); }
bool hasShortLastWord(const PageLine& line) {
    LineWord word = firstWordOf(line);
    while (moveToNextWord(line, word)) {
    }
    return isShortWord(line, word);
}

int count(Lines group, bool (*test)(const PageLine&)) {
    return int(std::ranges::count_if(group, [test](const PageLine* line) { return test(*line); }));
}

bool looksLikeList(Lines group) {
    const auto percent = [group](bool (*test)(const PageLine&)) {
        return count(group, test) * 100 / int(group.size());
    };
    return percent(endsWithBlankToFill) >= 75 || percent(Fa_LineStartsWithMarker) >= 75 ||
           percent(startsWithFigure) >= 90 || percent(hasShortLastWord) >= 60 || percent(hasShortFirstWord) >= 75;
}

// Running text fills its lines, as the next word would not have had room, and begins few of them with a capital.
bool isRunningText(Lines group, Lines block) {
    if (count(block, startsAnItem) * 100 >= 80 * int(block.size())) return false;
    // The last line is left out, as it may be short in running text too. Of five lines, three of
    // the first four must be full.
    const Lines before = group.first(group.size() - 1);
    const int end = lineExtent(*group[0]->block).right;
    const auto isFull = [end](const PageLine* line) { return Fa_NextLineFitEnd(*line) > end; };
    return std::ranges::count_if(before, isFull) * 2 > ptrdiff_t(before.size());
}

// The order counts: a list wins over running text unless a word is divided between lines, and the
// share of items decides what neither settles. There, four lines with three that begin as items
// give 75 and are kept apart if none divides a word or ends with a comma; three lines with two
// give 66 and are not.
bool Fa_KeepsLinesApart(Lines group, Lines block) {
    if (group[0]->block->layout.flags & LayoutFlag::Text) return true;
    const int items = count(group, startsAnItem) * 100 / int(group.size());
    const bool isDivided = count(group, dividesWord) > 0, isLong = group.size() > 4;
    if (looksLikeList(group) && !isDivided) return true;
    if (isRunningText(group, block)) return false;
    if (isLong) return items >= 80;
    const bool isEnumeration = count(group, endsWithComma) > 0;
    return !isDivided &&
           (items == 100 ? group.size() == 4 || !isEnumeration : group.size() == 4 && items >= 75 && !isEnumeration);
}

// A column of figures
void Fa_MarkBlockLineEnds(TextBlockRecord& block, Lines lines) {
    constexpr size_t fewest = 10;
    // Takes at least eleven lines: of the ten behind the first, eight must end in a figure, since
    // seven make just 70.
    if (lines.size() > fewest) {
        const Lines others = lines.subspan(1);
        const int figures =
            count(others, [](const PageLine& line) { return Lang_CharHasFlags(lastCharacter(line), Char::Numeric); });
        if (figures * 100 / int(others.size()) > 70) block.state |= BlockState::NumberEnds;
    }
    if (!(block.state & BlockState::NumberEnds)) return;
    for (PageLine* line : lines.subspan(1)) line->formatFlags |= FormatFlag::KeptAlone;
}

} // namespace

void Fa_MarkLineGroups(TextBlockRecord& block) {
    const std::vector<PageLine*> lines = linesOf(block);
    const auto isInGroup = [&](size_t i) { return lines[i]->formatFlags & FormatFlag::InGroup; };
    bool hasJustStarted = false;
    for (size_t i = 0; i < lines.size(); i++) {
        setFlag(*lines[i], FormatFlag::InGroup, false);
        if (i > 0 && isInGroup(i - 1)) {
            // The second line of a run is taken without a test: leavesGroup would compare the
            // white above it with that above the first line, which may be wider, and end the run
            // at once.
            const bool stays = hasJustStarted || !leavesGroup(lines, i);
            hasJustStarted = false;
            setFlag(*lines[stays ? i : i - 1], FormatFlag::InGroup, stays);
            if (stays) continue;
        }
        hasJustStarted = startsGroup(lines, i);
        if (hasJustStarted) lines[i]->formatFlags |= FormatFlag::InGroup;
    }
    // Stops the search for the end of a run in Fa_DecideLineGroups, which has no bound of its own.
    if (!lines.empty()) setFlag(*lines.back(), FormatFlag::InGroup, false);
}

void Fa_DecideLineGroups(TextBlockRecord& block) {
    const std::vector<PageLine*> lines = linesOf(block);
    for (size_t first = 0; first < lines.size(); first++) {
        size_t last = first;
        while (lines[last]->formatFlags & FormatFlag::InGroup) last++;
        if (last == first) continue;
        const Lines group = Lines(lines).subspan(first, last - first + 1);
        const bool keepsApart = Fa_KeepsLinesApart(group, lines);
        for (PageLine* line : group) setFlag(*line, FormatFlag::KeptAlone, keepsApart);
        first = last;
    }
    if (!lines.empty()) Fa_MarkBlockLineEnds(block, lines);
}
