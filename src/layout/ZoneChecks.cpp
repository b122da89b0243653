#include "layout/ZoneChecks.h"

#include "layout/LayoutAnalysis.h"
#include "layout/page/ObjectTableAccess.h"
#include "layout/regions/RegionGeometry.h"
#include "layout/regions/Uprights.h"
#include "pipeline/regions/ObjectMerging.h"
#include "pipeline/regions/RegionSearch.h"

#include <algorithm>

namespace {

bool isSmallPage(const Box& page) {
    constexpr int width = 1017, height = 636;
    return page.right - page.left < width && page.bottom - page.top < height;
}

bool hasInnerPicture(PageAccessTable& page) {
    constexpr int margin = 25;
    const Box box = page.GetPageBox();
    return std::ranges::any_of(page.Pictures(), [&](const PagePicture& picture) {
        return picture.box.left >= margin && picture.box.top >= margin &&
               picture.box.right <= box.right - box.left - margin &&
               picture.box.bottom <= box.bottom - box.top - margin;
    });
}

// Sides of boxes, as charts have them: one text over all of them would take them for letters.
bool hasBoxes(PageAccessTable& page) {
    constexpr int fewestSides = 4;
    const int height = page.GetPageBox().bottom - page.GetPageBox().top;
    return std::ranges::count_if(page.Rulings(), [&](const PageRule& rule) {
               return !rule.isHorizontal && 4 * rule.length < height;
           }) >= fewestSides;
}

// The numbers that count the lines of a page are no column of text, and no part of the text beside them.
bool isLineNumbers(PageAccessTable& page, int block) {
    const std::optional<Box> box = page.GetBlockBox(block);
    return box && mayCountLines(*box, page.GetBlockLineCount(block));
}

std::vector<PageBlock> textBlocks(PageAccessTable& page) {
    std::vector<PageBlock> blocks = page.Blocks();
    std::erase_if(blocks, [&](const PageBlock& block) { return isLineNumbers(page, block.id); });
    return blocks;
}

class Columns {
public:
    explicit Columns(PageAccessTable& page) : page_(page), blocks_(textBlocks(page)) {}

    bool areThere() const {
        return isTextParted() || std::ranges::any_of(blocks_, [&](const PageBlock& block) {
                   return page_.IsTextBlock(block.id) ? hasZoneBeside(block) : hasColumnBeside(block);
               });
    }

private:
    std::vector<PageBlock> blocksBeside(const PageBlock& block) const {
        const Box box = page_.GetBlockBox(block.id).value_or(Box{});
        std::vector<PageBlock> beside = blocks_;
        std::erase_if(beside, [&](const PageBlock& other) {
            const Box otherBox = page_.GetBlockBox(other.id).value_or(Box{});
            return other.id == block.id || other.zone != -1 || otherBox.top > box.bottom || otherBox.bottom < box.top ||
                   (otherBox.left <= box.right && otherBox.right >= box.left);
        });
        return beside;
    }

    bool hasZoneBeside(const PageBlock& block) const { return !blocksBeside(block).empty(); }

    bool hasTextOn(TextSide side, const Box& upright) const {
        return std::ranges::any_of(blocks_, [&](const PageBlock& block) {
            return sideOf(upright, page_.GetBlockBox(block.id).value_or(Box{})) == side;
        });
    }

    // A ruling stands upright between texts, or a column of marks does, as in the caption of a court paper.
    bool isTextParted() const {
        constexpr int widestMark = 50, fewestMarks = 4;
        std::vector<Box> uprights;
        for (const PageRule& rule : page_.Rulings())
            if (!rule.isHorizontal)
                uprights.push_back({.left = rule.x,
                                    .top = rule.y - rule.length / 2,
                                    .right = rule.x,
                                    .bottom = rule.y + rule.length / 2});
        for (const PageBlock& block : page_.Blocks()) {
            const std::optional<Box> box = page_.GetBlockBox(block.id);
            if (!box || box->right - box->left >= widestMark) continue;
            // The dots of colons make no lines.
            if (page_.GetBlockLineCount(block.id) >= fewestMarks || isMarkColumn(*box)) uprights.push_back(*box);
        }
        return std::ranges::any_of(uprights, [&](const Box& upright) {
            return hasTextOn(TextSide::Left, upright) && hasTextOn(TextSide::Right, upright);
        });
    }

    // The first count sees a single line where the ground is dotted.
    int countLines(int block, const std::vector<PageWord>& words) const {
        return std::max(page_.GetBlockLineCount(block), words.empty() ? 0 : words.back().line);
    }

    // A label, or a few sums below each other: too narrow for the words of a note
    bool areEntries(int block) const {
        constexpr int fewLines = 6, widest = 5; // in distances of lines
        const std::vector<PageWord> words = page_.Words(block);
        const Box box = page_.GetBlockBox(block).value_or(Box{});
        const int lines = countLines(block, words);
        return words.size() < 2 ||
               (lines <= fewLines && (box.right - box.left) * lines < widest * (box.bottom - box.top));
    }

    // More than labels beside its lines, or the numbers of a few of them
    bool hasColumnBeside(const PageBlock& block) const {
        constexpr int fewestLines = 3;
        int lines = 0;
        for (const PageBlock& beside : blocksBeside(block))
            if (!areEntries(beside.id)) lines += countLines(beside.id, page_.Words(beside.id));
        // Finding the words of a whole column takes long.
        return lines >= fewestLines && countLines(block.id, page_.Words(block.id)) >= fewestLines &&
               !areEntries(block.id);
    }

    PageAccessTable& page_;
    std::vector<PageBlock> blocks_;
};

void mergePlainZones(PageAccessTable& page) {
    std::vector<int> zones;
    for (const PageBlock& block : textBlocks(page)) zones.push_back(block.id);
    if (zones.empty()) return;
    Pg_MergeZoneList(zones, {.takesRulings = true, .staysWhole = false});
    Pg_MergeOverlappingRegions();
    Pg_CollectRegionObjects();
}

} // namespace

ZoneAdvice adviceForZones(PageAccessTable& page) {
    if (isSmallPage(page.GetPageBox()) || hasInnerPicture(page) || hasBoxes(page) || Columns(page).areThere())
        return ZoneAdvice::None;
    const bool isMixed = std::ranges::any_of(page.Blocks(), [&](const PageBlock& block) {
        return page.IsTextBlock(block.id) || page.IsMarkedBlock(block.id);
    });
    return isMixed ? ZoneAdvice::JoinByBands : ZoneAdvice::MergeAll;
}

bool Zone_CheckPageZones() {
    const std::unique_ptr<PageAccessTable> page = objectTableAccess();
    const ZoneAdvice advice = adviceForZones(*page);
    if (advice == ZoneAdvice::MergeAll) mergePlainZones(*page);
    return advice == ZoneAdvice::JoinByBands;
}
