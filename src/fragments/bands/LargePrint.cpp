#include "fragments/bands/LargePrint.h"

#include "fragments/bands/DeskewedRows.h"
#include "imaging/Median.h"

#include <cstdlib>
#include <functional>

namespace {

// Letters of one size that follow each other, with the marks among them.
struct Print {
    int left, right;
    RowRange rows, lastLetter;
    int tallest = 0, wideLetters = 0;           // wide: no strokes or brackets
    std::vector<int> widths, heights, baseRows; // of its letters

    explicit Print(const FragmentRecord& letter)
        : left(letter.box.left), right(letter.box.right), rows(deskewedRows(letter)) {
        add(letter);
    }

    void add(const FragmentRecord& letter) {
        const int width = Box_Width(letter.box), height = Box_Height(letter.box);
        lastLetter = deskewedRows(letter);
        rows = {std::min(rows.top, lastLetter.top), std::max(rows.bottom, lastLetter.bottom)};
        right = std::max(right, letter.box.right);
        tallest = std::max(tallest, height);
        wideLetters += 5 * width > 2 * height;
        widths.push_back(width);
        heights.push_back(height);
        baseRows.push_back(lastLetter.bottom);
    }

    bool goesOnWith(const FragmentRecord& letter) const {
        const auto [small, large] = std::minmax({Box_Height(letter.box), tallest});
        return 4 * (letter.box.left - right) <= 7 * small && 5 * small >= 2 * large &&
               2 * commonRows(lastLetter, deskewedRows(letter)) >= small;
    }

    // Marks and accents, too
    bool holds(const FragmentRecord& piece) const {
        const RowRange own = deskewedRows(piece);
        const int reach = tallest / 4;
        return left - reach <= piece.box.right && left - 2 * reach <= piece.box.left &&
               piece.box.left <= right + reach && piece.box.right <= right + 2 * reach && rows.top - reach <= own.top &&
               own.bottom <= rows.bottom + reach;
    }
};

bool isLetter(const FragmentRecord& piece, int minLineHeight) {
    return Box_Height(piece.box) > minLineHeight && 8 * Box_Width(piece.box) >= Box_Height(piece.box);
}

std::vector<Print> printsIn(const OCR::FragmentList& ink, int minLineHeight) {
    std::vector<const FragmentRecord*> pieces;
    for (const auto& fragment : ink) pieces.push_back(fragment.get());
    std::ranges::stable_sort(pieces, {}, [](const FragmentRecord* piece) { return piece->box.left; });
    std::vector<Print> open, ended;
    for (const FragmentRecord* piece : pieces) {
        const auto goesOn = [&](const Print& print) { return piece->box.left - print.right <= 2 * print.tallest; };
        const auto over = std::ranges::partition(open, goesOn);
        std::ranges::move(over, std::back_inserter(ended));
        open.erase(over.begin(), over.end());
        const bool isOne = isLetter(*piece, minLineHeight);
        const auto own = std::ranges::find_if(
            open, [&](const Print& print) { return (isOne && print.goesOnWith(*piece)) || print.holds(*piece); });
        if (own == open.end()) {
            if (isOne) open.emplace_back(*piece);
        } else if (isOne && own->goesOnWith(*piece)) {
            own->add(*piece);
        } else {
            own->right = std::max(own->right, piece->box.right);
        }
    }
    std::ranges::move(open, std::back_inserter(ended));
    return ended;
}

// Quotation marks and stars are all alike.
bool areLetters(const Print& print) {
    constexpr size_t fewest = 5;
    const auto [narrowest, widest] = std::ranges::minmax(print.widths);
    return print.widths.size() >= fewest && 2 * widest >= 3 * narrowest;
}

// Without the odd sign that is taller than all letters
int heightOfLetters(std::vector<int> heights) {
    const auto place = heights.begin() + ptrdiff_t(7 * heights.size() / 8);
    std::ranges::nth_element(heights, place);
    return *place;
}

bool isSmallerLineBeside(const Print& line, const Print& large) {
    const bool areBeside =
        commonRows(line.rows, large.rows) > 0 && (line.left > large.right || line.right < large.left);
    return areBeside && 8 * std::ranges::min(large.heights) >= 9 * heightOfLetters(line.heights);
}

// What stands on the same row is one line with it, however small.
bool isNameBeside(const Print& line, const Print& large) {
    constexpr size_t fewestLetters = 3;
    if (large.heights.size() < fewestLetters || large.wideLetters < 2 || !isSmallerLineBeside(line, large))
        return false;
    const int height = heightOfLetters(line.heights), base = medianOf(line.baseRows);
    const auto isOnRow = [&](int row) { return 4 * std::abs(row - base) <= height; };
    return 2 * heightOfLetters(large.heights) >= 3 * height && 2 * commonRows(line.rows, large.rows) > height &&
           5 * std::ranges::count_if(large.baseRows, isOnRow) < std::ssize(large.baseRows);
}

// White parts it from all lines beside it, which stand behind it. A large initial stands close to its text.
bool isItemNumber(const Print& print, const std::vector<Print>& prints, const std::vector<Print>& lines) {
    const int widest = std::ranges::max(print.widths);
    const auto isNear = [&](const Print& other) {
        return &other != &print && commonRows(other.rows, print.rows) > 0 && other.left - print.right <= other.tallest;
    };
    return print.heights.size() <= mostFiguresOfItem && widest <= print.tallest && 4 * widest > print.tallest &&
           std::ranges::any_of(lines, [&](const Print& line) { return isSmallerLineBeside(line, print); }) &&
           std::ranges::none_of(prints, isNear);
}

}

OCR::FragmentList Dk_TakeLargePrint(OCR::FragmentList& ink, int minLineHeight) {
    const std::vector<Print> prints = printsIn(ink, minLineHeight);
    std::vector<Print> lines, large;
    std::ranges::copy_if(prints, std::back_inserter(lines), areLetters); // few where dirt makes thousands of prints
    std::ranges::copy_if(prints, std::back_inserter(large), [&](const Print& print) {
        return isItemNumber(print, prints, lines) ||
               std::ranges::any_of(lines, [&](const Print& line) { return isNameBeside(line, print); });
    });
    OCR::FragmentList taken;
    for (auto place = ink.begin(); place != ink.end();) {
        const bool isLarge = std::ranges::any_of(large, [&](const Print& print) { return print.holds(**place); });
        place = isLarge ? moveFragment(ink, place, taken) : std::next(place);
    }
    return taken;
}
