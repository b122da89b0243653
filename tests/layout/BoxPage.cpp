/*
 * Makes pages out of drawings in letters and plays the page that layout analysis reads and
 * changes. drawnPage finds the box around each letter and turns it into a block, picture or
 * ruling. The analysis asks for these through the overridden methods, and writes kinds, joins and
 * the reading order back into the same object. readingOrder runs it and spells the result in the
 * letters of the drawing, including those of blocks that were joined into others.
 */
#include "layout/BoxPage.h"

#include "imaging/rects/BoxUnion.h"
#include "layout/LayoutPasses.h"

#include <algorithm>

Box boxOf(int left, int top, int right, int bottom) {
    return {.left = left, .top = top, .right = right, .bottom = bottom};
}

namespace {

// In tenths of a millimetre. The blank is taken off the bottom of each row, so a text one row high
// has 90 units and doesn't touch the one below.
constexpr int charWidth = 40, rowHeight = 100, margin = 150, blank = 10, smallLine = 30;

// Each character widens the box of its letter, so a letter drawn in two places gets one box over
// all that lies between. "AA" at the start of the first row reaches from 150 to 229 across and
// from 150 to 239 down.
std::map<char, Box> boxesOf(const std::vector<std::string>& rows) {
    std::map<char, Box> boxes;
    for (int row = 0; row < int(rows.size()); ++row)
        for (int column = 0; column < int(rows[row].size()); ++column) {
            const char letter = rows[row][column];
            const int left = margin + column * charWidth, top = margin + row * rowHeight;
            const Box box = boxOf(left, top, left + charWidth - 1, top + rowHeight - 1 - blank);
            if (letter == ' ') continue;
            const auto [known, isNew] = boxes.try_emplace(letter, box);
            if (!isNew) Box_Union(known->second, box);
        }
    return boxes;
}

} // namespace

std::vector<PageBlock> BoxPage::Blocks() {
    std::vector<PageBlock> all;
    for (const auto& [id, block] : blocks) all.push_back({id, block.kind});
    return all;
}

// Looks among the blocks first, then the pictures. A block that was joined into another is gone
// and has no box. The check comes before blocks[id], which would add a missing block.
std::optional<Box> BoxPage::GetRegionBox(int id) {
    if (blocks.contains(id)) return blocks[id].box;
    const auto picture = std::ranges::find(pictures, id, &PagePicture::id);
    return picture == pictures.end() ? std::nullopt : std::optional(picture->box);
}

TextLook BoxPage::GetBlockFontInfo(int id) {
    const Block& block = blocks[id];
    return {.size = block.size, .isBold = block.isBold, .isSlanted = block.isSlanted};
}

// Spreads the words evenly over the box. A text of 12 characters by one row is 480 by 90 units:
// two lines of 45, each with ten words 48 apart. A block without lines has no words, and the
// maximum keeps its height from being divided by zero.
std::vector<PageWord> BoxPage::Words(int id) {
    const Block& block = blocks[id];
    const int inLine = block.kind == LayoutKind::Headline ? 1 : 10;
    const int height = (block.box.bottom - block.box.top + 1) / std::max(block.lines, 1);
    const int width = (block.box.right - block.box.left + 1) / inLine;
    std::vector<PageWord> words;
    // A block that is set in lacks the first word of its first line, and one that ends short lacks
    // the last word of its last line. Lines are counted from 1.
    for (int line = 0; line < block.lines; ++line)
        for (int word = block.isSetIn && line == 0; word < inLine - (block.endsShort && line + 1 == block.lines);
             ++word) {
            const int left = block.box.left + word * width, top = block.box.top + line * height;
            words.push_back({line + 1, boxOf(left, top, left + width * 9 / 10, top + height - 1)});
        }
    return words;
}

// Puts the second block into the first, which keeps its kind and look and gains the box and lines.
// Nothing is changed when joining is off, the ids are equal or either block is gone.
bool BoxPage::JoinBlocks(int first, int second) {
    if (!joinsBlocks || first == second || !blocks.contains(first) || !blocks.contains(second)) return false;
    Box_Union(blocks[first].box, blocks[second].box);
    blocks[first].lines += blocks[second].lines;
    joined[first].push_back(second);
    // What the second had taken in before comes along: if B took C, and A then takes B, A has B
    // and C.
    joined[first].insert(joined[first].end(), joined[second].begin(), joined[second].end());
    blocks.erase(second);
    return true;
}

// Joins all into the first id and stops at the first refusal, with the joins made until then left
// standing. The list must have at least one id.
bool BoxPage::JoinBlockList(std::span<const int> ids) {
    return joinsLists && std::ranges::all_of(ids.subspan(1), [&](int id) { return JoinBlocks(ids[0], id); });
}

Box a4Page() { return boxOf(0, 0, 2100, 2970); }

BoxPage drawnPage(const std::vector<std::string>& rows) {
    BoxPage page;
    page.page = a4Page();
    for (const auto& [letter, box] : boxesOf(rows)) {
        // The blank is added back before dividing: three rows are 290 units high, and 300 / 100
        // gives 3.
        const int drawnRows = (box.bottom - box.top + 1 + blank) / rowHeight;
        if (letter == '#')
            page.pictures.push_back({letter, box});
        else if (letter == '=')
            page.rulings.push_back({.id = letter,
                                    .isHorizontal = true,
                                    .x = (box.left + box.right) / 2,
                                    .y = (box.top + box.bottom) / 2,
                                    .length = box.right - box.left,
                                    .thickness = 1});
        else if (std::islower(letter))
            page.blocks[letter] = {.box = boxOf(box.left, box.top, box.right, box.top + smallLine - 1)};
        else if (std::isdigit(letter))
            page.blocks[letter] = {.box = box, .lines = drawnRows, .size = 30, .kind = LayoutKind::Headline};
        else
            page.blocks[letter] = {.box = box, .lines = 2 * drawnRows};
    }
    return page;
}

std::string readingOrder(BoxPage& page) {
    // Takes a copy of the blocks before the analysis, as joining erases blocks and widens boxes,
    // and the parts are to be sorted by where they were drawn.
    const auto isAbove = [drawn = page.blocks](int a, int b) { return drawn.at(a).box.top < drawn.at(b).box.top; };
    LaOptions options;
    options.joinsAcrossPictures = false;
    La_RunLayoutAnalysis(page, options);
    std::string order;
    for (const int id : page.order) {
        // The block itself is added to its parts, since it need not be the topmost: if B took in A
        // from above it, they are read as "AB".
        std::vector<int> parts = page.joined[id];
        parts.push_back(id);
        std::ranges::sort(parts, isAbove);
        order.append(parts.begin(), parts.end());
    }
    return order;
}
