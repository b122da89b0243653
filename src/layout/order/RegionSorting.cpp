#include "layout/order/ReadingOrder.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <tuple>

namespace {

// b starts lower, and shares more of its width than of its height.
bool isMostlyBelow(const LARgn& a, const LARgn& b) {
    constexpr int leastSharedWidth = 27; // percent
    if (a.top >= b.top) return false;
    const auto roundedPercent = [](int shared, int whole) { return (std::max(shared, 0) * 100 + 50) / whole; };
    const int rows = roundedPercent(sharedHeight(a, b), b.height()),
              columns = roundedPercent(sharedWidth(a, b), b.width());
    return columns > leastSharedWidth && rows <= columns;
}

bool encloses(const LARgn& a, const LARgn& b) {
    return a.left < b.left && a.right > b.right && a.top <= b.top && a.bottom >= b.bottom &&
           a.verticalSum() > b.verticalSum();
}

// The text begins below another that it encloses: beside that it has only marks, as icons before the items of a list.
bool beginsBelow(LA& la, const LATextRgn& text, const LATextRgn& other) {
    if (!encloses(text, other) || other.left - text.left > other.width()) return false;
    return std::ranges::none_of(la.page.Words(text.id), [&](const PageWord& word) {
        return word.box.top < other.bottom && word.box.right > other.left;
    });
}

// They share no width, as a table in the middle and a short heading below it, but one text goes on below both.
bool isLowerInColumn(const LATextRgn& text, const LATextRgn& other) {
    const auto isAboveText = [&](const LATextRgn* last) {
        return last->bottom < text.top && last->top >= other.top && sharedWidth(*last, other) > 0;
    };
    return std::ranges::any_of(
        text.links.below, [&](const LATextRgn* below) { return std::ranges::any_of(below->links.above, isAboveText); });
}

// One text has to wait for the other.
bool waitsFor(LA& la, const LATextRgn& text, const LATextRgn& other) {
    return (isMostlyBelow(other, text) && !beginsBelow(la, other, text)) || beginsBelow(la, text, other) ||
           isLowerInColumn(text, other);
}

struct Waiting {
    LATextRgn* text;
    int others; // that it still waits for
};

bool isEarlier(const Waiting& a, const Waiting& b) {
    const auto key = [](const Waiting& one) { return std::tuple(one.others > 0, one.text->left, one.text->top); };
    return a.others > 0 && b.others > 0 ? false : key(a) < key(b);
}

} // namespace

void sortByReadingPosition(LA& la, TextList& texts) {
    std::vector<Waiting> waiting;
    for (LATextRgn* text : texts) {
        const auto isBefore = [&](const LATextRgn* other) { return other != text && waitsFor(la, *text, *other); };
        waiting.push_back({text, int(std::ranges::count_if(texts, isBefore))});
    }
    for (LATextRgn*& place : texts) {
        const auto next = std::ranges::min_element(waiting, isEarlier);
        place = next->text;
        waiting.erase(next);
        for (Waiting& each : waiting) each.others -= waitsFor(la, *each.text, *place);
    }
}
