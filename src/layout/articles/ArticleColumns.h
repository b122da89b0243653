#pragma once

// One way to see a band as columns of running text, and what it leaves over.

#include "layout/articles/RegionGroup.h"

inline constexpr size_t mostColumns = 25;

struct LAArticle {
    int band = -1;
    RegionGroups columns; // from the left
    LARegionGroup leftover;

    void compact();  // drops empty columns
    void fitSlots(); // to what the columns hold; drops empty ones
    int countNonEmpty() const;
    LARegionGroup all() const;
};

// Columns as wide and as far apart as the seed, over the whole page; none when these would be too many.
LAArticle guessColumns(LA&, LATextRgn& seed);
void assignRegions(LA&, LAArticle&); // the texts of its band, to the columns where these are expected

// The column in whose slot the text lies, but for so much of the column's width
LARegionGroup* bestColumnFor(LAArticle&, const LATextRgn&, double share);

// Side-by-side conflicts. Measuring draws boxes tight, which may settle some.
enum class Measuring { No, Yes };
int countConflicts(LA&, const LARegionGroup&, Measuring);
void resolveConflicts(LA&, LARegionGroup& column, LARegionGroup& leftover, Measuring);
void dropIfConflicting(LA&, LAArticle&); // then it has no columns
void extractTwins(LA&, LAArticle&);      // texts side by side that are alike, as in a table

// Columns of running text are as wide as each other and do not overlap.
void pruneOddWidths(LA&, LAArticle&); // for columns as the bands have them
void resolveColumnOverlaps(LA&, LAArticle&, Measuring);
bool checkUniformColumns(LA&, const RegionGroups&, Measuring); // every text lies within evenly spaced bounds
bool overlapsHorizontally(const LARegionGroup& a, const LARegionGroup& b);

// Which texts of the chosen columns are running text, which are headlines in it, and which do not belong there.
void reLabelRegions(LA&, LAArticle&, int fewestLines); // of a text that needs no neighbours to be running text

// Chooses among the ways to see a band as columns.

// The one that leaves the least over: by area, or by lines where texts are long. There is at least one.
LAArticle rankArticleCandiate(std::vector<LAArticle>, bool useArea);

// Columns that are too many to be running text, or too many texts as tall as these beside them
bool isImplausible(const LAArticle&, int pageWidth);
