// Tables are found by their print alone: words in rows, with white that runs down between them. It does not matter into
// which zones they came apart.

#include "engine/PageGeometry.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PassImages.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/rulings/ClosedFrames.h"
#include "pipeline/tables/ColumnGutters.h"
#include "pipeline/tables/RowsWithGutters.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <map>
#include <span>

// All lengths are those of the large image, unless said.
namespace {

// The zone that a word is part of; 0: none
int zoneOf(const Box& word, const RegionMerger& merger) {
    // The label map has half the scale of the large image. The centre row is read from the left,
    // and the first label with an owner decides: if that owner is no zone, the word has none, even
    // if a zone follows further right.
    const uint16_t* labels = Pg_LabelMap().plane.wordRow(centreRow(word) / 2);
    for (int x = word.left / 2; x <= word.right / 2; x++)
        if (const int owner = merger.ownerOf(labels[x])) return Obj_At(owner)->objectClass == Select::Zone ? owner : 0;
    return 0;
}

// Indexed by handle, hence one slot more than the highest. Handles that are no zones stay false.
std::vector<bool> runningTexts(RegionMerger& merger) {
    std::vector<bool> isText(highestHandle + 1);
    for (const int zone : Obj_Handles(Select::Zone)) isText[size_t(zone)] = merger.printOf(zone).isText;
    return isText;
}

// Those that may stand in tables
std::vector<Box> wordsOf(const PassImages& images, RegionMerger& merger) {
    // A twenty-fifth of an inch at level 2, but at least 2 pixels.
    const int widestLetterGap = std::max((Eng_Page().xDpi >> Pg_ScaleLevelX(2)) / 25, 2);
    Bitmap print = copyOf(images.page.large);
    // Rulings go before the letters are joined; otherwise the closing could tie words to a ruling
    // and to each other across it. The masks have half the scale, so they are doubled.
    remove(print, doubled(images.rulings.horizontal));
    remove(print, doubled(images.rulings.vertical));
    std::vector<Box> words = piecesOf(closedH(print, widestLetterGap));
    const std::vector<bool> isText = runningTexts(merger);
    std::erase_if(words, [&](const Box& word) {
        const int zone = zoneOf(word, merger);
        return !zone || isText[size_t(zone)] || heightOf(word) < 4 || widthOf(word) < 2;
    });
    // Measured only after words of running text and tiny specks are gone, so that they don't sway
    // the usual height. With a height of 20, words from 10 to 30 high stay.
    const int height = usualHeight(words);
    std::erase_if(words, [height](const Box& word) {
        return 2 * heightOf(word) < height || 2 * heightOf(word) > 3 * height; // dirt, or of two lines that touch
    });
    return words;
}

// Words come sorted by their centre, so only the last row can take the next one. With a height of
// 20, a word opens a new row when its centre lies more than 8 below the middle of that row.
std::vector<WordRow> rowsOf(std::vector<Box> words, int height) {
    std::ranges::stable_sort(words, {}, centreRow);
    std::vector<WordRow> rows;
    for (const Box& word : words) {
        const int middle = centreRow(word);
        if (rows.empty() || 5 * (middle - rows.back().middle) > 2 * height) rows.push_back({{}, middle, {}});
        WordRow& row = rows.back();
        row.words.push_back(word);
        // Keeps the mean of the centres as words arrive: a row at 100 that gets a second word at
        // 106 moves to 103. The word has to be added first, since the division counts it.
        row.middle += (middle - row.middle) / int(row.words.size());
    }
    for (WordRow& row : rows) std::ranges::stable_sort(row.words, {}, &Box::left);
    return rows;
}

// Each row gets a copy of the uprights that cross its middle. Strokes lower than a line are left
// out, as they may be parts of letters.
void noteRulings(std::vector<WordRow>& rows, int height, const PassImages& images) {
    std::vector<Box> rulings = piecesOf(doubled(images.rulings.vertical));
    std::erase_if(rulings, [height](const Box& ruling) { return heightOf(ruling) < height; });
    for (const Box& ruling : rulings)
        for (WordRow& row : rows)
            if (ruling.top <= row.middle && row.middle <= ruling.bottom) row.rulings.push_back(ruling);
}

// The first and the last one have no end.
std::vector<Span> whitesOf(const WordRow& row) {
    // Far beyond the page, yet small enough that the width from -far to far still fits an int.
    constexpr int far = INT_MAX / 4;
    std::vector<Span> whites;
    int right = -far;
    for (const Box& word : row.words) {
        if (word.left > right + 1) whites.push_back({right + 1, word.left - 1});
        // Words may overlap, so the furthest right edge so far counts; a short word within a long
        // one must not open white that isn't there.
        right = std::max(right, word.right);
    }
    whites.push_back({right + 1, far});
    return whites;
}

// White at least as wide as a line is high, or with a ruling, that runs down between the words of rows
class Gutters {
public:
    explicit Gutters(int lineHeight) : height(lineHeight) {}

    // False when none goes on through the row
    bool runThrough(const WordRow& row) {
        const std::vector<Span> whites = whitesOf(row);
        std::vector<Span> longer;
        for (const Span& gutter : gutters)
            for (const Span& white : whites) {
                // A gutter narrows to what it shares with the white of each further row: 100 to
                // 140 and white from 120 to 180 leave 120 to 140. A word in its midst may split it
                // in two. The outer whites take part here, so a short row doesn't end a gutter
                // beside it.
                const Span shared{std::max(gutter.left, white.left), std::min(gutter.right, white.right)};
                if (isGutter(shared, row)) longer.push_back(shared);
            }
        if (longer.empty() && !gutters.empty()) return false;
        // New gutters may start in later rows too, but only from white between words, since the
        // outer whites have no end. White that overlaps a surviving gutter is not added, or that
        // gutter would widen again.
        for (size_t i = 1; i + 1 < whites.size(); i++) {
            const auto isKnown = [&](const Span& gutter) { return overlap(gutter, whites[i]); };
            if (isGutter(whites[i], row) && std::ranges::none_of(longer, isKnown)) longer.push_back(whites[i]);
        }
        gutters = std::move(longer);
        return !gutters.empty();
    }

private:
    bool isGutter(const Span& white, const WordRow& row) const {
        return widthOf(white) >= height || isRuled(white, row);
    }

    int height;
    std::vector<Span> gutters;
};

// The rulings of a row cross its middle, so one that starts at or above the middle of the row
// above crosses both.
bool shareRuling(const WordRow& above, const WordRow& row) {
    return std::ranges::any_of(row.rulings, [&](const Box& ruling) { return ruling.top <= above.middle; });
}

// From the first row on: as many as gutters run through, without much more white than between the others
size_t countRowsWithGutters(std::span<const WordRow> rows, int height) {
    Gutters gutters(height);
    // No distance yet; a ninth of the largest int, so that 9 * nearest can't overflow.
    int nearest = INT_MAX / 9;
    size_t count = 0;
    for (; count < rows.size() && gutters.runThrough(rows[count]); count++) {
        if (count == 0 || shareRuling(rows[count - 1], rows[count])) continue;
        const int distance = rows[count].middle - rows[count - 1].middle;
        // With a height of 20, more than 100 ends the rows at once. If the nearest two so far are
        // 30 apart, 55 ends them as well, but 54 doesn't. Rows that share a ruling skip this test
        // and leave nearest as it is.
        if (distance > 5 * height || (5 * distance > 9 * nearest && distance > 2 * height)) break;
        nearest = std::min(nearest, distance);
    }
    return count;
}

std::vector<Box> tableAreas(std::span<const WordRow> rows, int height) {
    std::vector<Box> areas;
    while (!rows.empty()) {
        const size_t count = countRowsWithGutters(rows, height);
        if (count > 1) {
            const RowsWithGutters found(rows.first(count), height);
            if (found.areTable()) areas.push_back(found.area());
        }
        // Goes on after the rows just tried, whether they were a table or not. A first row without
        // gutters gives 0, and dropping at least one row keeps the loop from standing still.
        rows = rows.subspan(std::max<size_t>(count, 1));
    }
    return areas;
}

// So many lines on each side; the result is a box of the page.
Box grownOnPage(const Box& area, int across, int down) {
    // Left and top may be below zero after growing, where shifting left was undefined before
    // C++20; multiplying is fine.
    return {.left = (area.left - across) * (1 << Pg_ScaleLevelX(2)),
            .top = (area.top - down) * (1 << Pg_ScaleLevelY(2)),
            .right = (area.right + across) << Pg_ScaleLevelX(2),
            .bottom = (area.bottom + down) << Pg_ScaleLevelY(2)};
}

// A heading above the rows, or a note below them, may be part of a zone.
bool areMostIn(const Box& area, const std::vector<PrintLine>& lines) {
    // No line may stick out at the sides, but some may lie above or below: 3 of 5 inside are
    // enough, 2 of 4 are not. A zone without lines fails.
    const auto isBeyond = [&area](const PrintLine& line) { return line.left < area.left || line.right > area.right; };
    const auto inside =
        std::ranges::count_if(lines, [&area](const PrintLine& line) { return Box_Contains(area, line); });
    return std::ranges::none_of(lines, isBeyond) && 2 * inside > ptrdiff_t(lines.size());
}

void joinZonesIn(const Box& area, int height, RegionMerger& merger, const ColumnGutters& gutters) {
    const Box cells = grownOnPage(area, 0, 0), frame = grownOnPage(area, 3 * height, 3 * height);
    const Box around{.left = area.left - height,
                     .top = area.top - height / 2,
                     .right = area.right + height,
                     .bottom = area.bottom + height / 2};
    int table = 0;
    std::vector<PrintLine> rows;
    // The largest zone that passes becomes the table, and the others are merged into it.
    for (const int zone : largestFirst(Obj_Handles(Select::Zone))) {
        const Box& box = outlineOf(zone).box;
        if (!Rect_Intersects(box, cells)) continue;
        const std::vector<PrintLine> lines = merger.printOf(zone).lines;
        // A zone may also surround the whole area, as long as it reaches no more than three line
        // heights beyond it on any side.
        const bool isFrame = Box_Contains(box, cells) && Box_Contains(frame, box);
        if (!isFrame && !areMostIn(around, lines)) continue;
        // Lines are compared with those of all zones taken so far, not just the first. The outline
        // is looked up anew each time because merging may have changed it.
        if (!areInStep(rows, lines, height) || (table && gutters.part(outlineOf(table).box, box))) continue;
        rows.insert(rows.end(), lines.begin(), lines.end());
        if (table)
            merger.merge(table, zone);
        else
            table = zone;
    }
}

} // namespace

void Pg_JoinTableAreas(RegionMerger& merger, const PassImages& images, const ClosedFrames& frames,
                       const ColumnGutters& gutters) {
    const std::vector<Box> words = wordsOf(images, merger);
    // One height for the whole page, so that a frame with few words is not judged by its own odd
    // sizes.
    const int height = usualHeight(words);
    std::map<size_t, std::vector<Box>> wordsByFrame;
    // Rows are built for each frame by itself, so words on either side of a frame's border never
    // share a row. The zero growth only turns the word into a box of the page.
    for (const Box& word : words) wordsByFrame[frames.around(grownOnPage(word, 0, 0))].push_back(word);
    for (const auto& [frame, inFrame] : wordsByFrame) {
        std::vector<WordRow> rows = rowsOf(inFrame, height);
        noteRulings(rows, height, images);
        for (const Box& area : tableAreas(rows, height)) joinZonesIn(area, height, merger, gutters);
    }
}
