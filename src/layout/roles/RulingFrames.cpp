/*
 * Finds boxes drawn with rulings and uses them to sort out what stands inside. From each
 * horizontal ruling, and each marked plain text, it follows the rulings that close a box below;
 * two rulings of like length, one above the other, make an open frame. The frames gather in
 * la.regions.frames, where closed ones also collect their pictures and text totals.
 * mergeFramedPictures works on those collected pictures, so findFrames has to come first.
 */
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "layout/regions/RegionGeometry.h"
#include "layout/roles/RegionRoles.h"

#include <algorithm>

namespace {

constexpr int leastSide = 40;

// Ends of hand-placed or broken rulings seldom coincide, so a gap of up to 69 still counts as a
// corner.
bool meet(int a, int b) {
    constexpr int endsApart = 69;
    return std::abs(a - b) <= endsApart;
}

bool isTooTall(const LA& la, int height) {
    constexpr int mostHeight = 67; // percent of the body text
    // With a body text of 1000 rows, a height of 670 is already too tall. The body statistics must
    // be there before frames are sought.
    return height >= (la.stats.body.bottom - la.stats.body.top + 1) * mostHeight / 100;
}

LARulingRgn* findRuling(std::deque<LARulingRgn>& rulings, auto isWanted) {
    // The first match in list order wins, even if a later one is closer.
    const auto found = std::ranges::find_if(rulings, isWanted);
    return found == rulings.end() ? nullptr : &*found;
}

struct Sides {
    LARulingRgn *right, *bottom, *left;
};

// Follows the rulings that hang from the lower edge of the region, and close a box below it.
std::optional<Sides> sidesBelow(LA& la, const LARgn& top) {
    // The search goes from the lower right corner down, then along the bottom to the left side,
    // each ruling being matched to the one before. There is no second try: if the first fitting
    // right side leads to no bottom, the search ends.
    LARulingRgn* right = findRuling(la.regions.verticalRulings, [&](const LARulingRgn& ruling) {
        return meet(ruling.top, top.bottom) && meet(ruling.right, top.right);
    });
    if (!right) return {};
    LARulingRgn* bottom = findRuling(la.regions.horizontalRulings, [&](const LARulingRgn& ruling) {
        // For a region that ends at 500, the bottom ruling must start at 540 or lower, which also
        // rules out the region itself.
        return ruling.top - top.bottom >= leastSide && meet(ruling.bottom, right->bottom) &&
               meet(ruling.right, right->right);
    });
    if (!bottom) return {};
    LARulingRgn* left = findRuling(la.regions.verticalRulings, [&](const LARulingRgn& ruling) {
        return right->right - ruling.left >= leastSide && meet(ruling.left, bottom->left) &&
               meet(ruling.top, top.bottom) && meet(ruling.bottom, bottom->bottom);
    });
    if (!left) return {};
    return Sides{right, bottom, left};
}

// A frame, or a box that is too tall for one. The region is its upper side, or stands on it.
bool closeBox(LA& la, const LARgn& top, LARulingRgn* topRuling) {
    const std::optional<Sides> sides = sidesBelow(la, top);
    if (!sides) return false;
    // The box starts at the lower edge of the region, so a heading that stands on it is not part
    // of the frame.
    const Box box{
        .left = sides->left->left, .top = top.bottom, .right = sides->right->right, .bottom = sides->bottom->bottom};
    const bool isFrame = !isTooTall(la, box.bottom - box.top);
    if (isFrame) la.regions.frames.emplace_back(box, true);
    // The marks keep findRuledPairs from starting an open frame at a side of a box, also where the
    // box was too tall to become a frame. A text as upper side has no ruling to mark.
    for (LARulingRgn* ruling : {topRuling, sides->right, sides->bottom, sides->left})
        if (ruling) (isFrame ? ruling->isFrameSide : ruling->isBoxSide) = true;
    return true;
}

// Two rulings of one length, one above the other.
void findRuledPairs(LA& la) {
    constexpr int mostApart = 750;
    auto& rulings = la.regions.horizontalRulings;
    for (const LARulingRgn& top : rulings) {
        if (top.isBoxSide || top.isFrameSide) continue;
        const LARulingRgn* bottom = nullptr;
        for (const LARulingRgn& ruling : rulings) {
            const int height = ruling.top - top.top;
            // The least height also excludes the ruling itself and those above it. Among the rest
            // the nearest wins, so rulings at 300, 500 and 700 give two frames, 300 to 500 and 500
            // to 700.
            if (height >= leastSide && height <= mostApart && meet(ruling.left, top.left) &&
                meet(ruling.right, top.right) && (!bottom || ruling.bottom < bottom->bottom))
                bottom = &ruling;
        }
        if (!bottom || isTooTall(la, bottom->bottom - top.top)) continue;
        la.regions.frames.emplace_back(
            Box{.left = top.left, .top = top.top, .right = top.right, .bottom = bottom->bottom}, false);
    }
}

void markRulingsInFrames(LA& la) {
    for (const LAFrameRgn& frame : la.regions.frames)
        for (auto* rulings : {&la.regions.horizontalRulings, &la.regions.verticalRulings})
            for (LARulingRgn& ruling : *rulings) ruling.inFrame |= frame.containsRegion(ruling);
}

void findContents(LA& la) {
    for (LAFrameRgn& frame : la.regions.frames) {
        if (!frame.isClosed) continue;
        // The frame keeps pointers, so the pictures must stay where they are in memory until
        // mergeFramedPictures is done. Pictures and totals are added to what is there, and a
        // second run would count them twice.
        for (LAPicRgn& picture : la.regions.pictures())
            if (frame.containsRegion(picture)) frame.pictures.push_back(&picture);
        for (const LATextRgn* text : la.regions.text) {
            if (!frame.containsRegion(*text)) continue;
            frame.textArea += text->area();
            frame.textLines += text->lineCount;
        }
    }
}

void markRulingsInPictures(LA& la) {
    constexpr int slack = 15;
    for (const LAPicRgn& picture : la.regions.pictures()) {
        // A picture as large as the page would claim nearly every ruling on it.
        if (!isNotPageSized(la, picture)) continue;
        for (LARulingRgn& ruling : la.regions.verticalRulings)
            ruling.inPicture |= Box_Contains(grownBy(picture, slack), ruling);
    }
}

} // namespace

void findFrames(LA& la) {
    for (LARulingRgn& ruling : la.regions.horizontalRulings) closeBox(la, ruling, &ruling);
    TextList heads; // light on dark, each over a box of its own
    for (LATextRgn* text : la.regions.text)
        if (text->isPlainText() && text->isMarked && closeBox(la, *text, nullptr)) heads.push_back(text);
    // Comes after both searches for boxes, whose marks it reads, and before markRulingsInFrames,
    // which covers open frames too.
    findRuledPairs(la);
    markRulingsInFrames(la);
    findContents(la);
    // The heads stay plain text until the whole page has been judged, because on a page of boxes
    // they are not insets.
    if (!isPageOfBoxes(la))
        for (LATextRgn* head : heads) head->setTextType(TextType::Inset);
    markRulingsInPictures(la);
}

void mergeFramedPictures(LA& la) {
    for (LAFrameRgn& frame : la.regions.frames) {
        // Has to come before mainPicture is asked, or a picture that was already merged could be
        // chosen or merged a second time.
        std::erase_if(frame.pictures, [](const LAPicRgn* picture) { return picture->isMerged; }); // with their pair
        LAPicRgn* main = frame.mainPicture();
        if (!main) continue;
        for (LAPicRgn* picture : frame.pictures)
            if (picture != main) mergePictures(*main, *picture);
        // The main picture takes in the whole frame, even when it is the only one there.
        Box_Union(*main, frame);
    }
}
