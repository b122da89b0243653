/*
 * Makes insets of framed texts and of footnotes under a short ruling. findFrameInsets first puts
 * each plain text into the smallest closed frame around it, then joins the texts within a frame if
 * the options ask for it, and last looks for footnotes. The order counts: joining needs the lists
 * that putInFrame fills, and the footnote search passes over texts that have become insets.
 */
#include "layout/order/FreeSpace.h"
#include "layout/regions/RegionGeometry.h"
#include "layout/regions/RegionJoining.h"
#include "layout/roles/RegionRoles.h"

#include <algorithm>

namespace {

// Nothing stands beside the frame: it is a part of the text above and below, which may touch it, as a ruled table is.
bool isInFlow(const LA& la, const LAFrameRgn& frame) {
    // Texts outside the frame count as beside it once they share clearlyApart rows or more with
    // it; less is taken for touching. Captions and insets are not text-like and do not count.
    return std::ranges::none_of(la.regions.text, [&](const LATextRgn* text) {
        return text->isTextLike() && text->bottom >= frame.top + clearlyApart &&
               frame.bottom >= text->top + clearlyApart && !frame.containsRegion(*text);
    });
}

// The smallest closed frame around the text gets it.
void putInFrame(LA& la, LATextRgn& text, bool mayBeInset) {
    LAFrameRgn* smallest = nullptr;
    for (LAFrameRgn& frame : la.regions.frames)
        if (frame.isClosed && frame.containsRegion(text) && (!smallest || frame.area() < smallest->area()))
            smallest = &frame;
    if (!smallest) return;
    // A text that keeps its type is still listed with the frame below, so it takes part in the
    // joining.
    if (mayBeInset && !isInFlow(la, *smallest)) text.setTextType(TextType::Inset);
    smallest->texts.push_back(&text);
}

// False when the page refuses a join; what is joined by then stays so.
bool joinOneByOne(LA& la, const TextList& texts) {
    return std::ranges::all_of(
        texts, [&](LATextRgn* text) { return text == texts.front() || joinRegions(la, *texts.front(), *text); });
}

bool hasOffCentreWideNeighbour(const LATextRgn& region, const TextList& list) {
    constexpr int offCentre = 30; // percent
    // Two wide texts in the same rows with their centres well apart are columns within the frame,
    // and joining them would mix their lines.
    return region.isWide && std::ranges::any_of(list, [&](const LATextRgn* other) {
               return other != &region && other->isWide && region.bottom >= other->top + clearlyApart &&
                      other->bottom >= region.top + clearlyApart && centringOffsetPercent(region, *other) >= offCentre;
           });
}

bool joinFrameTexts(LA& la, const TextList& texts) {
    if (std::ranges::any_of(texts, [&](const LATextRgn* text) { return hasOffCentreWideNeighbour(*text, texts); }))
        return false;
    if (la.options.headlinesStay)
        for (const LATextRgn* text : texts) la.page.SetBlockKind(text->id, LayoutKind::Text);
    // The list is tried as a whole first. If that fails, the texts go into the first one by one,
    // and a refusal halfway makes the result false although earlier joins remain.
    return joinBlockList(la, texts) || joinOneByOne(la, texts);
}

void joinTextsInFrames(LA& la) {
    for (LAFrameRgn& frame : la.regions.frames) {
        if (frame.texts.empty()) continue;
        // The topmost text has to come first: the others are joined into it, and its block then
        // gets the frame's box and borders.
        frame.texts = fromTop(frame.texts);
        if (!joinFrameTexts(la, frame.texts)) continue;
        la.page.SetOuterBox(frame.texts.front()->id, frame);
        la.page.SetBorders(frame.texts.front()->id, {.top = true, .left = true, .bottom = true, .right = true});
        // Joining has changed the regions, so the free space is worked out again before the next
        // frame.
        computeFreeExtents(la);
    }
    computeTextStats(la);
}

// A footnote: short text in the lower left corner of the body.
bool isInCorner(const LA& la, const LATextRgn& text) {
    constexpr int mostLines = 6;
    if (!text.links.below.empty() || text.lineCount > mostLines) return false;
    const Box& body = la.stats.body;
    // The text must end in the lowest quarter and start in the left quarter: in a body with rows
    // 100 to 1100 and columns 0 to 800, it ends below 850 and starts before 200.
    return text.bottom > body.top + (body.bottom - body.top) * 75 / 100 &&
           text.left < body.left + (body.right - body.left) * 25 / 100;
}

bool isUnder(const LA& la, const LARulingRgn& ruling, const LATextRgn& text) {
    constexpr int mostGap = 70, mostOverlap = 30, mostReach = 175;
    const int width = text.width();
    // A longer ruling parts more than a footnote. For a text 200 wide on content 1000 wide the
    // limit is 350, the larger of 300 and 350.
    const int longest = std::max(width * 150 / 100, la.stats.contentWidth() * 35 / 100);
    // Sides of boxes and frames are left out, as they belong to those. The ruling may cut 30 rows
    // into the text, and has to cover nine tenths of its width: 180 of 200.
    return !ruling.isBoxSide && !ruling.isFrameSide && text.top - ruling.bottom <= mostGap &&
           ruling.top <= text.top + mostOverlap && text.bottom - ruling.bottom <= mostReach &&
           ruling.width() <= longest && sharedWidth(ruling, text) >= (width * 90 + 50) / 100;
}

} // namespace

void findFrameInsets(LA& la) {
    // On a page made up of boxes, a frame does not set its text apart from the rest, so framed
    // texts keep their type there.
    const bool mayBeInsets = !isPageOfBoxes(la);
    for (LATextRgn* text : la.regions.text)
        if (text->isPlainText()) putInFrame(la, *text, mayBeInsets);
    if (la.options.joinsTexts) joinTextsInFrames(la);
    for (LATextRgn* text : la.regions.text) {
        const auto isAbove = [&](const LARulingRgn& ruling) { return isUnder(la, ruling, *text); };
        if (!text->isPlainText() || !isInCorner(la, *text) ||
            std::ranges::none_of(la.regions.horizontalRulings, isAbove))
            continue;
        text->setTextType(TextType::Inset);
        la.page.SetBorders(text->id, {.top = true});
    }
}
