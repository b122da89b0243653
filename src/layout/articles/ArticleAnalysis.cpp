/*
 * Decides for each band of the page which texts run in columns and which are insets, and writes
 * that to the page. countArticleCandidates only scores the grid of bands and columns that the
 * texts carry. findArticles scores it again with measured boxes, lets bestArticle rebuild each
 * band that scores above 0, and labels the texts at the end. Groups and articles hold pointers
 * into la.regions.text, so a box or type changed through one of them changes for all.
 */
#include "layout/articles/ArticleAnalysis.h"

#include "layout/articles/ArticleColumns.h"
#include "layout/articles/RegionGroup.h"
#include "layout/articles/RegionNeighbours.h"

#include <algorithm>
#include <map>

namespace {

// The texts of each column of each band, as the search for columns left them.
RegionGroups buildBandColumnGrid(const LA& la) {
    // A text whose band or column is -1 or beyond these limits joins no group. Groups stand in the
    // order in which their first texts are met, not sorted by band.
    constexpr int mostBands = 50;
    RegionGroups groups;
    for (LATextRgn* text : la.regions.text) {
        const bool hasPlace =
            text->band >= 0 && text->band < mostBands && text->column >= 0 && text->column < int(mostColumns);
        if (!text->isBodyText() || !hasPlace) continue;
        auto group = std::ranges::find_if(groups, [text](const LARegionGroup& each) {
            return each.band == text->band && each.column == text->column;
        });
        if (group == groups.end()) group = groups.insert(group, {.band = text->band, .column = text->column});
        group->members.push_back(text);
    }
    return groups;
}

RegionGroups groupsOfBand(RegionGroups groups, int band) {
    std::erase_if(groups, [band](const LARegionGroup& group) { return group.band != band; });
    return groups;
}

// 0: its columns lie neatly side by side, if there are any.
int scoreBand(LA& la, const RegionGroups& columns, Measuring measuring) {
    // One point for more than five columns, one for each pair of columns that overlap, one for
    // each conflict within a column. Six neat columns thus score 1, and the band is looked into.
    constexpr size_t manyColumns = 5;
    int score = columns.size() > manyColumns;
    for (size_t i = 0; i < columns.size(); ++i) {
        for (size_t j = i + 1; j < columns.size(); ++j) score += overlapsHorizontally(columns[i], columns[j]);
        score += countConflicts(la, columns[i], measuring);
    }
    return score;
}

int lastBand(const RegionGroups& groups) {
    // Stays -1 without groups, so that a loop from band 0 up to it does not run.
    int last = -1;
    for (const LARegionGroup& group : groups) last = std::max(last, group.band);
    return last;
}

int scoreBands(LA& la, RegionGroups groups, Measuring measuring) {
    constexpr size_t mostGroups = 25;
    // Only the score is limited to the first 25 groups; findArticles walks the whole grid
    // afterwards.
    if (groups.size() > mostGroups) groups.resize(mostGroups);
    int score = 0;
    for (int band = 0; band <= lastBand(groups); ++band) score += scoreBand(la, groupsOfBand(groups, band), measuring);
    return score;
}

// At most five, and as many as half of all lines stand in texts of
int linesOfMostText(const TextList& texts) {
    constexpr int most = 5;
    const auto linesIn = [&](int fewest) {
        int sum = 0;
        for (const LATextRgn* text : texts) sum += text->lineCount >= fewest ? text->lineCount : 0;
        return sum;
    };
    // Texts of 6, 3, 3 and 2 lines make 14. Those of at least 5 or 4 lines hold 6, which is not
    // more than half; those of at least 3 hold 12, so the result is 3. Without any lines it is 0,
    // and no seed is tried.
    int fewest = linesIn(1) > 0 ? most : 0;
    while (fewest > 0 && linesIn(fewest) * 2 <= linesIn(1)) --fewest;
    return fewest;
}

// All columns as wide as the seed
std::optional<LAArticle> articleAs(LA& la, LATextRgn& seed) {
    LAArticle article = guessColumns(la, seed);
    if (article.columns.empty()) return {};
    assignRegions(la, article);
    for (LARegionGroup& column : article.columns) resolveConflicts(la, column, article.leftover, Measuring::Yes);
    // A conflict that measuring and sorting out could not settle voids the whole guess, and this
    // seed gives no candidate.
    dropIfConflicting(la, article);
    return article.columns.empty() ? std::nullopt : std::optional(std::move(article));
}

void collapse(LAArticle& article) {
    for (LARegionGroup& column : article.columns) column.moveAllTo(article.leftover);
    for (LATextRgn* text : article.leftover.members)
        if (text->isPlainType()) text->setTextType(TextType::Inset);
}

// The columns of one band as they were found, or as wide as one of its longer texts
std::optional<LAArticle> bestArticle(LA& la, int band, const RegionGroups& columns) {
    constexpr int longTexts = 3;
    constexpr size_t mostSeeds = 200; // no page of running text has as many; noise has thousands
    // The grid's own columns come first, so they win a tie in the stable sort of the ranking. They
    // drop out if pruning leaves no column.
    std::vector<LAArticle> candidates{{.band = band, .columns = columns}};
    pruneOddWidths(la, candidates.front());
    if (candidates.front().columns.empty()) candidates.clear();

    TextList seeds;
    for (LATextRgn* text : la.regions.text)
        if (text->band == band && !isMarginSliver(*text, la.stats.pageWidth)) seeds.push_back(text);
    int fewestLines = linesOfMostText(seeds), last = 1;
    // Each seed costs a full guess with measuring, so only the longest texts are kept.
    if (seeds.size() > mostSeeds) {
        std::ranges::stable_sort(seeds, std::greater{}, &LATextRgn::lineCount);
        seeds.resize(mostSeeds);
    }
    // All seeds of at least fewestLines lines are tried; the limit falls by one only while none of
    // them gave an article. The size is taken before the loop, so the grid's candidate does not
    // end the search.
    for (const size_t found = candidates.size(); fewestLines > 0 && candidates.size() == found; --fewestLines) {
        last = fewestLines;
        for (LATextRgn* seed : seeds) {
            if (seed->type == TextType::CellTable || seed->lineCount < fewestLines) continue;
            if (std::optional<LAArticle> article = articleAs(la, *seed)) candidates.push_back(std::move(*article));
        }
    }
    if (candidates.empty()) return {};
    // Where seeds of one or two lines had to do, line counts say little, and the area left over
    // decides.
    LAArticle article = rankArticleCandiate(std::move(candidates), last < longTexts);
    if (isImplausible(article, la.stats.pageWidth)) collapse(article);
    // Needs the texts that resolveConflicts set aside in the chosen article, and takes them out
    // before the rest is labelled.
    extractTwins(la, article);
    reLabelRegions(la, article, last);
    checkUniformColumns(la, article.columns, Measuring::Yes); // draws boxes tight
    return article;
}

void labelText(LA& la, LATextRgn& text, LAArticle& article) {
    constexpr double mostOverhang = 0.1;
    // Stricter than the quarter that assignRegions allows: the slots are now those of fitSlots,
    // drawn to what the columns hold. An article without columns makes each of its texts an inset.
    const bool isInColumn = bestColumnFor(article, text, mostOverhang);
    text.setTextType(TextType::CellTable);
    la.page.SetTextBlock(text.id, true);
    if (!isInColumn) text.setTextType(TextType::Inset);
    la.page.SetBlockKind(text.id, isInColumn ? LayoutKind::Text : LayoutKind::CaptionOrInset);
}

// Lines that stand alone say nothing of columns.
bool isMostlyParagraphs(const LA& la) {
    // Texts of 5 and 4 lines pass, as 10 > 9; texts of 5, 3 and 2 do not, as 10 is not more than
    // 10. A page without text fails too.
    constexpr int paragraph = 5;
    int inParagraphs = 0, all = 0;
    for (const LATextRgn* text : la.regions.text) {
        all += text->lineCount;
        if (text->lineCount >= paragraph) inParagraphs += text->lineCount;
    }
    return inParagraphs * 2 > all;
}

} // namespace

int countArticleCandidates(LA& la) {
    return isMostlyParagraphs(la) ? scoreBands(la, buildBandColumnGrid(la), Measuring::No) : 0;
}

void findArticles(LA& la) {
    const RegionGroups grid = buildBandColumnGrid(la);
    if (scoreBands(la, grid, Measuring::Yes) == 0) return;
    for (LATextRgn* text : la.regions.text) {
        if (isMarginSliver(*text, la.stats.pageWidth)) text->setTextType(TextType::Inset);
    }

    std::map<int, LAArticle> articles;
    LARegionGroup leftover;
    for (int band = 0; band <= lastBand(grid); ++band) {
        const RegionGroups columns = groupsOfBand(grid, band);
        // A band that is neat by itself gets no article, so its texts keep their kinds and flags.
        if (scoreBand(la, columns, Measuring::Yes) == 0) continue;
        std::optional<LAArticle> article = bestArticle(la, band, columns);
        if (!article) continue;
        leftover.add(article->leftover.members);
        // Must come before the copy into the map, since labelText compares texts with these slots.
        article->fitSlots();
        articles[band] = *article;
    }
    for (LATextRgn* text : la.regions.text)
        if (text->type == TextType::Inset && text->band < 0) leftover.add(*text);
    assembleInsets(la, leftover);

    // The article is looked up by the text's band, so the band may be reset only after that. Texts
    // that are no text blocks on the page are not labelled, but lose their band and column all the
    // same.
    for (LATextRgn* text : la.regions.text) {
        if (const auto article = articles.find(text->band); article != articles.end() && la.page.IsTextBlock(text->id))
            labelText(la, *text, article->second);
        text->orderStart = false;
        text->band = text->column = -1;
    }
}
