/*
 * Walks the texts of one band in reading order, gathers them into strips, one for each column, and
 * on the way numbers the texts and marks where columns break. Each text is compared with the last
 * one that counted and with the furthest right edge so far, so regions.order has to be settled
 * before. Exact strips start at their outermost left edge and are then fitted to the page; others
 * start at a mean of left edges.
 */
#include "layout/order/ColumnStrips.h"

#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

constexpr int clearlyFurther = 64, mostlyOverlapping = 53; // percent

// Sum of left edges by the heights of the texts.
struct MeanLeft {
    int64_t sum = 0, weight = 0;

    void add(const LARgn& text) {
        sum += int64_t{text.left} * text.height();
        weight += text.height();
    }
    // Rounded to the nearest: 100 with height 300 and 130 with height 100 give (43000 + 200) / 400
    // = 108. Without weight it would divide by zero, so plain is checked before use.
    int value() const { return int((sum + weight / 2) / weight); }
};

struct Strip {
    int top, least;               // of its texts: where the first starts, and the outermost left edge
    MeanLeft all, plain;          // plain: without prominent texts
    int width = 0, bodyWidth = 0; // of all, and of those in the size of the body
};

class BandWalk {
public:
    BandWalk(LA& la, int band, const LAColumn& extent, Precision precision)
        : la_(la), band_(band), extent_(extent), isExact_(precision == Precision::Exact) {}

    ColumnStrips run() {
        const TextList& order = la_.regions.order;
        for (size_t i = 0; i < order.size(); ++i) {
            LATextRgn& text = *order[i];
            if (text.band != band_) continue;
            // Cleared before the text is judged, so old marks also go from texts that do not
            // count.
            text.breakBefore = text.breakAfter = false;
            if (countsForColumns(text, i + 1 < order.size() ? order[i + 1] : nullptr)) {
                if (startsColumn(text)) {
                    if (previous_) endColumn();
                    strips_.push_back({.top = text.top, .least = text.left});
                }
                take(text);
                previous_ = &text;
            }
            text.column = std::max(int(strips_.size()) - 1, 0);
        }
        ColumnStrips found{.endsShort = endsShort_};
        for (const Strip& strip : strips_) found.strips.push_back(measured(strip));
        return found;
    }

private:
    // Headings over several columns say nothing of them. A narrow text counts when the band has nothing else.
    bool countsForColumns(const LATextRgn& text, const LATextRgn* next) const {
        if (std::ranges::count_if(text.links.below, &LATextRgn::isWide) > 1 &&
            (text.type == TextType::Headline || isProminent(text)))
            return false;
        if (text.isWide || text.type == TextType::CellTable) return true;
        return strips_.empty() && (!next || next->band != band_);
    }

    bool startsColumn(const LATextRgn& text) const {
        // If body text has reached 500 and the previous text 480, a new column has to reach beyond
        // 564.
        return !previous_ || (text.top < previous_->bottom && text.right > reachedRight_ + clearlyFurther &&
                              text.right > previous_->right + clearlyFurther && !isBelowNeighbour(*previous_, text) &&
                              overlapPercent(text, *previous_) < mostlyOverlapping);
    }

    bool endedShort() const {
        constexpr int lastLines = 88, fullPercent = 94, lateStartPercent = 60, shortBand = 310;
        // For a band from 200 to 1200, 1000 high, the first test has the limits 1112 and 1140; the
        // smaller holds, so a column that ends above 1112 is short.
        const auto rowAt = [&](int percent) { return extent_.top + (extent_.height() * percent + 50) / 100; };
        if (hasNeighbourBelow(la_, *previous_)) return false;
        return previous_->bottom < std::min(extent_.bottom - lastLines, rowAt(fullPercent)) ||
               previous_->bottom - extent_.top < shortBand ||
               (strips_.back().top > rowAt(lateStartPercent) && !hasNeighbourAbove(la_, *previous_));
    }

    // Runs before the new strip is pushed, since endedShort takes the last strip for the one that
    // ends. The last column of the band is not judged, as no other starts after it.
    void endColumn() {
        previous_->breakAfter = true;
        if (endedShort()) previous_->breakBefore = endsShort_ = true;
    }

    // A text that hangs over from the last column belongs to the one before.
    Strip& stripOf(const LATextRgn& text) {
        Strip& last = strips_.back();
        if (isExact_ || strips_.size() < 2 || isBelowNeighbour(text, *previous_, true) ||
            overlapPercent(text, *previous_) >= mostlyOverlapping)
            return last;
        Strip& before = strips_[strips_.size() - 2];
        // A strip just opened has no plain weight yet, so the text that opened it stays there.
        if (!last.plain.weight || !before.plain.weight) return last;
        const int middle = text.horizontalSum() / 2;
        // With the last strip at 520 and the one before at 100, 380 wide, a middle of 450 is less
        // than both 520 and 480, so the text goes to the one before.
        return middle < last.plain.value() && middle < before.plain.value() + before.bodyWidth ? before : last;
    }

    // Width and right edge are those of text in the size of the body, which may only follow a heading.
    void take(const LATextRgn& text) {
        const int typicalSize = la_.stats.typicalTextSize();
        Strip& strip = stripOf(text);
        strip.least = std::min(strip.least, text.left);
        strip.all.add(text);
        if (!isProminent(text)) strip.plain.add(text);
        strip.width = std::max(strip.width, text.width());
        const auto reach = [&](const LATextRgn& body) {
            if (!body.isBodySize(typicalSize)) return;
            strip.bodyWidth = std::max(strip.bodyWidth, body.width());
            reachedRight_ = std::max(reachedRight_, body.right);
        };
        if (text.isBodySize(typicalSize) && (isExact_ || !isProminent(text))) return reach(text);
        // A heading lends the strip the width of the texts linked after it, so reachedRight_ can
        // grow before the walk gets to them.
        for (const LATextRgn* next = text.links.next; next; next = next->links.next) reach(*next);
    }

    bool isProminent(const LATextRgn& text) const { return text.isProminent(la_.stats.typicalTextSize()); }

    ColumnStrip measured(const Strip& strip) const {
        const int meanLeft = strip.plain.weight ? strip.plain.value() : strip.all.value();
        return {isExact_ ? strip.least : meanLeft, strip.bodyWidth ? strip.bodyWidth : strip.width};
    }

    LA& la_;
    int band_;
    const LAColumn& extent_;
    bool isExact_, endsShort_ = false;
    std::vector<Strip> strips_;
    LATextRgn* previous_ = nullptr;
    int reachedRight_ = 0; // by texts in the size of the body
};

} // namespace

ColumnStrips findColumnStrips(LA& la, int band, const LAColumn& extent, Precision precision) {
    ColumnStrips columns = BandWalk(la, band, extent, precision).run();
    // Comes after the walk because dropping a strip renumbers the columns that the walk gave out.
    if (precision == Precision::Exact && !columns.strips.empty()) fitColumns(la, band, columns.strips);
    return columns;
}
