#include "layout/order/BandMerging.h"

#include "layout/order/BlockedColumns.h"
#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

constexpr int sideSlack = 71; // columns whose sides differ by less are one column

bool hasWide(const TextList& texts) { return std::ranges::any_of(texts, &LATextRgn::isWide); }

// Wide texts of a band, from the left.
TextList wideTexts(LA& la, int band, auto isWanted) {
    TextList texts;
    for (LATextRgn* text : la.regions.body())
        if (text->band == band && text->isWide && isWanted(*text)) texts.push_back(text);
    std::ranges::stable_sort(texts, {}, &LATextRgn::left);
    return texts;
}

// The last text of each column, and the first.
TextList columnEnds(LA& la, int band) {
    return wideTexts(la, band, [](const LATextRgn& text) { return !hasWide(text.links.below); });
}
TextList columnStarts(LA& la, int band) {
    return wideTexts(la, band, [](const LATextRgn& text) { return !hasWide(text.links.above); });
}

bool hasTable(LA& la, int band) {
    return std::ranges::any_of(la.regions.body(), [&](const LATextRgn* text) {
        return text->band == band && text->type == TextType::CellTable;
    });
}

// Rulings run along most of the white between the bands. The one over a footnote is shorter.
bool isParted(LA& la, int upper, int slack) {
    std::optional<LARgn> above, below, both;
    for (const LATextRgn* text : la.regions.body()) {
        if (text->band != upper && text->band != upper + 1) continue;
        std::optional<LARgn>& own = text->band == upper ? above : below;
        for (std::optional<LARgn>* extent : {&own, &both})
            extent->has_value() ? (*extent)->growTo(*text) : void(*extent = *text);
    }
    if (!above || !below) return false;
    BlockedColumns ruled;
    for (const LARulingRgn& ruling : la.regions.horizontalRulings)
        if (ruling.isFree() && ruling.bottom >= above->bottom - slack && ruling.bottom <= below->top + slack)
            ruled.add(ruling.left, ruling.right);
    return ruled.count(both->left, both->right) * 2 >= both->width();
}

bool isBlocked(LA& la, const LATextRgn& a, const LATextRgn& b) {
    return !isBelowNeighbour(la, a, b, true, {.text = true, .pictures = true});
}

// One or two columns, each with a start below it and free of the other.
bool goOnBelow(LA& la, const TextList& ends, const TextList& starts) {
    if (ends.size() > 2) return false;
    for (size_t i = 0; i < ends.size(); ++i)
        if (!isBelowNeighbour(la, *ends[i], *starts[i], true, {.rulings = true})) return false;
    if (ends.size() < 2) return true;
    const bool crossesRight = isBelowNeighbour(*ends[0], *starts[1]) && isBlocked(la, *ends[0], *starts[1]);
    const bool crossesLeft = isBelowNeighbour(*ends[1], *starts[0], true) && isBlocked(la, *ends[1], *starts[0]);
    return !crossesRight && !crossesLeft;
}

using TextSpan = std::span<LATextRgn* const>;

// From the first text that stands as far right as the target. Nothing when that is another column.
TextSpan from(const LATextRgn& target, TextSpan texts) {
    const auto first =
        std::ranges::find_if(texts, [&](const LATextRgn* text) { return text->left + sideSlack >= target.left; });
    if (first == texts.end() || target.space.left + sideSlack < texts.front()->right ||
        !hasSimilarSides(**first, target))
        return {};
    return {first, texts.end()};
}

bool isOneColumn(const LATextRgn& a, const LATextRgn& b) {
    return std::abs(a.left - b.left) <= sideSlack && std::abs(a.right - b.right) <= sideSlack;
}

// The same columns, of which the last have nothing above or below, but are not open to the others either.
bool runInSameColumns(TextSpan ends, TextSpan starts) {
    if (const int offset = ends.front()->left - starts.front()->left; offset > sideSlack)
        starts = from(*ends.front(), starts);
    else if (offset < -sideSlack)
        ends = from(*starts.front(), ends);
    const size_t common = std::min(ends.size(), starts.size());
    if (!common || !std::ranges::equal(ends.first(common), starts.first(common),
                                       [](auto* a, auto* b) { return isOneColumn(*a, *b); }))
        return false;
    if (ends.size() == starts.size()) return true;
    const TextSpan more = ends.size() > common ? ends : starts, fewer = ends.size() > common ? starts : ends;
    return fewer.back()->space.right <= more[common]->left + sideSlack;
}

// Just one of the columns stands over the text that begins below.
bool isUnderOneColumn(const TextList& ends, const LATextRgn& start) {
    return std::ranges::count_if(ends, [&](const LATextRgn* end) { return sharedWidth(*end, start) > 1; }) == 1;
}

bool belongTogether(LA& la, int upper, int lineGap) {
    if (isParted(la, upper, lineGap)) return false;
    const TextList ends = columnEnds(la, upper), starts = columnStarts(la, upper + 1);
    if (ends.empty() || starts.empty()) return true;
    const bool areSingle = ends.size() == 1 && starts.size() == 1;
    if ((ends.size() == 1 && hasTable(la, upper)) || (starts.size() == 1 && hasTable(la, upper + 1))) return false;
    if (areSingle) return isBelowNeighbour(*ends.front(), *starts.front());
    if (starts.size() == 1) return ends.size() == 2 && isUnderOneColumn(ends, *starts.front());
    return ends.size() == starts.size() ? goOnBelow(la, ends, starts) : runInSameColumns(ends, starts);
}

} // namespace

void mergeBands(LA& la, int lineGap) {
    const std::vector<NeighbourPair> pairs = findNeighbourPairs(la);
    linkNeighbours(la, pairs);
    for (int upper = 0; upper < la.bandCount - 1;) {
        if (!belongTogether(la, upper, lineGap)) {
            ++upper;
            continue;
        }
        for (LATextRgn* text : la.regions.text) text->band -= text->band > upper;
        --la.bandCount;
        linkNeighbours(la, pairs);
    }
    if (la.regions.body().empty()) la.bandCount = 0;
}
