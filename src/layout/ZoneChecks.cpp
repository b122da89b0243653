#include "layout/ZoneChecks.h"

#include "imaging/rects/BoxSize.h"
#include "layout/LayoutAnalysis.h"
#include "layout/page/ObjectTableAccess.h"
#include "layout/regions/RegionGeometry.h"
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

// A column of many short lines, as the numbers beside a text are
bool mayCountLines(const Box& box, int lineCount) {
    constexpr int widest = 90, fewestLines = 12;
    return box.right - box.left < widest && lineCount >= fewestLines;
}

struct Text {
    int id;
    Box box;
    bool isCell;
};

// The numbers that count the lines of a page are no column of text, and no part of the text beside them.
std::vector<Text> textsOf(PageAccessTable& page) {
    std::vector<Text> texts;
    for (const PageBlock& block : page.Blocks()) {
        const Box box = page.GetBlockBox(block.id).value_or(Box{});
        if (!mayCountLines(box, page.GetBlockLineCount(block.id))) texts.push_back({block.id, box, block.zone != -1});
    }
    return texts;
}

class Columns {
public:
    explicit Columns(PageAccessTable& page) : page_(page), texts_(textsOf(page)) {}

    bool areThere() const {
        return isTextParted() || std::ranges::any_of(texts_, [&](const Text& text) {
                   return page_.IsTextBlock(text.id) ? !textsBeside(text).empty() : hasColumnBeside(text);
               });
    }

private:
    std::vector<Text> textsBeside(const Text& text) const {
        std::vector<Text> beside = texts_;
        std::erase_if(beside, [&](const Text& other) {
            return other.id == text.id || other.isCell || sharedHeight(other.box, text.box) < 1 ||
                   sharedWidth(other.box, text.box) > 0;
        });
        return beside;
    }

    bool hasTextOn(TextSide side, const Box& upright) const {
        return std::ranges::any_of(texts_, [&](const Text& text) { return sideOf(upright, text.box) == side; });
    }

    // One that reaches round a frame has words on the side where no other text stands.
    bool goesRound(const Text& text, std::vector<Box> uprights) const {
        std::erase_if(uprights, [&](const Box& upright) {
            return upright.left <= text.box.left || upright.right >= text.box.right ||
                   hasTextOn(TextSide::Left, upright) == hasTextOn(TextSide::Right, upright);
        });
        if (uprights.empty() || page_.IsTextBlock(text.id)) return false;
        const std::vector<PageWord> words = page_.Words(text.id);
        return std::ranges::any_of(uprights, [&](const Box& upright) {
            const TextSide side = hasTextOn(TextSide::Left, upright) ? TextSide::Right : TextSide::Left;
            return std::ranges::any_of(words, [&](const PageWord& word) { return sideOf(upright, word.box) == side; });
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
        return std::ranges::any_of(uprights,
                                   [&](const Box& upright) {
                                       return hasTextOn(TextSide::Left, upright) && hasTextOn(TextSide::Right, upright);
                                   }) ||
               std::ranges::any_of(texts_, [&](const Text& text) { return goesRound(text, uprights); });
    }

    // 0 for a label, or a few sums below each other: too narrow for the words of a note
    int countTextLines(const Text& text) const {
        constexpr int fewLines = 6, widest = 5; // in distances of lines
        const std::vector<PageWord> words = page_.Words(text.id);
        // The first count sees a single line where the ground is dotted.
        const int lines = std::max(page_.GetBlockLineCount(text.id), words.empty() ? 0 : words.back().line);
        const bool isNarrow =
            lines <= fewLines && (text.box.right - text.box.left) * lines < widest * (text.box.bottom - text.box.top);
        return words.size() < 2 || isNarrow ? 0 : lines;
    }

    // Labels stand level with what they are for. These stand half a line higher or lower.
    bool isOutOfStep(const Text& text, const Text& beside) const {
        const std::vector<PageWord> words = page_.Words(text.id), labels = page_.Words(beside.id);
        const auto standsBetween = [&](const PageWord& label) {
            return std::ranges::none_of(words, [&](const PageWord& word) {
                return 4 * sharedHeight(word.box, label.box) >=
                       3 * std::min(Box_Height(word.box), Box_Height(label.box));
            });
        };
        return 2 * std::ranges::count_if(labels, standsBetween) > std::ssize(labels);
    }

    // More than labels beside its lines, or the numbers of a few of them
    bool hasColumnBeside(const Text& text) const {
        constexpr int fewestLines = 3;
        int lines = 0;
        for (const Text& beside : textsBeside(text)) {
            const int ofText = countTextLines(beside), all = page_.GetBlockLineCount(beside.id);
            lines += ofText == 0 && all >= fewestLines && isOutOfStep(text, beside) ? all : ofText;
        }
        return lines >= fewestLines && countTextLines(text) >= fewestLines; // finding the words of a column takes long
    }

    PageAccessTable& page_;
    std::vector<Text> texts_;
};

void mergePlainZones(PageAccessTable& page) {
    std::vector<int> zones;
    for (const Text& text : textsOf(page)) zones.push_back(text.id);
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
