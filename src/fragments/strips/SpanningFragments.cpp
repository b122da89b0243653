/*
 * Gives loose letters of line height to the text lines they stand in, and cuts those that reach
 * over several. ShareSpanningFragments collects the lines that a letter meets at its centre
 * column, from top to bottom, and PieceDistribution tries them in that order. A cut gives the
 * upper parts to the current line and puts the rest on a stack, from which it starts again at the
 * first line. The last line takes whatever gets that far.
 */
#include "fragments/ComponentExtraction.h"
#include "fragments/FragmentMarks.h"
#include "fragments/bands/DeskewedRows.h"
#include "fragments/strips/StripSteps.h"
#include "imaging/Median.h"

#include <algorithm>
#include <optional>

namespace {

// A line where a letter stands
struct Place {
    WorkingGroupRecord* line;
    RowRange band;
};

// Pixels for each run of ink, in the middle of those letters.
int MedianInkPerRun(const OCR::FragmentVector& letters, int left, int right) {
    // Ink divided by runs is the mean length of a run, so the median tells the usual stroke width.
    // 0 means that no letter overlaps these columns.
    std::vector<int> measures;
    for (const auto& letter : letters)
        if (letter->box.left < right && letter->box.right > left)
            measures.push_back(letter->ink / std::max(letter->runCount, 1));
    if (measures.empty()) return 0;
    return medianOf(measures);
}

// An initial of heavy strokes before several lines. `thinnest`: its least ink between two of them.
bool IsTallInitial(const StripZone& zone, const FragmentRecord& letter, const Place& upper, const Place& lower,
                   int thinnest) {
    const int height = Box_Height(letter.box), width = Box_Width(letter.box);
    const RowRange rows = deskewedRows(letter);
    const int64_t tallness = int64_t(zone.xDpi) * height, wideness = int64_t(zone.yDpi) * width;
    // Two separate bands of 30 rows give 58 here, so the test below asks for a letter of at least
    // 48 rows.
    const int bothBands = heightOf(upper.band) + heightOf(lower.band) - 2 - Seg_Overlap(upper.band, lower.band);
    if (zone.right - letter.box.right < zone.xDpi || 8 * height < zone.yDpi || 3 * tallness < 2 * wideness ||
        3 * Seg_Overlap(rows, upper.band) < 2 * Seg_Overlap(rows, lower.band) || 5 * height < 4 * bothBands + 8 ||
        letter.runCount > 5 * height)
        return false;
    const int64_t usual = MedianInkPerRun(upper.line->fragments, letter.box.right, letter.box.right + zone.xDpi);
    // The ink between the two lines must amount to at least one usual stroke. Without neighbours
    // in the upper line there is nothing to compare with.
    if (usual == 0 || thinnest < usual) return false;
    if (2 * usual * letter.runCount < letter.ink) return true;
    if (letter.runCount > 4 * height) return false;
    const double slimness = std::min(double(tallness) / double(wideness), 1.0);
    // The mean run must exceed the usual one times 3/4 of the runs per row, and by more if the
    // letter is wider than high. Two runs per row in a slim letter need 1.5 times the usual
    // stroke.
    return 4 * slimness * height * letter.ink > 3.0 * double(usual) * letter.runCount * letter.runCount;
}

class PieceDistribution {
public:
    PieceDistribution(const StripZone& all, OCR::SmartFragmentPointer letter, const std::vector<Place>& lines)
        : zone(all), places(lines) {
        pieces.push_back(std::move(letter));
    }

    // Returns what no line takes.
    OCR::FragmentVector DistributePieces() {
        OCR::FragmentVector rest;
        while (!pieces.empty()) {
            // Taken off the stack first, because a cut in place() adds to pieces.
            const OCR::SmartFragmentPointer piece = std::move(pieces.back());
            pieces.pop_back();
            if (!place(piece)) rest.push_back(piece);
        }
        return rest;
    }

private:
    bool place(const OCR::SmartFragmentPointer& piece) {
        const RowRange rows = deskewedRows(*piece);
        for (size_t i = 0; i < places.size(); ++i) {
            const Place& own = places[i];
            if (i + 1 == places.size() || isHeldBy(own, places[i + 1], rows)) return give(piece, own);
            const Place& next = places[i + 1];
            const int common = Seg_Overlap(rows, own.band);
            if (heightOf(own.band) > 3 * common || own.band.top > next.band.top) continue;

            // No cut happens before this line, so the first piece to get here is the uncut letter.
            // Its parts are later measured by the same profile and median.
            if (!ink) ink.emplace(OCR::FragmentVector{piece});
            // With bands 100 to 139 and 150 to 189 the search covers rows 129 to 160.
            const auto least =
                ink->minimumBetween(own.band.bottom - heightOf(own.band) / 4, next.band.top + heightOf(next.band) / 4);
            if (3 * least.value >= ink->median()) {
                if (IsTallInitial(zone, *piece, own, next, least.value)) {
                    piece->sizeClass = SizeClass::TallInitial;
                    return give(piece, own);
                }
                // What is lower than a letter is the tail of one, or a stroke that reaches up to another line.
                const int smallLetter = 2 * zone.medianHeight / 3;
                if (rows.bottom - least.row < smallLetter) return give(piece, own);
                if (least.row - rows.top + 1 < smallLetter) continue;
            }
            // A thinnest row outside the piece means that all of it lies on one side, so these two
            // tests also keep the cut row within the piece.
            if (least.row >= rows.bottom) return give(piece, own);
            if (least.row < rows.top) continue;
            OCR::FragmentVector upper;
            Frag_SplitAtRow(*piece, upper, pieces, least.row - piece->rowOffset);
            for (const auto& part : upper) give(part, own);
            return true;
        }
        return false;
    }

    static bool isHeldBy(const Place& own, const Place& next, RowRange rows) {
        // With bands 100 to 139 and 150 to 189, a piece from 105 to 160 reaches 10 rows down from
        // 150 and shares 35 with its own band, so it is held. One that ends at 164 is not, as 3 *
        // 14 exceeds 40.
        const int below = std::max(rows.bottom - next.band.top, 0);
        return below < Seg_Overlap(rows, own.band) && (3 * below < heightOf(next.band) || next.band.top < own.band.top);
    }

    static bool give(const OCR::SmartFragmentPointer& piece, const Place& place) {
        place.line->fragments.push_back(piece);
        return true;
    }

    const StripZone& zone;
    const std::vector<Place>& places; // from top to bottom
    OCR::FragmentVector pieces;
    std::optional<RowInk> ink; // of the whole letter
};

}

void ShareSpanningFragments(StripZone& zone) {
    OCR::FragmentVector rest;
    for (auto place = zone.fragments.begin(); place != zone.fragments.end();) {
        const Box& box = (*place)->box;
        const int column = centreColumn(box), height = Box_Height(box);
        std::vector<Place> lines;
        if (height >= zone.minLineHeight && height <= zone.maxLineHeight)
            for (WorkingGroupRecord* line : zone.strips[size_t(zone.StripOf(column))].groups)
                if (Seg_Overlap(deskewedRows(**place), line->PointNear(column)) > 0)
                    lines.push_back({line, line->RowRangeBetween(box.left, box.right)});
        // Letters that meet no line, or whose height is out of range, stay in the zone.
        if (lines.empty()) {
            ++place;
            continue;
        }
        const OCR::FragmentVector left = PieceDistribution(zone, *place, lines).DistributePieces();
        rest.insert(rest.end(), left.begin(), left.end());
        place = zone.fragments.erase(place);
    }
    zone.fragments.insert(zone.fragments.end(), rest.begin(), rest.end());
}
