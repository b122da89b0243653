// Underlines, strike lines and rules that touch letters join them into one wide fragment. Here they part.

#include "engine/Memory.h"
#include "engine/RuleLists.h"
#include "fragments/BitmapFragments.h"
#include "fragments/DKDecomposer.h"
#include "fragments/RegionGroups.h"
#include "fragments/strokes/LetterRepair.h"
#include "fragments/strokes/StrokeGraph.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <unordered_set>

namespace {

constexpr int lowestPiece = 3;

unsigned Dk_KeepTallPiece(const FragmentRecord& piece) {
    return Box_Height(piece.box) < lowestPiece ? 0 : Extract::Keep;
}

struct SeparatedInk {
    OCR::FragmentVector strokes, letters;
};

// Paints the letters into one bitmap over the fragment's box and has the list filled anew from
// there, so painting must come before the clear. The height of the thickest stroke, with three
// added, goes along to the repair.
void repairLetters(const FragmentRecord& fragment, SeparatedInk& ink) {
    int thickest = 0;
    for (const auto& stroke : ink.strokes) thickest = std::max(thickest, Box_Height(stroke->box));
    Bitmap letters = Bm_CreateForBox(fragment.box);
    for (const auto& letter : ink.letters) Bm_PaintFragment(*letter, letters, {fragment.box.left, fragment.box.top});
    ink.letters.clear();
    Dk_RepairCharacterInk(fragment, letters, thickest + 3, lowestPiece, ink.letters);
}

// A dash stands half-way up beside letters of its size; underlines and lines to write on lie at their feet. Nothing
// stands close above or below it, as with the bar of a fraction.
bool isDash(const Box& stroke, const OCR::FragmentVector& ink) {
    const int width = Box_Width(stroke);
    if (width < 2 * Box_Height(stroke)) return false;
    int letters = 0, aboveFeet = 0;
    for (const auto& piece : ink) {
        const Box& box = piece->box;
        const int height = Box_Height(box), distance = -sharedColumns(box, stroke);
        // Ink that shares columns with the stroke and is less than a quarter of its width away
        // vertically rules a dash out: for a width of 20, four rows do, five don't. The stroke is
        // told from its neighbours by address, so the caller must pass the box of a fragment in
        // this list; a copy would meet itself and never be a dash.
        if (distance < 0 && &box != &stroke && -4 * sharedRows(box, stroke) < width) return false;
        // For a width of 20, heights from 7 to 39.
        const bool isOfItsSize = 3 * height > width && height < 2 * width;
        if (!isOfItsSize || box.top >= stroke.top || distance < 0 || distance > 2 * width || box.bottom < stroke.top)
            continue;
        ++letters;
        // More than a fifth of the letter must hang below the stroke: at a height of 30, seven
        // rows or more.
        aboveFeet += 5 * (box.bottom - stroke.bottom) > height;
    }
    return letters && 4 * aboveFeet >= 3 * letters; // the tail of a y hangs below a line to write on
}

// The serifs of some letters that touch are as long as a stroke, but lie where the letters beside them end. Underlines
// lie below.
bool areSerifs(const Box& stroke, const OCR::FragmentVector& ink) {
    constexpr int mostLetters = 6;
    const int width = Box_Width(stroke), height = Box_Height(stroke);
    int level = 0, others = 0;
    for (const auto& piece : ink) {
        const int letter = Box_Height(piece->box);
        const int distance = -sharedColumns(piece->box, stroke), below = piece->box.bottom - stroke.bottom;
        if (letter <= 3 * height || distance < 0 || distance > width || 2 * std::abs(below) > letter) continue;
        // For a stroke 4 high, letters may end from one row above its bottom to four below. Those
        // that end higher, as above an underline, count against serifs.
        const bool isLevel = -height < 2 * below && below <= height;
        ++(isLevel && width < mostLetters * letter ? level : others);
    }
    // A tie, or no neighbours at all, leaves it a stroke.
    return level > others;
}

// Only left and right of the extent grow. The pieces leave out the tails, which stay letters.
struct Underline {
    Box extent;
    std::vector<const FragmentRecord*> pieces;
    int letters = 0; // above them
};

// Finds underlines of short words, and those that browsers leave out around the tails of letters.
class ShortUnderlines {
public:
    // Keeps bare pointers, so the fragments must outlive the search. The order by bottom is what
    // the binary searches of inkNear need.
    ShortUnderlines(const OCR::FragmentList& ink, int rowsPerMm) : reach(2 * rowsPerMm) {
        for (const auto& piece : ink) byBottom.push_back(piece.get());
        std::ranges::sort(byBottom, {}, bottomOf);
    }

    // Counts ink over four times as high as the stroke, centred over it and ending above it, with
    // a gap below a third of its own height: at 30 high, up to nine rows.
    int lettersOver(const Box& stroke) const {
        return int(std::ranges::count_if(inkNear(stroke.top), [&](const FragmentRecord* piece) {
            const int height = Box_Height(piece->box), middle = centreColumn(piece->box);
            return height > 4 * Box_Height(stroke) && 3 * (stroke.top - piece->box.bottom) < height &&
                   piece->box.bottom < stroke.top && stroke.left <= middle && middle <= stroke.right;
        }));
    }

    // From the stroke on, over the tails that cross its row.
    Underline follow(const FragmentRecord& stroke) const {
        // A stroke 2 high bridges gaps of up to 5 columns.
        const int height = Box_Height(stroke.box), widestGap = 2 * height + 1;
        Underline underline{stroke.box, {&stroke}, lettersOver(stroke.box)};
        std::unordered_set<const FragmentRecord*> seen{&stroke};
        struct Place {
            Box box;
            int row;
        };
        std::vector<Place> places{{stroke.box, centreRow(stroke.box)}};
        while (!places.empty()) {
            const Place place = places.back();
            places.pop_back();
            for (const FragmentRecord* next : inkNear(place.row)) {
                const Box& box = next->box;
                const int row = centreRow(box);
                const bool isPiece = std::abs(row - place.row) <= 1 && std::abs(Box_Height(box) - height) <= 1;
                const bool isTail = box.top < place.row - height && place.row < box.bottom;
                // The insert stands last, so that a fragment too far from one place can still be
                // reached from another, and each is queued just once.
                if ((!isPiece && !isTail) || -sharedColumns(box, place.box) > widestGap || !seen.insert(next).second)
                    continue;
                // A piece hands on its own row, so the line may drift a little from piece to
                // piece; a tail hands on the row it crosses, as its own centre may lie elsewhere.
                places.push_back({box, isPiece ? row : place.row});
                underline.extent.left = std::min(underline.extent.left, box.left);
                underline.extent.right = std::max(underline.extent.right, box.right);
                if (!isPiece) continue;
                underline.pieces.push_back(next);
                underline.letters += lettersOver(box);
            }
        }
        return underline;
    }

private:
    std::vector<const FragmentRecord*> byBottom;
    int reach;

    static int bottomOf(const FragmentRecord* piece) { return piece->box.bottom; }
    // Bottoms from row - reach to row + reach, both included.
    std::span<const FragmentRecord* const> inkNear(int row) const {
        return {std::ranges::lower_bound(byBottom, row - reach, {}, bottomOf),
                std::ranges::upper_bound(byBottom, row + reach, {}, bottomOf)};
    }
};

void Dk_ReportStrokes(const OCR::FragmentList& strokes, const ShortUnderlines& text, int zone) {
    for (const auto& stroke : strokes)
        reportStroke(*stroke, stroke->box, zone, text.lettersOver(stroke->box) ? 0 : RuleFlag::Blank);
}

}

void reportStroke(const FragmentRecord& stroke, const Box& extent, int zone, uint32_t flags) {
    const int width = Box_Width(stroke.box);
    RuleSegment* rule = Mem_New<RuleSegment>();
    rule->x1 = extent.left;
    rule->x2 = extent.right;
    rule->y1 = rule->y2 = (extent.top + extent.bottom + 1) / 2;
    // Ink over width, rounded to the nearest: 250 pixels over 100 columns give 3. The stroke's own
    // width counts, since the extent may span gaps and other pieces.
    rule->thickness = (width / 2 + stroke.ink) / width;
    rule->region = zone;
    rule->flags = flags;
    Ln_AddRule(rule);
}

void DKDecomposer::ReanalyseFragments(OCR::FragmentVector& zoneFragments) {
    for (const auto& fragment : zoneFragments) {
        auto graph = Dk_BuildStrokeGraph(*fragment, rowsPerMm);
        if (!graph || isDash(fragment->box, zoneFragments)) {
            mainList.push_back(fragment);
            continue;
        }
        SeparatedInk ink;
        Frag_ExtractFromRowTable(*graph, ink.strokes, RunType::Stroke);
        // Must follow the extraction of strokes and precede that of letters, which takes only runs
        // marked as ink; the runs given back would else be missing from the letters.
        Dk_ReclaimStrokeNeighbours(*graph);
        Frag_ExtractFromRowTable(*graph, ink.letters, RunType::Ink, Dk_KeepTallPiece);
        std::erase_if(ink.letters, [](const auto& letter) { return isOfUprightRuling(letter->box); });
        const auto isOfSerifs = [&](const auto& stroke) { return areSerifs(stroke->box, zoneFragments); };
        // Without letters the strokes are taken however level they lie with their neighbours.
        // Otherwise one stroke that isn't serifs is enough to part the fragment.
        if (!ink.letters.empty() && std::ranges::all_of(ink.strokes, isOfSerifs)) {
            mainList.push_back(fragment);
            continue;
        }
        if (!ink.letters.empty()) repairLetters(*fragment, ink);
        strokeList.insert(strokeList.end(), ink.strokes.begin(), ink.strokes.end());
        mainList.insert(mainList.end(), ink.letters.begin(), ink.letters.end());
    }
    // Cleared only now, as isDash and areSerifs look at all neighbours in the zone.
    zoneFragments.clear();
    reportUnderlines();
    takeShortBlanks();
}

void DKDecomposer::reportUnderlines() {
    const ShortUnderlines search(mainList, rowsPerMm);
    Dk_ReportStrokes(strokeList, search, zone);

    std::unordered_set<const FragmentRecord*> seen, taken;
    for (const OCR::FragmentList* list : {&strokeList, &mainList})
        for (const auto& stroke : *list) {
            const Box& box = stroke->box;
            if (Box_Width(box) <= 4 * Box_Height(box) || seen.contains(stroke.get()) || !search.lettersOver(box))
                continue;
            const Underline underline = search.follow(*stroke);
            // Also marks those with too few letters, so no other piece of the same line starts the
            // search again.
            seen.insert(underline.pieces.begin(), underline.pieces.end());
            if (underline.letters < 2) continue;
            taken.insert(underline.pieces.begin(), underline.pieces.end());
            reportStroke(*stroke, underline.extent, zone);
        }
    // Moves wait until both lists have been walked. Pieces that came from strokeList are there
    // already.
    for (auto place = mainList.begin(); place != mainList.end();)
        place = taken.contains(place->get()) ? moveFragment(mainList, place, strokeList) : std::next(place);
}
