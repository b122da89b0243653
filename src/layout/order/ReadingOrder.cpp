#include "layout/order/ReadingOrder.h"

#include "imaging/rects/BoxSize.h"
#include "layout/order/BlockedColumns.h"
#include "layout/order/FreeSpace.h"
#include "layout/order/Quotations.h"
#include "layout/order/TextRows.h"
#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/RegionGeometry.h"
#include "layout/regions/RegionJoining.h"
#include "layout/roles/RegionRoles.h"

#include <algorithm>
#include <optional>

namespace {

// Both ways out of a text go on into the lower text, which the upper one leads to as well: the upper one is just a
// piece.
bool isUpperOfFork(const LATextRgn& b, const TextList& below) {
    if (below.size() != 2) return false;
    const LATextRgn& other = *below[below.front() == &b];
    return other.verticalSum() > b.verticalSum() && other.links.above.size() == 2 &&
           std::ranges::find(other.links.above, &b) != other.links.above.end();
}

bool leadsTo(const LATextRgn& region, const LATextRgn& target) {
    for (const LATextRgn* next = region.links.next; next && next != &region; next = next->links.next)
        if (next == &target) return true;
    return false;
}

// The two stand side by side, or another text that doesn't lead on to a stands between them.
bool isSeparatedFrom(LA& la, LATextRgn& a, LATextRgn& b) {
    constexpr int columnsApart = 107;
    if (a.left < b.left && a.top + clearlyApart <= b.bottom && a.bottom >= b.top + clearlyApart) return true;
    if (a.left - b.left < columnsApart) return false;
    return std::ranges::any_of(la.regions.text, [&](const LATextRgn* between) {
        return between != &a && between != &b && between->isTextLike() && sharedHeight(*between, a) >= 1 &&
               between->left < a.left && between->right >= b.left && !leadsTo(*between, a);
    });
}

// A line between them, maybe in pieces, as wide as they are
bool isRuledOff(const LA& la, const LATextRgn& a, const LATextRgn& b) {
    BlockedColumns line;
    for (const LARulingRgn& ruling : la.regions.horizontalRulings)
        if (ruling.top >= a.bottom && ruling.bottom <= b.top) line.add(ruling.left, ruling.right);
    const int first = std::max(a.left, b.left), last = std::min(a.right, b.right);
    return first <= last && 10 * line.count(first, last) >= 8 * (last - first + 1);
}

// A headline that reaches over the next column stands over both.
bool isHeadOfMore(const LATextRgn& a, const LATextRgn& b) {
    constexpr int slack = 25;
    return a.type == TextType::Headline && b.type != TextType::Headline &&
           (a.right > b.right + slack || a.left < b.left - slack);
}

// What is read at another time would lie in the midst of the joined text.
bool hasTextBetween(const LA& la, const LATextRgn& a, const LATextRgn& b) {
    const Box between{
        .left = std::min(a.left, b.left), .top = a.bottom, .right = std::max(a.right, b.right), .bottom = b.top};
    return std::ranges::any_of(la.regions.text, [&](const LATextRgn* text) {
        return 2 * sharedHeight(*text, between) > text->height() && 2 * sharedWidth(*text, between) > text->width();
    });
}

// The lines of b are numbered anew.
bool beginsNumbers(const LA& la, LATextRgn& a, LATextRgn& b) {
    return std::ranges::any_of(la.regions.text, [&](const LATextRgn* numbers) {
        const TextList lines = numberedBy({&a, &b}, *numbers);
        return lines.size() == 1 && lines.front() == &b;
    });
}

bool isOneText(LA& la, LATextRgn& a, LATextRgn& b, TextList below) {
    if (!la.options.joinsTexts || (a.type != b.type && (la.options.headlinesStay || !b.isPlainType()))) return false;
    if (a.areLineNumbers() || b.areLineNumbers() || beginsNumbers(la, a, b)) return false;
    if (!(a.isPlainType() || a.type == TextType::Undefined) || b.links.above.size() != 1 || a.links.next) return false;
    std::erase_if(below, [](const LATextRgn* text) { return text->isRemoved; });
    return !isSeparatedFrom(la, a, b) && !isRuledOff(la, a, b) && !isHeadOfMore(a, b) && !hasTextBetween(la, a, b) &&
           (below.size() == 1 || isUpperOfFork(b, below));
}

// What comes next on the way to a text: the first above it that is not read yet, if none of these has another above it,
// as a heading beside the end of a table, and at last the text itself
LATextRgn* firstOnTheWayTo(LA& la, LATextRgn& text) {
    const auto isUnread = [&](const LATextRgn* one) { return !la.regions.isInOrder(*one); };
    TextList above = textsThat(text.links.above, isUnread);
    if (above.empty()) return isUnread(&text) ? &text : nullptr;
    if (std::ranges::any_of(above, [](const LATextRgn* one) { return !one->links.above.empty(); })) return nullptr;
    sortByReadingPosition(la, above);
    return above.front();
}

enum class Walk { JoinOnly, Order };

// The text, then what hangs below it. A text with several above it waits for the last of them, unless the next column
// would come before it.
void follow(LA& la, LATextRgn& text, Walk walk) {
    if (walk == Walk::Order) la.regions.appendToOrder(text);
    TextList below = text.links.below;
    sortByReadingPosition(la, below);
    const auto isDue = [](const LATextRgn* next) { return next->links.visited.size() + 1 == next->links.above.size(); };
    for (auto next = below.begin(); next != below.end(); ++next) {
        const bool isLastAbove = isDue(*next);
        (*next)->links.visited.push_back(&text);
        if (isLastAbove) {
            if (!la.regions.isInOrder(**next)) follow(la, **next, walk);
            if (isOneText(la, text, **next, below)) joinRegions(la, text, **next);
        } else if (walk == Walk::Order && std::any_of(next + 1, below.end(), isDue)) {
            while (LATextRgn* first = firstOnTheWayTo(la, **next)) follow(la, *first, walk);
        }
    }
}

TextList bodyOfBand(LA& la, int band) {
    return textsThat(la.regions.text, [&](const LATextRgn* text) { return text->isBodyText() && text->band == band; });
}

// Down the columns of each band. Where nothing stands beside another, all is one column, even if two texts share none
// of their width.
void walkBody(LA& la, Walk walk) {
    buildNeighbourLists(la);
    for (int band = 0; band < la.bandCount; ++band) {
        const TextList texts = bodyOfBand(la, band);
        const bool isColumn = walk == Walk::Order && isStack(texts);
        TextList starts = textsThat(texts, [](const LATextRgn* text) { return text->links.above.empty(); });
        sortByReadingPosition(la, starts);
        if (isColumn) starts = fromTop(starts);
        if (walk == Walk::Order && !starts.empty()) starts.front()->orderStart = true;
        for (LATextRgn* start : starts)
            if (!la.regions.isInOrder(*start)) follow(la, *start, isColumn ? Walk::JoinOnly : walk);
        if (isColumn)
            for (LATextRgn* text : fromTop(bodyOfBand(la, band))) la.regions.appendToOrder(*text);
    }
    computeTextStats(la);
}

void appendType(LA& la, TextType type) {
    for (LATextRgn* text : collectRegionsOfType(la, type))
        if (!text->links.isContinuation) la.regions.appendToOrder(*text);
}

// Behind the band that it stands in, and the headers, which stand in none
TextList::iterator placeAtBand(TextList& order, const LATextRgn& inset) {
    const auto isInBand = [&](const LATextRgn* text) {
        const bool isCaptionAbove = text->type == TextType::Caption && text->top < inset.bottom;
        return text->band < 0 ||
               ((text->isBodyText() || text->type == inset.type || isCaptionAbove) && text->band <= inset.band);
    };
    return std::find_if(order.rbegin(), order.rend(), isInBand).base();
}

bool isFramed(LA& la, const LATextRgn& text) {
    return std::ranges::any_of(la.regions.frames,
                               [&](const LAFrameRgn& frame) { return frame.isClosed && frame.containsRegion(text); });
}

// Its first line is set in.
bool beginsParagraph(LA& la, const LATextRgn& text) {
    int first = text.right, others = text.right;
    for (const PageWord& word : la.page.Words(text.id)) {
        int& start = word.line == 1 ? first : others;
        start = std::min(start, word.box.left);
    }
    return 2 * (first - others) > text.textSize;
}

// A sentence goes on behind the text: its last line fills the column, or the room that the inset leaves of it, and the
// next text begins no paragraph.
bool endsAmidSentence(LA& la, const LATextRgn& text, const LATextRgn& inset) {
    const TextList& order = la.regions.order;
    const auto next = std::ranges::find(order, &text) + 1;
    if (next != order.end() && (*next)->isBodyText() && beginsParagraph(la, **next)) return false;
    const LAColumn* band = la.bandColumn(text.band);
    if (!band || text.column >= int(band->columns.size())) return true;
    Box room{.left = band->columns[text.column].left, .right = band->columns[text.column].right};
    if (inset.left > room.left && sharedHeight(inset, text) > 0) room.right = std::min(room.right, inset.left);
    return fillsLastLine(la, text, room);
}

// Behind the last text of its band above it, as a footnote is read; where that reaches over several columns, those
// further left come first. Without any above it, before the text right below or further right. A box that cuts a
// sentence in two finds no place, but the rows of a table follow each other.
std::optional<TextList::iterator> placeInColumn(LA& la, const LATextRgn& inset) {
    TextList& order = la.regions.order;
    const auto isInBand = [&](const LATextRgn* text) { return text->band == inset.band; };
    const LATextRgn* above = nullptr;
    for (const LATextRgn* text : order)
        if (isInBand(text) && text->top < inset.top && isBelowNeighbour(*text, inset)) above = text;
    if (!above) {
        const auto next = std::ranges::find_if(order, [&](const LATextRgn* text) {
            const bool isBelow = text->top >= inset.top && sharedWidth(*text, inset) > 0;
            return isInBand(text) && (isBelow || text->left > inset.right);
        });
        return next == order.end() ? std::nullopt : std::optional(next);
    }
    constexpr int longestHeading = 2; // in lines
    if (inset.lineCount > longestHeading && above->isBodyText() && isFramed(la, inset) &&
        endsAmidSentence(la, *above, inset))
        return std::nullopt;
    return std::find_if_not(std::ranges::find(order, above) + 1, order.end(),
                            [&](const LATextRgn* text) { return isInBand(text) && text->right < inset.left; });
}

// From the text above it on, behind the first that ends with a paragraph: no sentence is cut in two.
TextList::iterator placeBehindParagraph(LA& la, const LATextRgn& inset) {
    TextList& order = la.regions.order;
    const auto ends = [&](const LATextRgn* text) {
        return text->band == inset.band && !endsAmidSentence(la, *text, inset);
    };
    const auto above = std::ranges::find_if(
        order, [&](const LATextRgn* text) { return text->band == inset.band && isBelowNeighbour(*text, inset); });
    const auto last = std::find_if(above, order.end(), ends);
    return std::find_if_not(last == order.end() ? placeAtBand(order, inset) : last + 1, order.end(),
                            [](const LATextRgn* text) { return text->inset.isStrong; }); // its upper lines
}

// Captions or insets
void placeBesideBody(LA& la, TextType type) {
    TextList& order = la.regions.order;
    for (LATextRgn* text : collectRegionsOfType(la, type)) {
        if (text->links.isContinuation) continue;
        const auto place = text->inset.isStrong ? std::nullopt : placeInColumn(la, *text);
        order.insert(place ? *place : placeBehindParagraph(la, *text), text);
    }
}

void placeLineNumbers(TextList& order) {
    for (LATextRgn* numbers : TextList(order)) {
        const TextList beside = numberedBy(order, *numbers);
        if (beside.empty()) continue;
        std::erase(order, numbers);
        order.insert(std::ranges::find_first_of(order, beside), numbers);
    }
}

// What lies in a ruled table is read row by row.
void orderCells(LA& la, const LATextRgn& table) {
    constexpr size_t fewestCells = 4;
    TextList& order = la.regions.order;
    const auto isInTable = [&](const LATextRgn* text) { return text != &table && Box_Contains(table, *text); };
    const TextList cells = textsThat(order, isInTable);
    if (cells.size() < fewestCells) return;
    const auto firstCell = std::ranges::find_if(order, isInTable), frame = std::find(order.begin(), firstCell, &table);
    const auto first = (frame == firstCell ? firstCell : frame + 1) - order.begin();
    std::erase_if(order, isInTable);
    TextList byRows;
    for (TextList& row : rowsOf(la, cells)) {
        sortByReadingPosition(la, row);
        byRows = byRows + row;
    }
    order.insert(order.begin() + first, byRows.begin(), byRows.end());
}

} // namespace

void buildReadingOrder(LA& la) {
    if (la.options.joinsTexts)
        for (int walk = 0; walk < 2; ++walk) walkBody(la, Walk::JoinOnly); // joined texts may lead on to others
    computeFreeExtents(la);
    appendType(la, TextType::TimeStamp);
    appendType(la, TextType::Header);
    walkBody(la, Walk::Order);
}

void orderBodyAgain(LA& la) {
    la.regions.truncateOrder();
    walkBody(la, Walk::JoinOnly);
    computeFreeExtents(la);
    walkBody(la, Walk::Order);
}

void finishReadingOrder(LA& la) {
    for (const LATextRgn* text : la.regions.text)
        if (la.page.IsTextBlock(text->id)) orderCells(la, *text);
    placeBesideBody(la, TextType::Caption);
    placeBesideBody(la, TextType::Inset);
    placeLineNumbers(la.regions.order);
    appendType(la, TextType::Footer);
    for (LATextRgn* text : la.regions.text)
        if (!text->links.isContinuation && !la.regions.isInOrder(*text)) la.regions.appendToOrder(*text);
}
