/*
 * Gives pictures their captions and later joins the parts of a caption. findCaptions holds each
 * picture that is not page-sized against the texts, scores the likely ones with the network for
 * their side, and keeps owner and best score in the text, so that a later picture can take it
 * over. joinCaptionParts goes by these owners and therefore has to run afterwards; it sorts the
 * captions of a picture by side and joins within each side.
 */
#include "layout/order/ReadingOrder.h"
#include "layout/regions/RegionGeometry.h"
#include "layout/regions/RegionJoining.h"
#include "layout/roles/CaptionNetworks.h"
#include "layout/roles/RegionRoles.h"

#include <algorithm>

namespace {

constexpr int mostGap = 125;

// Without a whole, a part other than 0 counts as 1, so no division by zero reaches the networks.
float ratio(int64_t part, int64_t whole) { return whole ? float(part) / float(whole) : float(part != 0); }
float sign(bool isSet) { return isSet ? 1 : -1; }

// In the order that the networks were trained with.
CaptionFeatures features(const LA& la, const LAPicRgn& picture, const LATextRgn& text) {
    const int pageHeight = la.stats.pageHeight, distance = gap(picture, text);
    return {ratio(picture.width(), la.stats.contentWidth()),
            ratio(picture.height(), pageHeight),
            ratio(text.top, pageHeight),
            ratio(pageHeight - picture.bottom, pageHeight),
            ratio(text.area(), picture.area()),
            float(centringOffsetPercent(text, picture)) / 100,
            float(overlapPercent(picture, text)) / 100,
            sign(text.isSlanted),
            sign(text.isBold),
            sign(text.hasFixedPitch),
            ratio(text.textSize, la.stats.typicalTextSize()),
            float(farEdgeDistance(picture, text)) / 254,
            float(distance) / mostGap,
            float(overhangPercent(picture, text)),
            ratio(distance, crossSize(picture, text)),
            sign(text.hasAboveAndBelow),
            float(aspectPercent(picture, text)) / 400,
            float(edgeAlignment(picture, text)) / 100};
}

const CaptionNetwork& networkFor(VerticalSide side) {
    return side == VerticalSide::Below ? belowPicture : side == VerticalSide::Above ? abovePicture : besidePicture;
}

bool mayBeCaption(const LAPicRgn& picture, const LATextRgn& text) {
    constexpr int mostHeight = 500;
    // Captions stay candidates, as another picture may fit them better. A text larger than the
    // picture is out.
    return (text.isPlainText() || text.type == TextType::Caption) && text.height() <= mostHeight &&
           text.area() <= picture.area() && gap(picture, text) <= mostGap;
}

// Each text goes to the picture that it fits best.
void findCaptionsOf(const LA& la, const LAPicRgn& picture) {
    for (LATextRgn* text : la.regions.text) {
        if (!mayBeCaption(picture, *text)) continue;
        const float score = networkFor(verticalSide(picture, *text)).score(features(la, picture, *text));
        // Scores start from 0, so a text needs more than that to become a caption, and on a tie
        // the earlier picture keeps it. Written this way, the test also turns away a score that is
        // not a number.
        if (!(score > text->captionScore)) continue;
        text->captionScore = score;
        text->setTextType(TextType::Caption);
        text->inset.owner = picture.id;
        // This goes by the text's top edge, so a caption beside the upper half of the picture
        // counts as above too, although sideOf puts it left or right.
        text->inset.isAbove = text->top < picture.verticalSum() / 2;
    }
}

// Texts of several lines that stand side by side, and are no pieces of the same lines.
bool areColumns(const TextList& captions) {
    constexpr int textLines = 2, leastShared = 60; // percent of the lower one's rows
    constexpr int widestSpace = 10;
    // Single lines side by side are likely pieces of one line, so two texts of several lines are
    // needed before columns are considered.
    if (std::ranges::count_if(captions, [](const LATextRgn* text) { return text->lineCount >= textLines; }) < 2)
        return false;
    // The pair found here need not be the texts with several lines. For heights of 100 and 50, 30
    // shared rows are enough.
    for (const LATextRgn* a : captions)
        for (const LATextRgn* b : captions)
            if (sharedWidth(*a, *b) < -widestSpace &&
                sharedHeight(*a, *b) * 100 >= leastShared * std::min(a->height(), b->height()))
                return true;
    return false;
}

// The list is taken by value, since it is sorted here and the caller's is constant.
void joinOnOneSide(LA& la, TextList captions) {
    if (captions.size() < 2 || areColumns(captions)) return;
    sortByReadingPosition(la, captions);
    joinToFirst(la, captions);
}

enum Side { Above, Below, Left, Right, SideCount };

// The middle decides, so a caption that reaches a little into the picture's rows still counts as
// above or below. With equal centres it goes to the right.
Side sideOf(const LAPicRgn& picture, const LATextRgn& caption) {
    const int middle = caption.verticalSum() / 2;
    if (middle < picture.top) return Above;
    if (middle > picture.bottom) return Below;
    return caption.horizontalSum() < picture.horizontalSum() ? Left : Right;
}

} // namespace

void findCaptions(LA& la) {
    for (const LAPicRgn& picture : la.regions.pictures())
        if (isNotPageSized(la, picture)) findCaptionsOf(la, picture);
}

void joinCaptionParts(LA& la) {
    for (const LAPicRgn& picture : la.regions.pictures()) {
        TextList captions[SideCount];
        // The four lists are complete before the first join, because a join takes texts off the
        // region lists that this loop walks.
        for (LATextRgn* text : la.regions.text)
            if (text->type == TextType::Caption && text->inset.owner == picture.id && !text->links.isContinuation)
                captions[sideOf(picture, *text)].push_back(text);
        for (const TextList& side : captions) joinOnOneSide(la, side);
    }
    computeTextStats(la);
}
