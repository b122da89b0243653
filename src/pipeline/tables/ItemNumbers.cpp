// Numbers and bullets that stand before the texts of a list, as those of steps and questions do. The numbers of a table
// are no larger than its texts, have no stops, nor the same white behind them in two lists side by side.

#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/tables/ColumnGutters.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

constexpr size_t fewestItems = 3; // of a list

// Lengths are those of the large image.
struct Text {
    int zone;
    std::vector<PrintLine> lines;
    Box box; // around them
    int lineHeight;
};

struct Item {
    const Text *number, *text;
    int start; // of the line behind the number

    bool isLarge() const { return heightOf(number->box) > text->lineHeight; }
    bool isEntry() const { return widthOf(text->box) <= widthOfEntry(text->lineHeight); }
};

std::vector<Text> textsOf(RegionMerger& merger) {
    std::vector<Text> texts;
    for (const int zone : Obj_Handles(Select::Zone)) {
        const std::vector<PrintLine>& lines = merger.printOf(zone).lines;
        if (!lines.empty() && !Obj_IsTextType(zone))
            texts.push_back({zone, lines, boxAround(lines), usualHeight(lines)});
    }
    return texts;
}

// Up to two figures and a bracket. Hardly any white parts the strokes of a figure from each other.
bool mayBeNumber(const Text& text) {
    int ink = 0;
    for (const PrintLine& line : text.lines) ink += heightOf(line);
    return 4 * widthOf(text.box) <= 9 * heightOf(text.box) && 8 * ink >= 7 * heightOf(text.box);
}

bool startsParagraph(const Text& text, const PrintLine& line) {
    if (&line == text.lines.data()) return true;
    const PrintLine& above = *(&line - 1);
    return 2 * (line.top - above.bottom) > text.lineHeight ||
           above.right < text.box.right - widthOfEntry(text.lineHeight);
}

// Large numbers may stand a little higher than the line behind them.
std::optional<Item> itemOf(const Text& number, const std::vector<Text>& texts) {
    const Box& mark = number.box;
    std::optional<Item> nearest;
    for (const Text& text : texts) {
        const auto line = std::ranges::find_if(text.lines, [&](const PrintLine& each) {
            return each.bottom >= mark.top && each.top <= mark.bottom + heightOf(mark) && each.left > mark.right &&
                   startsParagraph(text, each);
        });
        if (line != text.lines.end() && (!nearest || line->left < nearest->start))
            nearest = Item{&number, &text, line->left};
    }
    const auto isNumber = [&](const Text& text) {
        return heightOf(mark) <= 4 * text.lineHeight && 2 * widthOf(mark) < widthOf(text.box) &&
               nearest->start - mark.right <= widthOfColumn(text.lineHeight);
    };
    return nearest && isNumber(*nearest->text) ? nearest : std::nullopt;
}

// As the number of an equation does beside the next column: a text begins far before it, and ends with it.
bool endsColumn(const Text& number, const std::vector<Text>& texts) {
    return std::ranges::any_of(texts, [&](const Text& text) {
        return 2 * std::abs(text.box.right - number.box.right) <= text.lineHeight &&
               text.box.left < number.box.left - widthOfEntry(text.lineHeight);
    });
}

// With the same white behind their numbers, as the entries of a table have by chance
bool areAlike(const Item& item, const Item& other) {
    const Box &mark = item.number->box, &otherMark = other.number->box;
    const int shift = other.start - item.start, reach = std::max(item.text->lineHeight / 2, 1);
    const auto [low, high] = std::minmax({heightOf(mark), heightOf(otherMark)});
    return item.number != other.number && !other.isEntry() && 2 * high <= 3 * low &&
           (std::abs(otherMark.left - mark.left - shift) <= reach ||
            std::abs(otherMark.right - mark.right - shift) <= reach);
}

bool isOfList(const Item& item, std::vector<Item> items) {
    std::erase_if(items, [&](const Item& other) { return !areAlike(item, other); });
    const auto isBeside = [&](const Item& other) {
        return std::abs(item.start - other.start) > widthOfColumn(item.text->lineHeight);
    };
    const auto allAreLarge = [&] { return item.isLarge() && std::ranges::all_of(items, &Item::isLarge); };
    return items.size() + 1 >= fewestItems && (allAreLarge() || std::ranges::any_of(items, isBeside));
}

using List = std::vector<Item>;

std::vector<List> listsOf(const std::vector<Item>& items) {
    std::vector<List> lists;
    for (const Item& item : items) {
        const auto holdsItem = [&](const List& list) {
            return 2 * std::abs(list[0].start - item.start) <= item.text->lineHeight;
        };
        const auto list = std::ranges::find_if(lists, holdsItem);
        (list == lists.end() ? lists.emplace_back() : *list).push_back(item);
    }
    return lists;
}

// Lists are read one after the other, however far apart their items are.
void joinItems(RegionMerger& merger, const List& list) {
    const int first = merger.ownerOf(list[0].text->zone), slack = list[0].text->lineHeight << Pg_ScaleLevelX(2);
    Box whole = outlineOf(first).box;
    for (const Item& item : list) Box_Union(whole, outlineOf(merger.ownerOf(item.text->zone)).box);
    const auto standsAcross = [&](int region) {
        const Box& box = outlineOf(region).box;
        return Rect_Intersects(box, whole) && (box.left < whole.left - slack || box.right > whole.right + slack);
    };
    if (std::ranges::any_of(regionsAndRulings(), standsAcross)) return;
    for (const int zone : Obj_Handles(Select::Zone))
        if (zone != first && Rect_Intersects(outlineOf(zone).box, whole))
            merger.merge(first, zone, {.box = whole, .corners = cornersOf(whole)});
    Obj_At(first)->flags |= ObjectFlag::NumberedItems;
}

// A bullet or number, and where the text behind it starts
struct Mark {
    const Text* column;
    PrintLine line;
    const Text* text = nullptr;
    int start = 0;
};

Mark markOf(const Text& column, const PrintLine& line, const std::vector<Text>& texts) {
    Mark mark{.column = &column, .line = line};
    for (const Text& text : texts)
        for (const PrintLine& other : text.lines)
            if (other.left > line.right && sharedRows(other, line) > 0 && (!mark.text || other.left < mark.start))
                mark.text = &text, mark.start = other.left;
    return mark;
}

// White may part a list into a column of marks and one of texts, and these into pieces.
void joinMarks(RegionMerger& merger, const std::vector<Text>& texts) {
    std::vector<Mark> marks;
    for (const Text& column : texts)
        for (const PrintLine& line : column.lines) {
            const Mark mark = markOf(column, line, texts);
            const int height = mark.text ? mark.text->lineHeight : 0;
            if (widthOf(column.box) <= 3 * height && mark.start - column.box.right <= 4 * height &&
                isMark(line, height))
                marks.push_back(mark);
        }
    for (const Mark& mark : marks) {
        const auto areLevel = [reach = mark.text->lineHeight / 4](int edge, int other) {
            return std::abs(edge - other) <= reach;
        };
        const auto isOfList = [&](const Mark& other) {
            return areLevel(other.start, mark.start) &&
                   (areLevel(other.line.left, mark.line.left) || areLevel(other.line.right, mark.line.right));
        };
        const int text = merger.ownerOf(mark.text->zone), column = merger.ownerOf(mark.column->zone);
        if (text != column && std::ranges::count_if(marks, isOfList) >= ptrdiff_t{fewestItems})
            merger.merge(text, column);
    }
}

} // namespace

void joinItemNumbers(RegionMerger& merger, const ColumnGutters& gutters) {
    const std::vector<Text> texts = textsOf(merger);
    std::vector<Item> items;
    for (const Text& number : texts) {
        if (!mayBeNumber(number) || endsColumn(number, texts)) continue;
        const std::optional<Item> item = itemOf(number, texts);
        if (item && !gutters.haveDividerBetween(number.zone, item->text->zone)) items.push_back(*item);
    }
    std::erase_if(items, [all = items](const Item& item) { return !isOfList(item, all); });
    for (const Item& item : items) {
        const int text = merger.ownerOf(item.text->zone), number = merger.ownerOf(item.number->zone);
        if (text != number) merger.merge(text, number);
    }
    const std::vector<List> lists = listsOf(items);
    for (const List& list : lists)
        if (list.size() >= fewestItems && list.size() > lists.size()) joinItems(merger, list); // no rows of steps
    joinMarks(merger, texts);
}
