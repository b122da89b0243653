#include "layout/roles/RegionRoles.h"

#include <algorithm>

namespace {

using Columns = std::vector<TextColumn>;

int width(const TextColumn& column) { return column.right - column.left + 1; }

// Starts late, with little space above.
bool startsLate(const TextColumn& column, const LAColumn& band) {
    constexpr int mostText = 60, leastReach = 80; // percent of the band's height
    const int height = band.wideBottom - band.wideTop + 1;
    const int reach = band.wideBottom - column.reach + 1, text = band.wideBottom - column.top + 1;
    return height > 0 && text > 0 && text * 100 / height <= mostText && reach * 100 / height >= leastReach;
}

struct Means {
    int width, lines;
};

Means meansWithout(const Columns& columns, const TextColumn& left) {
    Means sum{};
    for (const TextColumn& column : columns) {
        if (&column == &left) continue;
        sum.width += width(column);
        sum.lines += column.lines;
    }
    const int others = int(columns.size()) - 1;
    return {sum.width / others, sum.lines / others};
}

// The outer column starts late, or is narrower than its neighbour and the one on the other side and holds less.
bool isOddOuter(const LAColumn& band, const TextColumn& outer, const TextColumn& neighbour,
                const TextColumn& opposite) {
    if (startsLate(outer, band)) return true;
    const Means means = meansWithout(band.columns, outer);
    if (width(outer) >= std::min(width(neighbour), width(opposite))) return false;
    const auto isBelow = [&](int widthPercent, int linesPercent) {
        return width(outer) * 100 < std::min(means.width, width(neighbour)) * widthPercent &&
               outer.lines * 100 < std::min(means.lines, neighbour.lines) * linesPercent;
    };
    return outer.isEmphasised ? isBelow(75, 65) : isBelow(65, 30);
}

// The others are alike, and this one is narrower or wider than they are. One that is wider and holds as much text only
// has something written beside it.
bool hasOddWidth(const Columns& columns, const TextColumn& column) {
    constexpr int alike = 75, narrow = 75, wide = 134, asMuchText = 75; // percent
    int smallest = width(&column == &columns[0] ? columns[1] : columns[0]), largest = 0;
    for (const TextColumn& other : columns) {
        if (&other == &column) continue;
        smallest = std::min(smallest, width(other));
        largest = std::max(largest, width(other));
    }
    const Means means = meansWithout(columns, column);
    const bool isWide = width(column) * 100 > means.width * wide && column.lines * 100 < means.lines * asMuchText;
    return largest * alike <= smallest * 100 && (width(column) * 100 < means.width * narrow || isWide);
}

// What stands right over or under text of another column belongs to that, as a heading does.
bool meetsOtherColumn(const LATextRgn& text) {
    const auto isOther = [&](const LATextRgn* next) { return next->column != text.column; };
    return std::ranges::any_of(text.links.above, isOther) || std::ranges::any_of(text.links.below, isOther);
}

bool textsToInsets(LA& la, int band, int column) {
    const TextList texts = textsThat(la.regions.text, [=](const LATextRgn* text) {
        return text->band == band && text->column == column && text->isPlainText();
    });
    if (std::ranges::any_of(texts, [](const LATextRgn* text) { return meetsOtherColumn(*text); })) return false;
    for (LATextRgn* text : texts) text->setTextType(TextType::Inset);
    return !texts.empty();
}

} // namespace

void findOddColumns(LA& la, int band) {
    const LAColumn& record = la.bandColumns[band];
    const Columns& columns = record.columns;
    const int last = int(columns.size()) - 1;
    if (last < 2) return;
    if (isOddOuter(record, columns[0], columns[1], columns[last])) {
        if (textsToInsets(la, band, 0)) return;
    } else if (isOddOuter(record, columns[last], columns[last - 1], columns[0]) && textsToInsets(la, band, last)) {
        return;
    }
    for (int column = 0; column <= last; ++column)
        if (hasOddWidth(columns, columns[column]) && textsToInsets(la, band, column)) return;
}
