/*
 * Finds out how a block's lines are aligned and picks, from the averages its paragraphs already
 * hold, those that stand for the whole block. The alignment class is settled first because it
 * decides which margins are looked up at all. The block receives pointers to the averages that the
 * paragraphs' descriptions use, not copies.
 */
#include "format/FuzzyAverages.h"
#include "format/LineWalkers.h"
#include "format/paragraphs/ParagraphSteps.h"

#include <algorithm>
#include <functional>
#include <map>
#include <vector>

namespace {

using Lines = std::vector<const PageLine*>;

Lines textLinesOf(const TextBlockRecord& block) {
    Lines lines;
    for (const PageLine* line = Fa_FirstTextLine(&block); line; line = Fa_NextTextLine(line)) lines.push_back(line);
    return lines;
}

// Lines that end at one place, the longest first.
std::vector<Lines> groupsByRightEdge(Lines lines) {
    constexpr size_t most = 60;
    constexpr int sameEdge = 8;
    // Cut before sorting, so the first 60 lines of the block count, not the longest 60.
    lines.resize(std::min(lines.size(), most));
    std::ranges::stable_sort(lines, std::greater(), &PageLine::right);
    std::vector<Lines> groups;
    for (const PageLine* line : lines) {
        // Measured from the group's longest line, so a group cannot drift: with right edges 100,
        // 95 and 91, the last opens a new group, though it is only 4 from its neighbour.
        if (groups.empty() || groups.back().front()->right - line->right > sameEdge) groups.emplace_back();
        groups.back().push_back(line);
    }
    return groups;
}

bool Fa_HasThreeConsecutive(const Lines& group) {
    std::vector<int> indexes;
    for (const PageLine* line : group) indexes.push_back(line->index);
    std::ranges::sort(indexes);
    // In sorted, distinct indexes a difference of 2 over two steps means no gap: 4, 5, 6 passes,
    // 4, 5, 7 does not.
    for (size_t i = 2; i < indexes.size(); i++)
        if (indexes[i] - indexes[i - 2] == 2) return true;
    return false;
}

bool haveOneRightEdge(const Lines& lines) {
    constexpr size_t fewest = 5, many = 15;
    if (lines.empty()) return false;
    std::vector<Lines> groups = groupsByRightEdge(lines);
    const int longest = groups[0][0]->right;
    // A group whose shortest line reaches less than a fifth as far as the longest has no vote: at
    // 1000, 199 goes and 200 stays.
    std::erase_if(groups, [longest](const Lines& group) { return group.back()->right * 5 < longest; });
    size_t total = 0;
    for (const Lines& group : groups) total += group.size();
    const Lines& largest = *std::ranges::max_element(groups, {}, &Lines::size);
    if (total < fewest) return false;
    if (largest.size() > total / 2) return true;
    // Without a majority, the longest lines can still prove an edge: of 20 lines it takes 5 in
    // that group, three of them in a row.
    return total >= many && groups[0].size() > total / 5 && Fa_HasThreeConsecutive(groups[0]);
}

int Fa_ClassifyBlockLines(const TextBlockRecord& block) {
    constexpr int fewest = 10;
    const Lines lines = textLinesOf(block);
    const int lineCount = int(lines.size());
    // Asked before the line count, so blocks of 5 to 9 lines can have a right edge, too.
    if (haveOneRightEdge(lines)) return AlignClass::OneRightEdge;
    if (lineCount < fewest) return AlignClass::Ragged;
    const auto flagged = [&](uint32_t flag) {
        return int(std::ranges::count_if(lines, [flag](const PageLine* line) { return line->formatFlags & flag; }));
    };
    int single = flagged(FormatFlag::KeptAlone);
    // One-line paragraphs count as well, unless their line is flagged and so counted already.
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next)
        single += entry->references->line == entry->line && !(entry->line->formatFlags & FormatFlag::KeptAlone);
    if (flagged(FormatFlag::Centred) > 3 * lineCount / 4) return AlignClass::Centred;
    return single > 3 * lineCount / 4 ? int(AlignClass::SingleLines) : int(AlignClass::Ragged);
}

// Over the paragraphs. Null: none has that measure.
template<class Value> FuzzyAverage* largest(const TextBlockRecord& block, int slot, Value value) {
    FuzzyAverage* best = nullptr;
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        FuzzyAverage* average = entry->references->description->slots[size_t(slot)];
        if (average && (!best || value(*average) > value(*best))) best = average;
    }
    return best;
}

int sampleCount(const FuzzyAverage& average) { return average.count; }

FuzzyAverage* Fa_LeftMarginAverage(const TextBlockRecord& block) {
    FuzzyAverage *first = largest(block, Measure::FirstLeft, sampleCount),
                 *others = largest(block, Measure::OtherLeft, sampleCount);
    if (!first || !others) return first ? first : others;
    // The one further left is the margin, whether first lines are indented or hang out.
    return Fa_RoundedMean(*others) < Fa_RoundedMean(*first) ? others : first;
}

FuzzyAverage* Fa_SpacingAverage(const TextBlockRecord& block) {
    std::map<const FuzzyAverage*, int> uses;
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next)
        uses[entry->references->description->slots[Measure::LineDistance]]++;
    // The average that most paragraphs use wins; among equals the smaller distance, as the mean is
    // negated.
    return largest(block, Measure::LineDistance, [&uses](const FuzzyAverage& average) {
        return std::pair(uses[&average], -Fa_RoundedMean(average));
    });
}

} // namespace

void measureParagraphs(TextBlockRecord& block) {
    block.alignClass = Fa_ClassifyBlockLines(block);
    const bool hasMargin = block.alignClass == AlignClass::OneRightEdge || block.alignClass == AlignClass::Ragged;
    block.leftMarginAverage = hasMargin ? Fa_LeftMarginAverage(block) : nullptr;
    block.rightEdgeAverage =
        block.alignClass == AlignClass::OneRightEdge ? largest(block, Measure::RightEdge, Fa_RoundedMean) : nullptr;
    block.spacingAverage = Fa_SpacingAverage(block);
}
