#include "layout/zones/ZoneNode.h"

#include "imaging/rects/BoxUnion.h"
#include "layout/regions/Axis.h"
#include "pagetext/FontTable.h"
#include "pagetext/PageTextModel.h"

#include <algorithm>
#include <tuple>

namespace {

constexpr int mostOverlap = 20; // tenths of a millimetre by which neighbours may reach into each other

bool isBeside(Side side) { return side == Side::Left || side == Side::Right; }

std::vector<ZoneLine> linesOf(const TextBlockRecord& block) {
    std::vector<ZoneLine> lines;
    for (const PageLine* line = block.lines.first; line; line = line->next) {
        if (line->left < block.text.left || line->baseline < block.text.top) continue;
        ZoneLine& zoneLine = lines.emplace_back(ZoneLine{
            .left = line->left,
            .right = line->right,
            .row = line->baseline,
            .topRow = line->baseline - Fa_Font(line->font).lineHeight,
        });
        int wordStart = line->left;
        for (const WhiteMarkup* gap = line->markup.first; gap; gap = gap->next) {
            if (!zoneLine.spaces.empty() || wordStart < gap->gapLeft)
                zoneLine.words.push_back({wordStart, gap->gapLeft});
            zoneLine.spaces.push_back({gap->gapLeft, gap->gapRight});
            wordStart = gap->gapRight;
        }
        if (wordStart < line->right) zoneLine.words.push_back({wordStart, line->right});
    }
    return lines;
}

bool takesPart(const TextBlockRecord& block) {
    const int kind = block.layout.kind;
    const bool isText =
        kind != LayoutKind::CaptionOrInset && (kind < LayoutKind::Header || kind > LayoutKind::LastFooter);
    return isText && !(block.layout.flags & LayoutFlag::Cell) && block.chars.size() != 1;
}

bool isNearer(Side side, const ZoneNode* a, const ZoneNode* b) {
    const auto distance = [side](const Box& box) {
        switch (side) {
        case Side::Left: return std::tuple(-box.right, box.top);
        case Side::Right: return std::tuple(box.left, box.top);
        case Side::Above: return std::tuple(-box.bottom, box.left);
        default: return std::tuple(box.top, box.left);
        }
    };
    return distance(a->box) < distance(b->box);
}

void addNeighbour(ZoneNode& node, Side side, ZoneNode& other) {
    std::vector<ZoneNode*>& list = node.at(side);
    if (std::ranges::find(list, &other) != list.end()) return;
    const auto isBefore = [side](const ZoneNode* a, const ZoneNode* b) { return isNearer(side, a, b); };
    list.insert(std::ranges::upper_bound(list, &other, isBefore), &other);
}

void relate(ZoneNode& a, ZoneNode& b) {
    for (const Side side : allSides) {
        if (!isNeighbour(side, a.box, b.box)) continue;
        addNeighbour(a, side, b);
        addNeighbour(b, opposite(side), a);
        return;
    }
}

void dropNested(ZoneNode& a, ZoneNode& b) {
    if (across.shared(a.box, b.box) <= 0 || down.shared(a.box, b.box) <= 0) return;
    const auto area = [](const Box& box) { return int64_t{across.length(box)} * down.length(box); };
    (area(a.box) < area(b.box) ? a : b).isEnabled = false;
}

ZoneLine joinedLine(const ZoneLine& a, const ZoneLine& b) {
    ZoneLine line = a;
    line.left = std::min(a.left, b.left);
    line.right = std::max(a.right, b.right);
    line.row = (a.row + b.row) >> 1;
    line.topRow = (a.topRow + b.topRow) >> 1;
    line.words.insert(line.words.end(), b.words.begin(), b.words.end());
    line.spaces.insert(line.spaces.end(), b.spaces.begin(), b.spaces.end());
    return line;
}

std::vector<ZoneLine> linesSideBySide(const std::vector<ZoneLine>& a, const std::vector<ZoneLine>& b) {
    constexpr int sameRow = 20;
    std::vector<ZoneLine> lines;
    auto first = a.begin(), second = b.begin();
    while (first != a.end() && second != b.end()) {
        const int step = first->row - second->row;
        if (std::abs(step) < sameRow)
            lines.push_back(joinedLine(*first++, *second++));
        else
            lines.push_back(step > 0 ? *second++ : *first++);
    }
    lines.insert(lines.end(), first, a.end());
    lines.insert(lines.end(), second, b.end());
    return lines;
}

std::vector<Stretch> columnsOf(const ZoneNode& node) {
    return node.columns.empty() ? std::vector<Stretch>{{node.box.left, node.box.right}} : node.columns;
}

// Single lines with little white between their words and them are one line of text.
bool keepsColumns(ZoneNode& a, ZoneNode& b) {
    if (a.lines.size() != 1 && b.lines.size() != 1) return true;
    if (a.lines.size() != b.lines.size()) return false;
    const int gap = b.box.left - a.box.right;
    return (b.stats().white + a.stats().white + gap) * 10 >= (b.stats().extent + a.stats().extent + gap) * 3;
}

// Where one list divides a column of the other, its division holds.
std::vector<Stretch> unitedColumns(const std::vector<Stretch>& a, const std::vector<Stretch>& b) {
    std::vector<Stretch> united;
    size_t i = 0, j = 0;
    while (i < a.size() && j < b.size()) {
        if (!overlap(a[i], b[j])) {
            united.push_back(a[i].start < b[j].start ? a[i++] : b[j++]);
            continue;
        }
        int start = std::min(a[i].start, b[j].start);
        for (;;) {
            if (j + 1 < b.size() && overlap(a[i], b[j + 1])) {
                united.push_back({start, b[j++].end});
                start = b[j].start;
            } else if (i + 1 < a.size() && overlap(a[i + 1], b[j])) {
                united.push_back({start, a[i++].end});
                start = a[i].start;
            } else {
                break;
            }
        }
        united.push_back({start, std::max(a[i++].end, b[j++].end)});
    }
    united.insert(united.end(), a.begin() + ptrdiff_t(i), a.end());
    united.insert(united.end(), b.begin() + ptrdiff_t(j), b.end());
    return united;
}

void joinContents(ZoneNode& joined, ZoneNode& first, ZoneNode& second, Side ofSecond) {
    const bool hasColumns = !first.columns.empty() || !second.columns.empty();
    if (ofSecond == Side::Right) {
        joined.lines = linesSideBySide(first.lines, second.lines);
        if (!hasColumns && !keepsColumns(first, second)) return;
        joined.columns = columnsOf(first);
        const std::vector<Stretch> more = columnsOf(second);
        joined.columns.insert(joined.columns.end(), more.begin(), more.end());
        return;
    }
    joined.lines = first.lines;
    joined.lines.insert(joined.lines.end(), second.lines.begin(), second.lines.end());
    joined.columns = unitedColumns(first.columns, second.columns);
}

void takeNeighbours(ZoneNode& joined, Side side, ZoneNode& first, ZoneNode& second) {
    for (ZoneNode* part : {&first, &second})
        for (ZoneNode* other : part->at(side)) {
            if (other == &first || other == &second) continue;
            if (isNeighbour(side, joined.box, other->box)) {
                addNeighbour(joined, side, *other);
                addNeighbour(*other, opposite(side), joined);
            }
        }
}

} // namespace

bool overlap(const Stretch& a, const Stretch& b) { return a.start < b.end && b.start < a.end; }

bool liesAt(Side side, const Box& a, const Box& b) {
    const bool isBefore = side == Side::Left || side == Side::Above;
    const Axis& axis = isBeside(side) ? across : down;
    const int distance = isBefore ? a.*axis.low - b.*axis.high : b.*axis.low - a.*axis.high;
    return distance >= 0 || (-distance < mostOverlap && -distance * 2 <= std::min(axis.length(a), axis.length(b)));
}

bool isNeighbour(Side side, const Box& a, const Box& b) {
    const Axis& beside = isBeside(side) ? down : across;
    return beside.shared(a, b) * 10 > std::min(beside.length(a), beside.length(b)) && liesAt(side, a, b);
}

ZoneNodes buildZoneNodes(const PageContext& page) {
    ZoneNodes nodes;
    for (const TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        ZoneNode& node = *nodes.emplace_back(std::make_unique<ZoneNode>());
        node.index = int(nodes.size()) - 1;
        node.box = block->text;
        node.isEnabled = takesPart(*block);
        if (node.isEnabled) node.lines = linesOf(*block);
    }
    for (size_t i = 0; i < nodes.size(); ++i)
        for (size_t j = i + 1; j < nodes.size(); ++j) {
            relate(*nodes[i], *nodes[j]);
            dropNested(*nodes[i], *nodes[j]);
        }
    return nodes;
}

ZoneNode& mergeZones(ZoneNodes& nodes, ZoneNode& first, ZoneNode& second, Side ofSecond) {
    auto joined = std::make_unique<ZoneNode>();
    joined->index = first.index;
    joined->isEnabled = true;
    joined->box = first.box;
    Box_Union(joined->box, second.box);
    joinContents(*joined, first, second, ofSecond);
    for (const Side side : allSides) takeNeighbours(*joined, side, first, second);
    for (const auto& node : nodes)
        for (std::vector<ZoneNode*>& list : node->neighbours)
            std::erase_if(list, [&](const ZoneNode* one) { return one == &first || one == &second; });
    std::erase_if(nodes, [&](const auto& node) { return node.get() == &first || node.get() == &second; });
    return *nodes.emplace_back(std::move(joined));
}
