#include "imaging/bitmap/Morphology.h"

#include "host/WideOperations.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/RowLines.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace {

enum Cell : uint8_t { any, ink, blank };

// A dilation looks at the neighbours that the element would reach from the other side.
Strel mirrored(const Strel& element) {
    Strel result = element;
    result.originX = element.width - 1 - element.originX;
    result.originY = element.height - 1 - element.originY;
    std::reverse(result.cells.begin(), result.cells.end());
    return result;
}

// Makes every row from the source rows under the element. Rows are written only when no later one needs them any more,
// so source and destination may be the same.
template<class Load, class Make>
void forEachRowUnder(const Strel& element, const ImageRows& source, int rowCount, Load load, Make make) {
    int rowsBelow = element.height - 1 - element.originY;
    auto loadOrClear = [&](int y) { load(y, y >= 0 && y < source.height); };
    hostara::inFastestForm([&] {
        for (int y = 1 - element.height; y < rowCount; ++y) {
            loadOrClear(y + rowsBelow);
            if (y >= 0) make(y);
        }
    });
}

// The element's rows are all alike, so each row is joined with its neighbours first, and then the rows. These go in
// blocks as high as the element: every position takes the rest of one block, joined from below beforehand, and the
// beginning of the next one, so that high elements cost no more than low ones.
void joinRectangle(const ImageRows& source, const ImageRows& destination, const Strel& element, Join how) {
    ShiftedRowWindow rows(Ip_State(), source.width, element.height, 0);
    LineRow line(Ip_State(), source.width);
    IpBuffer<uint64_t> nextBlock(Ip_State(), wordsForPixels(source.width));
    LineReach reach{element.originX, element.width - 1 - element.originX};
    auto load = [&](int y, bool exists) {
        if (!exists) return rows.clear(y);
        if (element.width == 1) return rows.load(source.first + y * source.bytesPerRow, y);
        line.load(source.first + y * source.bytesPerRow);
        line.join(reach, how);
        std::copy_n(line.words(), nextBlock.size(), rows.row(y));
    };
    const int wordCount = int(nextBlock.size());
    forEachRowUnder(element, source, destination.height, load, [&](int y) {
        int first = y - element.originY, last = first + element.height - 1, rowInBlock = y % element.height;
        if (rowInBlock == 0)
            for (int row = last - 1; row >= first; --row)
                joinShifted(rows.row(row), rows.row(row + 1), wordCount, 0, how);
        else if (rowInBlock == 1)
            std::copy_n(rows.row(last), wordCount, nextBlock.begin());
        else
            joinShifted(nextBlock.data(), rows.row(last), wordCount, 0, how);
        uint64_t* joined = rows.row(first);
        if (rowInBlock != 0) joinShifted(joined, nextBlock.data(), wordCount, 0, how);
        storeRow(joined, destination.width, destination.first + y * destination.bytesPerRow);
    });
}

// Any pattern, cell by cell: the rows under a cell join a blank row (or one full of ink) in the way of the cell's kind.
struct CellJoins {
    bool startsWithInk;
    std::optional<Join> forInk, forBlank;
};

struct PatternStep {
    int aside, below;
    Join how;
};

std::vector<PatternStep> stepsOf(const Strel& element, const CellJoins& joins) {
    std::vector<PatternStep> steps;
    for (int i = 0; i < int(element.cells.size()); ++i)
        if (const std::optional<Join> how = element.cells[i] == ink ? joins.forInk : joins.forBlank;
            how && element.cells[i] != any)
            steps.push_back({i % element.width - element.originX, i / element.width - element.originY, *how});
    return steps;
}

void joinPattern(const ImageRows& source, const ImageRows& destination, const Strel& element, const CellJoins& joins) {
    const std::vector<PatternStep> steps = stepsOf(element, joins);
    ShiftedRowWindow rows(Ip_State(), source.width, element.height, element.width);
    IpBuffer<uint64_t> result(Ip_State(), wordsForPixels(source.width));
    auto load = [&](int y, bool exists) {
        if (exists)
            rows.load(source.first + y * source.bytesPerRow, y);
        else
            rows.clear(y);
    };
    forEachRowUnder(element, source, destination.height, load, [&](int y) {
        std::fill(result.begin(), result.end(), joins.startsWithInk ? ~uint64_t(0) : 0);
        for (const auto& [aside, below, how] : steps)
            joinShifted(result.data(), rows.row(y + below), int(result.size()), aside, how);
        storeRow(result.data(), destination.width, destination.first + y * destination.bytesPerRow);
    });
}

bool isFastRectangle(const Strel& element) { return element.isRectangle && element.width <= LineRow::longestLine; }

void erode(const ImageRows& source, const ImageRows& destination, const Strel& element) {
    if (isFastRectangle(element)) return joinRectangle(source, destination, element, Join::And);
    joinPattern(source, destination, element, {true, Join::And, Join::AndNot});
}

void dilate(const ImageRows& source, const ImageRows& destination, const Strel& element) {
    Strel reached = mirrored(element);
    if (isFastRectangle(element)) return joinRectangle(source, destination, reached, Join::Or);
    joinPattern(source, destination, reached, {false, Join::Or, std::nullopt});
}

bool isUsable(const Strel& element) {
    return element.width > 0 && element.height > 0 && element.cells.size() == size_t(element.width) * element.height;
}

using RowOperation = void (*)(const ImageRows&, const ImageRows&, const Strel&);

// Where the images differ in size, the part that both have is made; the rest of the destination becomes blank.
int apply(RowOperation operation, const Bitmap& source, Bitmap& destination, const Strel& element) {
    if (!isUsable(element)) return -1;
    ImageRows from = imageRows(source), to = imageRows(destination);
    if (from.width != to.width || from.height != to.height) Bm_Clear(destination);
    to.width = std::min(from.width, to.width);
    to.height = std::min(from.height, to.height);
    operation(from, to, element);
    return 0;
}

}

int Bm_ErodeStrel(const Bitmap& source, Bitmap& destination, const Strel& element) {
    return apply(erode, source, destination, element);
}

int Bm_DilateStrel(const Bitmap& source, Bitmap& destination, const Strel& element) {
    return apply(dilate, source, destination, element);
}

int Bm_Open(const Bitmap& source, Bitmap& destination, const Strel& element) {
    Bitmap eroded = Bm_Clone(source, false);
    int result = Bm_ErodeStrel(source, eroded, element);
    return result != 0 ? result : Bm_DilateStrel(eroded, destination, element);
}

// The dilation needs room around the image, or ink that it pushes out would be missing when the erosion comes back.
int Bm_Close(const Bitmap& source, Bitmap& destination, const Strel& element) {
    if (!isUsable(element)) return -1;
    const int aside = element.width == 1 ? 0 : (element.width + 31) / 32 * 32, above = element.height;
    Bitmap roomy = Bm_Create(source.width, source.height, {above, above, aside, aside});
    Bm_CopyWords(source, roomy);
    const ImageRows withRoom{roomy.data, roomy.bytesPerRow, source.width + 2 * aside, roomy.frameRows};
    dilate(withRoom, withRoom, element);
    erode(withRoom, withRoom, element);
    Bm_CopyWords(roomy, destination);
    return 0;
}
