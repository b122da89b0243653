#pragma once

// All regions of one analysis. None is destroyed before the lists are: a region that was joined into another is only
// marked and taken off them. So whoever joins regions while it walks a list walks a copy, and passes over the removed:
//     for (LATextRgn* region : TextList(lists.text))
//         if (!region->isRemoved) ...

#include "layout/regions/TableRegion.h"

#include <algorithm>
#include <deque>
#include <iterator>
#include <ranges>

struct LaRegionLists {
    LaRegionLists() = default;
    LaRegionLists(const LaRegionLists&) = delete;

    std::deque<LAPicRgn> allPictures;
    std::deque<LATableRgn> tables;
    std::deque<LACellRgn> cells;
    std::deque<LARulingRgn> horizontalRulings, verticalRulings;
    std::deque<LAFrameRgn> frames;
    TextList text;  // tables too
    TextList order; // of reading, as far as it is built

    auto pictures() {
        return allPictures | std::views::filter([](const LAPicRgn& picture) { return !picture.isMerged; });
    }
    auto body() {
        return text | std::views::filter([](const LATextRgn* region) { return region->isBodyText(); });
    }

    LATextRgn& addText(LATextRgn);
    LATableRgn& addTable(LATableRgn);
    LAPicRgn* pictureById(int id); // merged ones too
    LATableRgn* tableById(int id);

    void appendToOrder(LATextRgn&);
    bool isInOrder(const LATextRgn&) const;
    void truncateOrder(); // down to the last that was appended as other than text: what stands before the body

    void removeFromOrder(LATextRgn&); // and from what is above or below others; its chain stays
    void removeText(LATextRgn&);      // for good

private:
    std::deque<LATextRgn> textStore_;
    const LATextRgn* lastBeforeBody_ = nullptr;
};

TextList textsThat(const TextList& texts, auto isWanted) {
    TextList wanted;
    std::ranges::copy_if(texts, std::back_inserter(wanted), isWanted);
    return wanted;
}

TextList fromTop(TextList); // sorted
Box extentOf(const TextList&);

// Ends of the chain in which regions continue one another.
LATextRgn& chainHead(LaRegionLists&, LATextRgn&);
LATextRgn& chainTail(LATextRgn&);

void mergePictures(LAPicRgn& kept, LAPicRgn& gone);
