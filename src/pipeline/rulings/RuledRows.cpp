// A table may have a ruling below each row, and none between its columns. Where its cells hold texts, the white between
// these parts them as upright rulings would.

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/rulings/RulingMasks.h"
#include "pipeline/tables/TableLines.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

namespace {

// What stands between two rulings
struct Row {
    Box box;        // at the middle scale
    White white;    // of the large image: before, between and behind its cells
    int holdsTexts; // 1; -1 where its lines are rows of a group, 0 where there is one line
};

class RowSearch {
public:
    RowSearch(const RulingMasks& masks, const Bitmap& largePrint)
        : rulings(masks), large(largePrint), height(heightOfWords(large)), found(blankLike(masks.vertical)) {}

    Bitmap find() {
        std::vector<Box> level = piecesOf(rulings.horizontal);
        std::ranges::stable_sort(level, {}, &Box::top);
        while (!level.empty()) {
            const auto isOfTable = [first = level[0],
                                    slack = Eng_Page().xDpi / 25 >> Pg_ScaleLevelX(1)](const Box& box) {
                return std::abs(box.left - first.left) <= slack && std::abs(box.right - first.right) <= slack;
            };
            const auto others = std::ranges::stable_partition(level, isOfTable).begin();
            searchBetween({level.begin(), others});
            level.erase(level.begin(), others);
        }
        return std::move(found);
    }

private:
    void searchBetween(const std::vector<Box>& level) {
        std::vector<Row> rows;
        const auto finish = [&] {
            if (areOfTexts(rows)) drawColumns(rows);
            rows.clear();
        };
        for (size_t i = 1; i < level.size(); i++) {
            const Box box{.left = level[0].left,
                          .top = level[i - 1].bottom + 1,
                          .right = level[0].right,
                          .bottom = level[i].top - 1};
            const bool isOpen = box.top < box.bottom && Bm_IsEmpty(partOf(rulings.vertical, box));
            if (!isOpen) {
                finish();
                continue;
            }
            rows.push_back(rowIn(box));
            if (columnsOf(rows).size() > 2) continue;
            const Row next = std::move(rows.back());
            rows.pop_back();
            finish();
            rows.push_back(next);
        }
        finish();
    }

    Row rowIn(const Box& box) const {
        const Box place{
            .left = 2 * box.left, .top = 2 * box.top, .right = 2 * box.right + 1, .bottom = 2 * box.bottom + 1};
        const Box ink = movedBy(Bm_InkBounds(partOf(large, place)), place.left, place.top);
        White white = whiteIn(large, place, height * 9 / 20);
        white.insert(white.begin(), {-large.width, ink.left - 1});
        white.push_back({ink.right + 1, 2 * large.width});
        size_t fewest = SIZE_MAX, most = 0;
        bool hasText = false;
        for (size_t i = 1; i < white.size(); i++) {
            Box cell = place;
            cell.left = std::max(cell.left, white[i - 1].last + 1);
            cell.right = std::min(cell.right, white[i].first - 1);
            const std::vector<PrintLine> lines = linesIn(large, cell);
            if (!lines.empty()) fewest = std::min(fewest, lines.size());
            most = std::max(most, lines.size());
            hasText |= isRunningText(lines);
        }
        return {box, std::move(white), most < 2 ? 0 : hasText || 2 * fewest <= most ? 1 : -1};
    }

    // The white that runs down through all rows, with that at both sides
    White columnsOf(const std::vector<Row>& rows) const {
        White white = rows[0].white;
        for (const Row& row : rows) white = common(white, row.white, height * 9 / 20);
        return white;
    }

    bool areOfTexts(const std::vector<Row>& rows) const {
        constexpr size_t fewest = 3; // with the heads
        int texts = 0;
        // Numbers stand in many more columns than texts do.
        const size_t most = rows.empty() ? 0 : 2 * columnsOf(rows).size();
        for (const Row& row : rows) texts += row.white.size() > most ? -1 : row.holdsTexts;
        return rows.size() >= fewest && 2 * texts >= int(rows.size()) - 1;
    }

    void drawColumns(const std::vector<Row>& rows) {
        const White columns = columnsOf(rows);
        for (size_t i = 1; i + 1 < columns.size(); i++) {
            const int x = (columns[i].first + columns[i].last) / 4;
            for (int y = rows[0].box.top - 1; y <= rows.back().box.bottom + 1; y++) Bm_SetBitRange(found.row(y), x, x);
        }
    }

    const RulingMasks& rulings;
    const Bitmap& large;
    const int height; // of lines
    Bitmap found;
};

} // namespace

Bitmap whiteBetweenCells(const RulingMasks& rulings, const Bitmap& large) {
    return Bm_IsEmpty(rulings.horizontal) ? blankLike(rulings.vertical) : RowSearch(rulings, large).find();
}
