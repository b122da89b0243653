/*
 * Completes pictures that were cut into pieces or given tight boxes. Pictures side by side that
 * line up and have nothing between them are merged, unless both have a caption line of their own,
 * and their boxes on the page are drawn out towards each other. A later step widens picture and
 * caption boxes to the columns and pictures they go with, in la.page only. Both steps measure from
 * the found box, so snapshotPictures must have run before either.
 */
#include "imaging/rects/BoxUnion.h"
#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/RegionGeometry.h"
#include "layout/roles/RegionRoles.h"

#include <algorithm>

namespace {

// Above and below, as far as their free space lets them
bool areAligned(const LARgn& a, const LARgn& b) {
    const bool topsMeet = std::abs(a.top - b.top) <= clearlyApart,
               bottomsMeet = std::abs(a.bottom - b.bottom) <= clearlyApart;
    if (!topsMeet && !bottomsMeet) return false;
    if (topsMeet && bottomsMeet) return true;
    // The shorter could grow as far as the taller reaches.
    const LARgn& shorter = (bottomsMeet ? a.top > b.top : a.bottom < b.bottom) ? a : b;
    const LARgn& taller = &shorter == &a ? b : a;
    // One edge already meets, so only the other is tested: the free space of the shorter must
    // reach that edge of the taller, give or take clearlyApart.
    return bottomsMeet ? taller.top >= shorter.space.top - clearlyApart
                       : taller.bottom <= shorter.space.bottom + clearlyApart;
}

bool isGapFree(LA& la, const LARgn& a, const LARgn& b) {
    constexpr int blockingPercent = 11;
    const int rows = sharedHeight(a, b), top = std::max(a.top, b.top), bottom = std::min(a.bottom, b.bottom);
    // Without shared rows there is no gap that anything could block.
    if (rows < 1) return true;
    const auto blocks = [&](const LARgn& region) {
        // A blocker lies wholly between the two and covers 11 percent of their shared rows: with
        // 200 rows, a text that overlaps them by 22 is enough.
        return region.left >= std::min(a.right, b.right) && region.right <= std::max(a.left, b.left) &&
               std::min(region.bottom, bottom) - std::max(region.top, top) >= rows * blockingPercent / 100;
    };
    return std::ranges::none_of(la.regions.text, [&](const LATextRgn* region) { return blocks(*region); }) &&
           std::ranges::none_of(la.regions.verticalRulings, blocks);
}

bool arePair(LA& la, const LAPicRgn& a, const LAPicRgn& b) {
    constexpr int mostApart = 149;
    // Negative when the two overlap sideways, which passes the test for distance as well.
    const int distance = a.left < b.left ? b.left - a.right : a.left - b.right;
    return distance <= mostApart && areAligned(a, b) && isGapFree(la, a, b);
}

bool hasCaptionLine(const LA& la, const LAPicRgn& picture) {
    return std::ranges::any_of(la.regions.text, [&](const LATextRgn* text) { return isFlatBelow(picture, *text); });
}

void unitePageBox(LA& la, int id, Box with) {
    const std::optional<Box> box = la.page.GetRegionBox(id);
    if (!box) return;
    // The new box is united with the one on the page, so repeated calls add up and none takes away
    // what an earlier one gained.
    Box_Union(with, *box);
    la.page.SetRegionBox(id, with);
}

// Grows to the rows of the other, and up to it, as far as its space lets it.
Box alignedTo(const LAPicRgn& picture, const LAPicRgn& other) {
    constexpr int gapBetween = 25;
    Box aligned = picture.found;
    if (other.found.top < aligned.top) aligned.top = std::max(other.found.top, picture.space.top);
    if (other.found.bottom > aligned.bottom) aligned.bottom = std::min(other.found.bottom, picture.space.bottom);
    // Only a left edge moves sideways, so the gap is filled from the right-hand picture alone. If
    // the other ends at 300 and this one starts at 400, it now starts at 325, or at space.left if
    // that lies further right.
    if (other.found.right + gapBetween < aligned.left)
        aligned.left = std::max(other.found.right + gapBetween, picture.space.left);
    return aligned;
}

void treatPair(LA& la, LAPicRgn& a, LAPicRgn& b) {
    // Two captions mean two separate pictures, so these stay apart and only have their boxes
    // aligned.
    if (!hasCaptionLine(la, a) || !hasCaptionLine(la, b)) mergePictures(a, b);
    unitePageBox(la, a.id, alignedTo(a, b));
    unitePageBox(la, b.id, alignedTo(b, a));
}

// The side that grows, and how far it may.
void growToColumn(LA& la, const LAPicRgn& picture, const TextColumn& column) {
    constexpr int leastShared = 40;
    const Box &found = picture.found, &space = picture.foundSpace;
    Box grown = found;
    // The picture's left edge must lie in the column, at least 40 short of its right end. For a
    // column 100 to 500, a picture at 130 and space from 110, the edge moves to 110. The outer min
    // keeps it from moving inwards.
    if (column.left < found.left && found.left <= column.right - leastShared)
        grown.left = std::min(std::max(column.left, space.left), found.left);
    if (column.right > found.right && found.right >= column.left + leastShared)
        grown.right = std::max(std::min(column.right, space.right), found.right);
    if (grown.left != found.left || grown.right != found.right) unitePageBox(la, picture.id, grown);
}

bool standsInRows(const LAPicRgn& picture, const LAColumn& band) {
    constexpr int brushing = 30;
    // Touching the band is not enough: for a band from 400 to 900, a picture that ends at 420 is
    // left out, as it would have to reach 430.
    return picture.found.top <= std::max(band.bottom - brushing, 0) && picture.found.bottom >= band.top + brushing;
}

// A caption under a picture begins where the picture does.
void extendCaptionBoxes(LA& la) {
    for (const LATextRgn* text : la.regions.text) {
        if (text->type != TextType::Caption || text->space.left >= text->left) continue;
        const LAPicRgn* picture = la.regions.pictureById(text->inset.owner);
        if (!picture || picture->bottom >= text->bottom || picture->left >= text->left) continue;
        Box box = *text;
        // With the caption at 300, the picture at 200 and free space from 240, the box starts at
        // 240.
        box.left = std::max(text->space.left, picture->left);
        la.page.SetOuterBox(text->id, box);
    }
}

} // namespace

void snapshotPictures(LA& la) {
    for (LAPicRgn& picture : la.regions.allPictures) {
        picture.found = picture;
        picture.foundSpace = picture.space;
    }
}

void pairPictures(LA& la) {
    auto& pictures = la.regions.allPictures;
    for (auto a = pictures.begin(); a != pictures.end(); ++a) {
        if (a->isMerged) continue;
        // Takes the first partner in list order, not the nearest, and looks only at later
        // pictures, so no two are compared twice.
        const auto b = std::find_if(a + 1, pictures.end(),
                                    [&](const LAPicRgn& other) { return !other.isMerged && arePair(la, *a, other); });
        if (b != pictures.end()) treatPair(la, *a, *b);
    }
    // Runs after the pairing because it drops pictures marked as merged. The statistics come last,
    // since both merges change what they count.
    mergeFramedPictures(la);
    computePictureStats(la);
}

void growPicturesToColumns(LA& la) {
    extendCaptionBoxes(la);
    for (const LAColumn& band : la.bandColumns)
        for (const LAPicRgn& picture : la.regions.allPictures)
            if (standsInRows(picture, band))
                for (const TextColumn& column : band.columns) growToColumn(la, picture, column);
}
