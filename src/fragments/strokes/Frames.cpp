#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "fragments/FragmentMeasures.h"
#include "fragments/ZoneDecomposition.h"
#include "fragments/strokes/StrokeGraph.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunListOperations.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace {

bool isWithin(const Box& inner, const Box& outer) {
    return outer.left < inner.left && inner.right < outer.right && outer.top < inner.top && inner.bottom < outer.bottom;
}

// Of a frame whose long top went as a ruling. Those of brackets on an underline are bent.
bool hasStraightSides(const FragmentRecord& fragment) {
    const Box& box = fragment.box;
    const auto top = runsOfRow(fragment.runs, box.top + Box_Height(box) / 32),
               middle = runsOfRow(fragment.runs, (box.top + box.bottom) / 2);
    return top.size() == 2 && middle.size() == 2 && top[0].last - middle[0].last < Box_Height(box) / 16;
}

// The points of an i lie between the first and the last letter of an underlined heading, but so do other letters.
bool hasTopOrOnlySides(const FragmentRecord& fragment) {
    const Box& box = fragment.box;
    if (hasStraightSides(fragment)) return true;
    const auto isLong = [&](const ColumnSpan& run) { return 2 * (run.last - run.first) > Box_Width(box); };
    for (int row = box.top; row <= box.top + Box_Height(box) / 4; ++row)
        if (std::ranges::any_of(runsOfRow(fragment.runs, row), isLong)) return true;
    return false;
}

// Ink on both sides in nearly every row, and white in between. An L, too, has letters within its box.
bool hasTwoSides(const FragmentRecord& fragment) {
    const Box& box = fragment.box;
    const int reach = Box_Width(box) / 10;
    int rows = 0;
    for (int row = box.top; row <= box.bottom; ++row) {
        const auto runs = runsOfRow(fragment.runs, row);
        rows += !runs.empty() && runs.front().first <= box.left + reach && runs.back().last >= box.right - reach;
    }
    return 10 * rows >= 9 * Box_Height(box) && 2 * int64_t(fragment.ink) < int64_t(Box_Width(box)) * Box_Height(box) &&
           hasTopOrOnlySides(fragment);
}

// Of a frame whose thin sides went as rulings: a bar at the right, and a long one below. The g that ends an underlined
// heading is bent.
bool isShadow(const FragmentRecord& fragment) {
    const Box& box = fragment.box;
    const auto top = runsOfRow(fragment.runs, box.top + Box_Height(box) / 32),
               side = runsOfRow(fragment.runs, (box.top + box.bottom) / 2),
               foot = runsOfRow(fragment.runs, box.bottom - Box_Height(box) / 16);
    return top.size() == 1 && side.size() == 1 && std::abs(top[0].first - side[0].first) < Box_Height(box) / 16 &&
           4 * (box.right - side[0].first) < Box_Width(box) && foot.size() == 1 &&
           4 * (foot[0].last - foot[0].first) > 3 * Box_Width(box);
}

// The bars and grid lines of a chart hang together.
bool isLargerThanLetters(const Box& box) { return std::min(Box_Width(box), Box_Height(box)) > Eng_Page().xDpi; }

// They would be lost with it.
bool hasLettersOnStrokes(const FragmentRecord& fragment) {
    const int rowsPerMm = std::max(Eng_Page().yDpi / 25, 1);
    const auto graph = Dk_BuildStrokeGraph(fragment, rowsPerMm);
    return graph && carriesLetters(*graph, rowsPerMm);
}

// Else proofreading would read a side between two letters as one of them: "A|B".
void eraseFromPage(const FragmentRecord& frame) {
    Bitmap& page = Eng_PageImage();
    for (int row = std::max(frame.box.top, 0); row <= std::min(frame.box.bottom, page.height - 1); ++row)
        for (const ColumnSpan& run : runsOfRow(frame.runs, row))
            Bm_ClearBitRange(page.row(row), std::max(int(run.first), 0), std::min(int(run.last), page.width - 1));
}

}

void dropFrames(OCR::FragmentVector& fragments) {
    constexpr int fewestLetters = 2; // a check box holds one mark
    if (fragments.empty()) return;
    const int letter = medianOf(fragments, [](const auto& fragment) { return Box_Height(fragment->box); });
    const auto isFrame = [&](const auto& fragment) {
        const auto isLetterWithin = [&](const auto& other) {
            return 2 * Box_Height(other->box) > letter && isWithin(other->box, fragment->box);
        };
        return Box_Height(fragment->box) > 2 * letter &&
               (isLargerThanLetters(fragment->box) || hasTwoSides(*fragment) || isShadow(*fragment)) &&
               std::ranges::count_if(fragments, isLetterWithin) >= fewestLetters && !hasLettersOnStrokes(*fragment);
    };
    std::vector<bool> areFrames;
    for (const auto& fragment : fragments) areFrames.push_back(isFrame(fragment));
    auto frame = areFrames.begin();
    std::erase_if(fragments, [&](const auto& fragment) {
        if (*frame) eraseFromPage(*fragment);
        return *frame++;
    });
}
