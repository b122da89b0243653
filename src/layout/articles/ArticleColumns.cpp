/*
 * Builds an article from one seed text and clears it of texts that stand side by side within a
 * column. guessColumns lays slots over the page, assignRegions fills them, resolveConflicts moves
 * the losers of each conflict to the leftover, and dropIfConflicting gives up the article if that
 * was not enough. Texts that look like cells of a table are only noted in setAside at first;
 * extractTwins takes them out of the chosen article. With Measuring::Yes these steps change the
 * boxes of the texts themselves, for other articles too.
 */
#include "layout/articles/ArticleColumns.h"

#include "layout/articles/LineStatistics.h"
#include "layout/articles/RegionNeighbours.h"

#include <algorithm>
#include <set>
#include <utility>

void LAArticle::compact() {
    std::erase_if(columns, [](const LARegionGroup& column) { return column.members.empty(); });
}

void LAArticle::fitSlots() {
    compact();
    for (LARegionGroup& column : columns) {
        const Box box = column.box();
        column.slotLeft = box.left;
        column.slotRight = box.right;
    }
}

int LAArticle::countNonEmpty() const {
    return int(std::ranges::count_if(columns, [](const LARegionGroup& column) { return !column.members.empty(); }));
}

LARegionGroup LAArticle::all() const {
    LARegionGroup all = leftover;
    for (const LARegionGroup& column : columns) all.add(column.members);
    return all;
}

namespace {

// To a ruling the whole gap belongs to the column, to a text half of it.
std::optional<int> gapTo(const LARgn* neighbour, int gap) {
    // Without a neighbour, or with one that overlaps, there is no gap to go by, and guessColumns
    // takes that of the other side.
    if (!neighbour || gap < 0) return {};
    if (neighbour->kind == RegionClass::VerticalRuling) return gap;
    return neighbour->kind == RegionClass::Text ? std::optional(gap / 2) : std::nullopt;
}

bool isConflict(LA& la, LATextRgn& a, LATextRgn& b, Measuring measuring) {
    if (!isSideBySideConflict(la, a, b)) return false;
    if (measuring == Measuring::No) return true;
    // Both are measured before either result is looked at, so that the second test sees two fresh
    // boxes. If neither changed, the conflict stands.
    const bool isFirstNew = updateRegionWithTextSeg(la, a), isSecondNew = updateRegionWithTextSeg(la, b);
    return !(isFirstNew || isSecondNew) || isSideBySideConflict(la, a, b);
}

// Calls back for each pair whose rows overlap.
template<class Use> void forEachRowPair(const TextList& texts, Use&& use) {
    // Sorted from the top, so the inner loop can stop at the first text that starts below the
    // upper one. The callback gets the upper text first, which loserOf relies on.
    const TextList sorted = fromTop(texts);
    for (size_t i = 0; i < sorted.size(); ++i)
        for (size_t j = i + 1; j < sorted.size() && sorted[j]->top < sorted[i]->bottom; ++j)
            use(*sorted[i], *sorted[j]);
}

// A sliver goes first, then a text that is much shorter than another of its size, then the one that is too narrow.
LATextRgn& loserOf(const LA& la, LATextRgn& upper, LATextRgn& lower, double narrow) {
    const int pageWidth = la.stats.pageWidth;
    if (isMarginSliver(upper, pageWidth)) return upper;
    if (isMarginSliver(lower, pageWidth)) return lower;
    // An upper text of 3 lines and area 1000 loses to a lower one of 5 lines and area 600, as 1200
    // > 1000.
    if (lower.lineCount - upper.lineCount >= 2 && lower.area() * 2 > upper.area()) return upper;
    if (lower.width() < narrow) return lower;
    if (upper.width() < narrow) return upper;
    // By default the lower text goes, unless it is more than twice as wide as the upper one.
    return lower.width() <= 2 * upper.width() ? lower : upper;
}

} // namespace

LAArticle guessColumns(LA& la, LATextRgn& seed) {
    constexpr double marginShare = 0.05, allowance = 0.25; // of a column that may lie off the page
    const int margin = int(seed.width() * marginShare);
    const RegionNeighbours& next = neighboursOf(la, seed);
    const std::optional<int> left = gapTo(next.left, next.left ? seed.left - next.left->right : 0);
    const std::optional<int> right = gapTo(next.right, next.right ? next.right->left - seed.right : 0);
    // A side without a gap borrows that of the other side if it is above 0, and else takes the
    // margin.
    const int gapLeft = left.value_or(right.value_or(0) > 0 ? *right : margin);
    const int gapRight = right.value_or(left.value_or(0) > 0 ? *left : margin);
    const int pitch = seed.width() + 2 * margin + gapLeft + gapRight, seedStart = seed.left - margin - gapLeft;
    // A seed from 540 to 940 without neighbours has margin and gaps of 20, so pitch is 480 and
    // seedStart 500. 500 / 480 + 0.25 cuts to 1, one column to the left, and start is 20. On a
    // page 1500 wide, 1480 / 480 + 0.25 gives 3 columns. With seedStart 400, start would be -80:
    // the allowance lets the first column begin off the page.
    const int start = seedStart - int(double(seedStart) / pitch + allowance) * pitch;
    const int count = int(double(la.stats.pageWidth - start) / pitch + allowance);

    LAArticle article{.band = seed.band};
    // An article without columns tells articleAs that the guess failed.
    if (count > int(mostColumns)) return article;
    for (int i = 0; i < count; ++i)
        article.columns.push_back(
            {.column = i, .slotLeft = start + i * pitch, .slotRight = start + (i + 1) * pitch - 1});
    return article;
}

LARegionGroup* bestColumnFor(LAArticle& article, const LATextRgn& text, double share) {
    // How far the text sticks out on its worse side; negative when it lies inside the slot. For a
    // slot from 500 to 979, a text from 540 to 1050 sticks out by 71: less than a quarter of 479,
    // but more than a tenth.
    const auto overhang = [&](const LARegionGroup& column) {
        return std::max(column.slotLeft - text.left, text.right - column.slotRight);
    };
    const auto best = std::ranges::min_element(article.columns, {}, overhang);
    if (best == article.columns.end()) return nullptr;
    return overhang(*best) < share * (best->slotRight - best->slotLeft) ? &*best : nullptr;
}

void assignRegions(LA& la, LAArticle& article) {
    constexpr double mostOverhang = 0.25;
    for (LATextRgn* text : la.regions.text) {
        // Texts of these types, and slivers, go neither to a column nor to the leftover, so they
        // do not count when articles are ranked.
        const bool isOther = text->type == TextType::CellTable || text->type == TextType::Footer ||
                             text->type == TextType::Header || text->type == TextType::Caption;
        if (text->band != article.band || isOther || isMarginSliver(*text, la.stats.pageWidth)) continue;
        LARegionGroup* column = bestColumnFor(article, *text, mostOverhang);
        (column ? *column : article.leftover).members.push_back(text);
    }
}

int countConflicts(LA& la, const LARegionGroup& group, Measuring measuring) {
    int count = 0;
    forEachRowPair(group.members, [&](LATextRgn& a, LATextRgn& b) { count += isConflict(la, a, b, measuring); });
    return count;
}

void resolveConflicts(LA& la, LARegionGroup& column, LARegionGroup& leftover, Measuring measuring) {
    constexpr TwinShares twins{.rows = 0.8, .lines = 0.8, .width = 0.2};
    const double narrow = (column.slotRight - column.slotLeft) * 0.1;
    // A text that has lost takes no part in later pairs, so it cannot push out others.
    std::set<LATextRgn*> losers, aside;
    forEachRowPair(column.members, [&](LATextRgn& a, LATextRgn& b) {
        if (losers.contains(&a) || losers.contains(&b) || !isConflict(la, a, b, measuring)) return;
        if (areTwins(a, b, twins)) aside.insert({&a, &b});
        losers.insert(&loserOf(la, a, b, narrow));
    });
    const TextList before = std::exchange(column.members, {});
    TextList out;
    for (LATextRgn* text : before) (losers.contains(text) ? out : column.members).push_back(text);
    const Box box = column.box();
    // Losers get a second chance, since what they conflicted with may be gone too. One that
    // returns counts as a member at once and can keep out those below it.
    for (LATextRgn* loser : fromTop(out)) {
        const bool fits = loser->left >= box.left && loser->right <= box.right;
        const auto isInTheWay = [&](LATextRgn* member) { return isSideBySideConflict(la, *member, *loser); };
        (fits && std::ranges::none_of(column.members, isInTheWay) ? column : leftover).members.push_back(loser);
    }
    // Twins are noted whether they stayed or lost, in the order they had before.
    column.setAside = textsThat(before, [&](LATextRgn* text) { return aside.contains(text); });
}

void dropIfConflicting(LA& la, LAArticle& article) {
    const auto hasConflict = [&](const LARegionGroup& column) {
        return countConflicts(la, column, Measuring::Yes) > 0;
    };
    // The texts do not go to the leftover; callers treat an article without columns as no
    // candidate.
    if (std::ranges::any_of(article.columns, hasConflict)) article.columns.clear();
}

void extractTwins(LA& la, LAArticle& article) {
    constexpr TwinShares shares{.rows = 0.9, .lines = 0.9, .width = 0.2};
    LARegionGroup twins;
    for (LARegionGroup& column : article.columns) twins.add(std::exchange(column.setAside, {}));
    // The list grows while it is walked, so the neighbours of a found twin are tried in turn and a
    // whole row of a table is followed from one pair.
    for (size_t i = 0; i < twins.members.size(); ++i) {
        LATextRgn& twin = *twins.members[i];
        const RegionNeighbours& next = neighboursOf(la, twin);
        for (LATextRgn* text : la.regions.text)
            if ((text == next.left || text == next.right) && areTwins(*text, twin, shares)) twins.add(*text);
    }
    // A twin found as a neighbour may belong to any column, so all of them are searched.
    for (LARegionGroup& column : article.columns)
        for (const LATextRgn* twin : twins.members) column.remove(*twin);
    twins.moveAllTo(article.leftover);
}
