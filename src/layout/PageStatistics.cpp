#include "layout/PageStatistics.h"

#include "imaging/rects/BoxUnion.h"
#include "layout/LA.h"

#include <algorithm>

namespace {

void cover(std::optional<Box>& extent, const Box& box) {
    if (!extent) extent = box;
    Box_Union(*extent, box);
}

std::optional<Box> united(std::optional<Box> extent, const std::optional<Box>& other) {
    if (other) cover(extent, *other);
    return extent;
}

void lower(std::optional<int>& least, int value) { least = std::min(least.value_or(value), value); }
void raise(std::optional<int>& most, int value) { most = std::max(most.value_or(value), value); }

void addText(LaStats& stats, const LATextRgn& region) {
    constexpr int leftThird = 1, rightThird = 3;
    cover(stats.text, region);
    if (region.isBodyText()) cover(stats.body, region);
    if (region.type == TextType::TimeStamp) stats.timeStampBottom = std::max(stats.timeStampBottom, region.bottom);
    const bool isHeader = region.type == TextType::Header;
    if (isHeader || region.type == TextType::Footer) {
        if (region.third == leftThird) lower(isHeader ? stats.leftHeader : stats.leftFooter, region.left);
        if (region.third == rightThird) raise(isHeader ? stats.rightHeader : stats.rightFooter, region.right);
    }
    stats.lineSizes += int64_t{region.lineCount} * region.textSize;
    stats.lineCount += region.lineCount;
}

} // namespace

int LaStats::contentLeft() const {
    const std::optional<Box> content = united(text, pictures);
    return content ? content->left : 0;
}

int LaStats::contentRight() const {
    const std::optional<Box> content = united(text, pictures);
    return content ? content->right : 0;
}

int LaStats::contentTop() const {
    if (timeStampBottom) return timeStampBottom;
    return pictures ? pictures->top : text ? text->top : 0;
}

int LaStats::contentWidth() const { return text || pictures ? contentRight() - contentLeft() + 1 : 0; }

int LaStats::contentHeight() const {
    const std::optional<Box> content = united(body, pictures);
    return content ? content->bottom - content->top + 1 : 0;
}

int LaStats::textWidth() const { return text ? text->right - text->left + 1 : 0; }

bool LaStats::hasShortText() const {
    constexpr int shortText = 850;
    return !text || text->bottom - text->top + 1 < shortText;
}

int LaStats::typicalTextSize() const {
    constexpr int unknown = 50;
    return lineCount > 0 ? int((lineSizes * 5 + lineCount / 2) / lineCount) : unknown;
}

int LaStats::third(int left, int right) const {
    const int textLeft = text ? text->left : 0, textRight = text ? text->right : 0;
    const int sum = left + right, middle = textLeft + textRight,
              halfOfMiddleThird = ((textRight - textLeft) * 2 + 2) / 5;
    return sum <= middle - halfOfMiddleThird ? 1 : sum < middle + halfOfMiddleThird ? 2 : 3;
}

ColumnSpan LaStats::headerExtent() const {
    return {leftHeader.value_or(textOrPictures().first), rightHeader.value_or(textOrPictures().last)};
}

ColumnSpan LaStats::footerExtent() const {
    return {leftFooter.value_or(textOrPictures().first), rightFooter.value_or(textOrPictures().last)};
}

ColumnSpan LaStats::textOrPictures() const {
    const std::optional<Box>& extent = text ? text : pictures;
    return extent ? ColumnSpan{extent->left, extent->right} : ColumnSpan{};
}

void computePictureStats(LA& la) {
    la.stats.pictures.reset();
    for (const LAPicRgn& picture : la.regions.pictures()) cover(la.stats.pictures, picture);
}

void computeTextStats(LA& la) {
    const LaStats& old = la.stats;
    LaStats stats{.pageWidth = old.pageWidth, .pageHeight = old.pageHeight, .pictures = old.pictures};
    for (const LATextRgn* region : la.regions.text) addText(stats, *region);
    la.stats = stats;
}
