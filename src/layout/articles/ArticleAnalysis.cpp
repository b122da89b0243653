#include "layout/articles/ArticleAnalysis.h"

#include "layout/articles/ArticleColumns.h"
#include "layout/articles/RegionGroup.h"
#include "layout/articles/RegionNeighbours.h"
#include "layout/roles/RegionRoles.h"

#include <algorithm>
#include <map>

namespace {

// The texts of each column of each band, as the search for columns left them.
RegionGroups buildBandColumnGrid(const LA& la) {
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

RegionGroups groupsOfBand(const RegionGroups& groups, int band) {
    RegionGroups ofBand;
    std::ranges::copy_if(groups, std::back_inserter(ofBand),
                         [band](const LARegionGroup& group) { return group.band == band; });
    return ofBand;
}

// 0: its columns lie neatly side by side, if there are any.
int scoreBand(LA& la, const RegionGroups& columns, Measuring measuring) {
    constexpr size_t manyColumns = 5;
    int score = columns.size() > manyColumns;
    for (size_t i = 0; i < columns.size(); ++i) {
        for (size_t j = i + 1; j < columns.size(); ++j) score += overlapsHorizontally(columns[i], columns[j]);
        score += countConflicts(la, columns[i], measuring);
    }
    return score;
}

int lastBand(const RegionGroups& groups) {
    int last = -1;
    for (const LARegionGroup& group : groups) last = std::max(last, group.band);
    return last;
}

int scoreBands(LA& la, RegionGroups groups, Measuring measuring) {
    constexpr size_t mostGroups = 25;
    if (groups.size() > mostGroups) groups.resize(mostGroups);
    int score = 0;
    for (int band = 0; band <= lastBand(groups); ++band) score += scoreBand(la, groupsOfBand(groups, band), measuring);
    return score;
}

// Finds the columns of one band, trying the width of each longer text for all of them.
class BandArticles {
public:
    BandArticles(LA& la, int band) : la_(la), band_(band) {
        for (LATextRgn* text : la.regions.text)
            if (text->band == band && !isMarginSliver(*text, la.stats.pageWidth)) seeds_.push_back(text);
    }

    std::optional<LAArticle> best(const RegionGroups& columns) {
        constexpr int longTexts = 3;
        addAsFound(columns);
        int fewestLines = linesOfMostText();
        int last = 1;
        for (bool isAdded = false; fewestLines > 0 && !isAdded; --fewestLines) {
            isAdded = tryTextsWith(fewestLines);
            last = fewestLines;
        }
        if (candidates_.empty()) return {};
        LAArticle article = rankArticleCandiate(std::move(candidates_), last < longTexts);
        if (isImplausible(article, la_.stats.pageWidth)) collapse(article);
        extractTwins(la_, article);
        reLabelRegions(la_, article, last);
        checkUniformColumns(la_, article.columns, Measuring::Yes); // draws boxes tight
        return article;
    }

private:
    void addAsFound(const RegionGroups& columns) {
        LAArticle article{.band = band_, .columns = columns};
        pruneOddWidths(la_, article);
        if (!article.columns.empty()) candidates_.push_back(std::move(article));
    }

    // At most five, and as many as half of all lines stand in texts of
    int linesOfMostText() const {
        constexpr int most = 5;
        const auto linesIn = [this](int fewest) {
            int sum = 0;
            for (const LATextRgn* seed : seeds_) sum += seed->lineCount >= fewest ? seed->lineCount : 0;
            return sum;
        };
        int fewest = linesIn(1) > 0 ? most : 0;
        while (fewest > 0 && linesIn(fewest) * 2 <= linesIn(1)) --fewest;
        return fewest;
    }

    // No page of running text has as many; noise has thousands.
    TextList longestSeeds() const {
        constexpr size_t most = 200;
        TextList longest = seeds_;
        if (longest.size() <= most) return longest;
        std::ranges::stable_sort(longest, std::greater{}, &LATextRgn::lineCount);
        longest.resize(most);
        return longest;
    }

    bool tryTextsWith(int fewestLines) {
        bool isAdded = false;
        for (LATextRgn* seed : longestSeeds()) {
            if (seed->type == TextType::CellTable || seed->lineCount < fewestLines) continue;
            LAArticle article = guessColumns(la_, *seed);
            if (article.columns.empty()) continue;
            assignRegions(la_, article);
            for (LARegionGroup& column : article.columns)
                resolveConflicts(la_, column, article.leftover, Measuring::Yes);
            dropIfConflicting(la_, article);
            if (article.columns.empty()) continue;
            candidates_.push_back(std::move(article));
            isAdded = true;
        }
        return isAdded;
    }

    static void collapse(LAArticle& article) {
        for (LARegionGroup& column : article.columns) column.moveAllTo(article.leftover);
        for (LATextRgn* text : article.leftover.members)
            if (text->isPlainType()) makeInset(*text, InsetReason::OddColumn);
    }

    LA& la_;
    int band_;
    TextList seeds_;
    std::vector<LAArticle> candidates_;
};

void labelText(LA& la, LATextRgn& text, LAArticle& article) {
    constexpr double mostOverhang = 0.1;
    const bool isInColumn = bestColumnFor(article, text, mostOverhang);
    text.setTextType(TextType::CellTable);
    la.page.SetTextBlock(text.id, true);
    if (!isInColumn) text.setTextTypeOnly(TextType::Inset);
    la.page.SetBlockKind(text.id, isInColumn ? LayoutKind::Text : LayoutKind::CaptionOrInset);
}

// Lines that stand alone say nothing of columns.
bool isMostlyParagraphs(const LA& la) {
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
        if (la.page.IsTextBlock(text->id)) text->baseType = TextType::CellTable;
        if (isMarginSliver(*text, la.stats.pageWidth)) makeInset(*text, InsetReason::OverEdge);
    }

    std::map<int, LAArticle> articles;
    LARegionGroup leftover;
    for (int band = 0; band <= lastBand(grid); ++band) {
        const RegionGroups columns = groupsOfBand(grid, band);
        if (scoreBand(la, columns, Measuring::Yes) == 0) continue;
        std::optional<LAArticle> article = BandArticles(la, band).best(columns);
        if (!article) continue;
        leftover.add(article->leftover.members);
        article->fitSlots();
        articles[band] = *article;
    }
    for (LATextRgn* text : la.regions.text)
        if (text->type == TextType::Inset && text->band < 0) leftover.add(*text);
    assembleInsets(la, leftover);

    for (LATextRgn* text : la.regions.text) {
        if (const auto article = articles.find(text->band); article != articles.end() && la.page.IsTextBlock(text->id))
            labelText(la, *text, article->second);
        text->orderStart = false;
        text->band = text->column = -1;
    }
}
