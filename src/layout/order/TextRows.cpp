#include "layout/order/TextRows.h"

#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace {

// At least half of the content
bool isTall(const LA& la, const LARgn& region) { return region.height() * 100 >= la.stats.contentHeight() * 51; }

// Of a chart: its branches cross it, and labels stand beside it, no running text.
bool isTrunk(const LA& la, const LARulingRgn& upright) {
    constexpr int mostLines = 5;
    const auto isBranch = [&](const LARulingRgn& level) {
        return level.left < upright.left && upright.right < level.right && upright.top < level.top &&
               level.bottom < upright.bottom;
    };
    return std::ranges::any_of(la.regions.horizontalRulings, isBranch) &&
           std::ranges::none_of(la.regions.text, [&](const LATextRgn* text) {
               return text->lineCount > mostLines && sideOf(upright, *text) != TextSide::None;
           });
}

// Single lines of two columns, one of which ends where the other begins by chance
bool areLevel(const LATextRgn& a, const LATextRgn& b) {
    constexpr int slack = 3;
    return std::max(a.lineCount, b.lineCount) == 1 && sharedWidth(a, b) <= 0 && std::abs(sharedHeight(a, b)) < slack;
}

} // namespace

TextList operator+(TextList a, const TextList& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

int linesOf(const TextList& texts) {
    int lines = 0;
    for (const LATextRgn* text : texts) lines += text->lineCount;
    return lines;
}

TextRows rowsOf(LA& la, const TextList& texts) {
    constexpr int tilt = 5;
    struct Stretch {
        int top, bottom;
        LATextRgn* text;
    };
    std::vector<Stretch> inUse; // what stands in the way of white across the texts
    const auto use = [&](const Box& box, LATextRgn* text) {
        const int middle = (box.top + box.bottom) / 2;
        inUse.push_back({std::min(box.top + tilt, middle), std::max(box.bottom - tilt, middle), text});
    };
    const Box extent = extentOf(texts);
    for (LATextRgn* text : texts) use(*text, text);
    for (const LAPicRgn& picture : la.regions.pictures())
        if (sharedWidth(picture, extent) > 0 && !isTall(la, picture)) use(picture, nullptr);
    for (const LARulingRgn& ruling : la.regions.verticalRulings)
        if (ruling.left > extent.left && ruling.right < extent.right && !isTrunk(la, ruling)) use(ruling, nullptr);
    std::ranges::stable_sort(inUse, {}, &Stretch::top);

    TextRows rows;
    int bottom = INT_MIN;
    for (const Stretch& each : inUse) {
        const auto isLevel = [&](const LATextRgn* text) { return each.text && areLevel(*text, *each.text); };
        if (each.top > bottom && (rows.empty() || std::ranges::none_of(rows.back(), isLevel))) rows.emplace_back();
        if (each.text) rows.back().push_back(each.text);
        bottom = std::max(bottom, each.bottom);
    }
    std::erase_if(rows, [](const TextList& row) { return row.empty(); });
    return rows;
}

std::vector<TextList> sideBySide(const TextList& texts) { return sideBySide(texts, texts); }

std::vector<TextList> sideBySide(const TextList& texts, const TextList& all) {
    constexpr int overhang = 40, narrowColumn = 200, slack = 10;
    // A headline with room for columns on both sides stands over all that it is in the middle of, unless it is flush
    // with its own column. That may lie in the middle of the free room, too, but then the next one is hardly reached.
    const auto white = [&](const LATextRgn* text) {
        const int least = std::min(text->left - text->space.left, text->space.right - text->right);
        if (text->type != TextType::Headline || least < narrowColumn) return 0;
        const auto isFlush = [&](const LATextRgn* other) {
            return other->width() > text->width() &&
                   (std::abs(other->left - text->left) <= slack || std::abs(other->right - text->right) <= slack);
        };
        return std::ranges::any_of(all, isFlush) ? 0 : least - narrowColumn / 2;
    };
    const auto left = [&](const LATextRgn* text) { return text->left - white(text); };
    TextList fromLeft = texts;
    std::ranges::stable_sort(fromLeft, {}, left);
    std::vector<TextList> columns;
    int right = 0;
    for (LATextRgn* text : fromLeft) {
        if (columns.empty() || left(text) > right - overhang) columns.emplace_back();
        columns.back().push_back(text);
        right = std::max(right, text->right + white(text));
    }
    return columns;
}

bool isStack(TextList texts) {
    constexpr int tilt = 15;
    texts = fromTop(std::move(texts));
    return std::ranges::adjacent_find(texts, [](const LATextRgn* upper, const LATextRgn* lower) {
               return sharedHeight(*upper, *lower) > tilt || areLevel(*upper, *lower);
           }) == texts.end();
}

TextList numberedBy(const TextList& texts, const LATextRgn& numbers) {
    constexpr int fewestLines = 10; // beside the marks between the parties to a case there are fewer
    if (!numbers.areLineNumbers()) return {};
    TextList beside = textsThat(texts, [&](const LATextRgn* text) {
        return text->left > numbers.right && text->standsInBand() && !text->areLineNumbers() &&
               2 * sharedHeight(*text, numbers) > std::min(text->height(), numbers.height());
    });
    if (beside.empty()) return {};
    const LATextRgn& nearest = **std::ranges::min_element(beside, {}, &LATextRgn::left);
    std::erase_if(beside, [&](const LATextRgn* text) { return sharedWidth(*text, nearest) < 1; });
    return linesOf(beside) < fewestLines ? TextList() : beside;
}

TextList edge(const TextList& texts, Rim side) {
    return textsThat(texts, [&](const LATextRgn* text) {
        return std::ranges::none_of(texts, [&](const LATextRgn* other) {
            return other != text && sharedWidth(*other, *text) > 1 &&
                   (side == Rim::Lower ? other->top > text->bottom : other->bottom < text->top);
        });
    });
}
