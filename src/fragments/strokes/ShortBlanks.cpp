// Blanks to write on that are no longer than a dash can be, or printed as a row of underscores with white between them.
// They lie at the foot of the letters beside them, a dash half-way up.

#include "engine/RuleSegment.h"
#include "fragments/DKDecomposer.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <cstdlib>
#include <unordered_set>
#include <vector>

namespace {

using Pieces = std::vector<const FragmentRecord*>;

// Flat pieces that follow each other in a row, as underscores do.
std::vector<Pieces> rowsOfStrokes(const OCR::FragmentList& ink, int rowsPerMm) {
    Pieces flat;
    for (const auto& piece : ink) {
        const int height = Box_Height(piece->box), width = Box_Width(piece->box);
        // At 12 rows per mm: at least 12 wide, at most 6 high, and more than four times as wide as
        // high.
        if (width >= rowsPerMm && width > 4 * height && 2 * height <= rowsPerMm) flat.push_back(piece.get());
    }
    // From left to right, so that a piece need only be compared with the last one of each row.
    std::ranges::stable_sort(flat, {}, [](const FragmentRecord* piece) { return piece->box.left; });
    std::vector<Pieces> rows;
    for (const FragmentRecord* piece : flat) {
        const auto goesOn = [&](const Pieces& row) {
            const Box &last = row.back()->box, &next = piece->box;
            const int gap = next.left - last.right;
            // At 12 rows per mm the gap may be 8 columns, but only after a piece at least 24 wide.
            // Pieces that touch or overlap in their columns do not follow each other.
            return std::abs(centreRow(last) - centreRow(next)) <= 1 && gap > 0 && 3 * gap <= 2 * rowsPerMm &&
                   3 * gap <= Box_Width(last);
        };
        const auto row = std::ranges::find_if(rows, goesOn);
        row == rows.end() ? rows.push_back({piece}) : row->push_back(piece);
    }
    return rows;
}

// Equals signs
bool isDoubled(const Pieces& row, const std::vector<Pieces>& rows, int rowsPerMm) {
    // The row must be an element of the list itself, not a copy: it is told from the others by its
    // address, and a copy would be found to double itself. Only the first pieces are compared.
    const Box& first = row.front()->box;
    return std::ranges::any_of(rows, [&](const Pieces& other) {
        const Box& box = other.front()->box;
        return &other != &row && std::abs(box.left - first.left) <= 2 &&
               2 * std::abs(box.top - first.top) <= 3 * rowsPerMm;
    });
}

// The letters beside a stroke
class Neighbours {
public:
    Neighbours(const OCR::FragmentList& ink, int perMm) : rowsPerMm(perMm) {
        for (const auto& piece : ink)
            if (Box_Height(piece->box) >= rowsPerMm) letters.push_back(piece->box);
        // The searches below look for bottoms by halving, which needs this order.
        std::ranges::sort(letters, {}, &Box::bottom);
    }

    // True if a letter ends at the stroke's top or up to one and a half millimetres above it, with
    // its middle over the stroke. That makes the stroke an underline.
    bool standOn(const Box& stroke) const {
        const auto first = std::ranges::lower_bound(letters, stroke.top - 3 * rowsPerMm / 2, {}, &Box::bottom);
        const auto end = std::ranges::upper_bound(letters, stroke.top, {}, &Box::bottom);
        return std::any_of(first, end, [&](const Box& letter) {
            return stroke.left <= centreColumn(letter) && centreColumn(letter) <= stroke.right;
        });
    }

    // A letter on one side is enough, but where both sides have one, both must agree. Without any
    // letter near, it is no blank.
    bool haveBlank(const Box& stroke) const {
        const Box *left = nearest(stroke, Side::Left), *right = nearest(stroke, Side::Right);
        return (left || right) && isBlankBeside(stroke, left) && isBlankBeside(stroke, right);
    }

private:
    enum class Side { Left, Right };

    int rowsPerMm;
    std::vector<Box> letters;

    const Box* nearest(const Box& stroke, Side side) const {
        const int row = centreRow(stroke), lowest = 2 * rowsPerMm; // below a foot; further down stands the next line
        const Box* found = nullptr;
        // Letters this far away or farther are not found.
        int distance = 20 * rowsPerMm;
        for (auto letter = std::ranges::lower_bound(letters, row - lowest, {}, &Box::bottom);
             letter != letters.end() && letter->bottom < row + 6 * rowsPerMm; ++letter) {
            const int middle = centreColumn(*letter);
            // Letters that begin at the stroke's centre row or below it belong to what stands
            // beneath.
            if (letter->top >= row || (side == Side::Left ? middle >= stroke.left : middle <= stroke.right)) continue;
            // Columns between the two plus rows from the letter's foot down to the stroke; overlap
            // in either direction counts as no distance.
            const int away = std::max(-sharedColumns(*letter, stroke), 0) + std::max(row - letter->bottom, 0);
            if (away >= distance) continue;
            found = &*letter;
            distance = away;
        }
        return found;
    }

    // Short ones that touch a letter, which is broader than a slash, are characters of its word: __name__
    bool isBlankBeside(const Box& stroke, const Box* letter) const {
        if (!letter) return true;
        // Positive when the stroke lies under the letter's foot, negative when it lies above.
        const int below = centreRow(stroke) - letter->bottom, gap = -sharedColumns(*letter, stroke);
        const bool isOfWord = Box_Width(stroke) < 5 * rowsPerMm && 2 * gap < rowsPerMm &&
                              2 * Box_Width(*letter) > Box_Height(*letter) && below <= 3 * Box_Height(stroke);
        // The stroke may be at most a quarter of the letter's height above its foot. Beside a
        // letter 24 rows high, 6 rows up still passes, while a dash 12 rows up gives 48 > 24 and
        // fails.
        return -4 * below <= Box_Height(*letter) && !isOfWord;
    }
};

} // namespace

void DKDecomposer::takeShortBlanks() {
    const Neighbours neighbours(mainList, rowsPerMm);
    std::unordered_set<const FragmentRecord*> taken;
    // All rows are found before any is judged, since isDoubled compares each with the others.
    const std::vector<Pieces> rows = rowsOfStrokes(mainList, rowsPerMm);
    for (const Pieces& row : rows) {
        Box extent = row.front()->box;
        for (const FragmentRecord* piece : row) Box_Union(extent, piece->box);
        const auto isUnderline = [&](const FragmentRecord* piece) { return neighbours.standOn(piece->box); };
        // The row as a whole must measure three millimetres, but a letter standing on a single
        // piece is enough to reject all of it.
        if (Box_Width(extent) < 3 * rowsPerMm || !neighbours.haveBlank(extent) ||
            std::ranges::any_of(row, isUnderline) || isDoubled(row, rows, rowsPerMm))
            continue;
        taken.insert(row.begin(), row.end());
        // One blank is reported for the whole row, however many pieces it has.
        reportStroke(*row.front(), extent, zone, RuleFlag::Blank);
    }
    for (auto place = mainList.begin(); place != mainList.end();)
        place = taken.contains(place->get()) ? moveFragment(mainList, place, strokeList) : std::next(place);
}
