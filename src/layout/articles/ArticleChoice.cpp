/*
 * Picks one of several articles for a band and tells whether the pick can be running text at all.
 * rankArticleCandiate sorts by what is left over, in area or in lines; when it goes by lines,
 * lessAreaLeft may still prefer a candidate further down. isImplausible then compares the number
 * of columns with the width of the page.
 */
#include "layout/articles/ArticleColumns.h"
#include <algorithm>

namespace {

// Rounds halves up, for values that are not negative: a tenth of 37 gives 4.
int roundedShare(double whole, double share) { return int(whole * share + 0.5); }

// Worth a few lines more when much less of the page is left over.
const LAArticle* lessAreaLeft(const std::vector<LAArticle>& ranked) {
    const LAArticle& first = ranked.front();
    const int firstLines = first.leftover.lineTotal();
    const int64_t firstArea = first.leftover.areaTotal();
    // A tenth of all lines, but at least 3 and at most 30: with 120 lines, a rival may leave 12
    // more than the first.
    const int tolerance = std::clamp(roundedShare(first.all().lineTotal(), 0.1), 3, 30);
    const LAArticle* best = &first;
    int64_t leastArea = firstArea;
    for (const LAArticle& other : ranked) {
        const int lines = other.leftover.lineTotal();
        const int64_t area = other.leftover.areaTotal();
        if (lines <= firstLines || lines - firstLines > tolerance || area >= leastArea) continue;
        best = &other;
        leastArea = area;
    }
    if (best == &first) return best;
    // The rival leaves more lines than the first, so its leftover has at least one text and the
    // maximum exists. Saving less than half of the area does not excuse leaving out a long text.
    if (leastArea * 2 > firstArea &&
        std::ranges::max(best->leftover.members, {}, &LATextRgn::lineCount)->lineCount > tolerance)
        return &first;
    const auto withAsManyColumns = [&](const LAArticle& article) {
        return std::ranges::count(ranked, article.columns.size(),
                                  [](const LAArticle& each) { return each.columns.size(); });
    };
    // Candidates vote by their number of columns: two with three columns lose to five with two, as
    // 4 < 5.
    if (best->columns.size() != first.columns.size() && withAsManyColumns(*best) * 2 < withAsManyColumns(first))
        return &first;
    const bool isSmallGain = firstArea - leastArea <= roundedShare(double(first.all().areaTotal()), 0.1);
    return isSmallGain && best->leftover.lineTotal() - firstLines > 3 ? &first : best;
}

} // namespace

LAArticle rankArticleCandiate(std::vector<LAArticle> candidates, bool useArea) {
    const auto hasOneColumn = [](const LAArticle& article) { return article.countNonEmpty() == 1; };
    // With a single filled column in each candidate, area decides too.
    useArea = useArea || std::ranges::all_of(candidates, hasOneColumn);
    std::ranges::stable_sort(candidates, {}, [useArea](const LAArticle& article) {
        return useArea ? article.leftover.areaTotal() : int64_t{article.leftover.lineTotal()};
    });
    return useArea ? candidates.front() : *lessAreaLeft(candidates);
}

bool isImplausible(const LAArticle& article, int pageWidth) {
    constexpr int a4Width = 2106, columnsOnA4 = 5;
    // A page 2106 wide gives usual 5 and most 3, so six columns with four filled are too many. At
    // 3000 they are 7 and 4, and six columns with five filled go on to the test of heights.
    const int usual = roundedShare(double(pageWidth) / a4Width, columnsOnA4), most = roundedShare(usual, 0.6);
    const int filled = article.countNonEmpty(), all = int(article.columns.size());
    if (filled > std::max(most, 1) && all > std::max(usual, 3)) return true;
    if (all <= columnsOnA4 || filled <= most) return false;
    int heights = 0;
    for (const LARegionGroup& column : article.columns)
        if (!column.members.empty()) heights += column.box().bottom - column.box().top;
    // filled is above most here, so it is at least 1 and can divide.
    const int tall = heights / filled * 4 / 5;
    return std::ranges::count_if(article.leftover.members,
                                 [tall](const LATextRgn* text) { return text->bottom - text->top > tall; }) > 1;
}
