#include "lines/cutting/StackedLines.h"

#include "fragments/PageLimits.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/flow/LineLook.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>
#include <utility>

namespace {

bool isLetter(const Box& piece) { return Box_Height(piece) > pageLimits().smallestTextHeight; }

// The letters of a line that stand above others.
class Stack {
public:
    explicit Stack(const std::vector<Box>& pieces) {
        for (const Box& piece : pieces) {
            top = std::min(top, piece.top);
            bottom = std::max(bottom, piece.bottom);
        }
        pairsOver.resize(size_t(bottom - top + 2));
        for (auto piece = pieces.begin(); piece != pieces.end(); ++piece) {
            if (!isLetter(*piece)) continue;
            for (auto other = piece + 1; other != pieces.end() && other->left < piece->right; ++other)
                if (isLetter(*other)) piece->top < other->top ? add(*piece, *other) : add(*other, *piece);
        }
    }

    int size() const { return pairs; }

    // The row over which most of them stand.
    std::optional<int> cut() const {
        if (!pairs || 2 * halves > pairs) return std::nullopt;
        int sum = 0, most = 0, first = 0, last = 0;
        for (int row = top; row <= bottom; ++row) {
            sum += pairsOver[size_t(row - top)];
            if (sum > most) first = row;
            if (sum >= most) last = row;
            most = std::max(most, sum);
        }
        return (first + last) / 2;
    }

private:
    void add(const Box& upper, const Box& lower) {
        const auto [small, large] = std::minmax({Box_Height(upper), Box_Height(lower)});
        if (upper.bottom >= lower.top - 1 || 5 * small < 2 * large) return;
        ++pairs;
        halves += 5 * (lower.top - upper.bottom - 1) < 2 * large; // of a letter that is broken, or its accent
        ++pairsOver[size_t(upper.bottom + 1 - top)];
        --pairsOver[size_t(lower.top - top)];
    }

    int top = INT_MAX, bottom = 0, pairs = 0, halves = 0;
    std::vector<int> pairsOver; // how many more than in the row before
};

using Pieces = std::vector<Box>::const_iterator;

Pieces endOfWord(Pieces piece, Pieces end) {
    int right = piece->right, tallest = Box_Height(*piece);
    for (; piece != end; ++piece) {
        const int height = Box_Height(*piece);
        if (isLetter(*piece) && 4 * (piece->left - right) > std::min(height, tallest)) break;
        right = std::max(right, piece->right);
        tallest = std::max(tallest, height);
    }
    return piece;
}

std::vector<Pieces> startsOfWords(const std::vector<Box>& pieces) {
    std::vector<Pieces> starts{pieces.begin()};
    while (starts.back() != pieces.end()) starts.push_back(endOfWord(starts.back(), pieces.end()));
    return starts;
}

std::vector<int> bottomsOf(Pieces word, Pieces end, auto isMeant) {
    std::vector<int> bottoms;
    for (; word != end; ++word)
        if (isLetter(*word) && isMeant(*word)) bottoms.push_back(word->bottom);
    return bottoms;
}

// Where the letters of the two lines stand, as their words show that lie above each other.
class BaseRows {
public:
    BaseRows(const std::vector<Pieces>& words, int cut) : cut(cut) {
        std::vector<int> above, below;
        for (size_t i = 0; i + 1 < words.size(); ++i) {
            const auto [upper, lower] = partsOf(words[i], words[i + 1]);
            if (upper.empty() || lower.empty()) continue;
            above.insert(above.end(), upper.begin(), upper.end());
            below.insert(below.end(), lower.begin(), lower.end());
        }
        constexpr size_t fewest = 5;
        if (std::min(above.size(), below.size()) < fewest) return;
        upperBase = medianOf(above);
        lowerBase = medianOf(below);
        areLines = areLevel(above, upperBase) && areLevel(below, lowerBase);
    }

    bool areThere() const { return areLines; }

    void addRows(Pieces word, Pieces end, std::vector<RowOfStack>& rows) const {
        const auto [upper, lower] = partsOf(word, end);
        const bool isStack = !upper.empty() && !lower.empty();
        const RowOfStack common = isStack ? RowOfStack::Across : rowOfWord(word, end);
        for (; word != end; ++word)
            rows.push_back(!isStack ? common : centreRow(*word) <= cut ? RowOfStack::Upper : RowOfStack::Lower);
    }

private:
    int near() const { return (lowerBase - upperBase) / 6; }

    // Crumbs of a picture stand at any height.
    bool areLevel(const std::vector<int>& bottoms, int base) const {
        const auto level =
            std::ranges::count_if(bottoms, [&](int bottom) { return std::abs(bottom - base) <= near(); });
        return 3 * level >= 2 * int(bottoms.size());
    }

    std::pair<std::vector<int>, std::vector<int>> partsOf(Pieces word, Pieces end) const {
        return {bottomsOf(word, end, [this](const Box& piece) { return piece.bottom <= cut; }),
                bottomsOf(word, end, [this](const Box& piece) { return piece.top >= cut; })};
    }

    RowOfStack rowOfWord(Pieces word, Pieces end) const {
        const std::vector<int> bottoms = bottomsOf(word, end, [](const Box&) { return true; });
        const int base = bottoms.empty() ? word->bottom : medianOf(bottoms);
        if (std::abs(base - upperBase) <= near()) return RowOfStack::Upper;
        return std::abs(base - lowerBase) <= near() ? RowOfStack::Lower : RowOfStack::Across;
    }

    int cut, upperBase = 0, lowerBase = 0;
    bool areLines = false;
};

// What twice as much white as its letters are high parts from the rest of a line.
struct Cell {
    Pieces begin, end;
    std::vector<int> bottoms; // of its letters
    int highestBottom = INT_MAX, lowestTop = 0;

    int base() const { return medianOf(bottoms); }

    // Letters above others, with white all through between them.
    bool isStack() const {
        return highestBottom < lowestTop && std::all_of(begin, end, [this](const Box& piece) {
                   return piece.bottom < lowestTop || piece.top > highestBottom;
               });
    }
};

std::vector<Cell> cellsOf(const std::vector<Box>& pieces, int letterHeight) {
    std::vector<Cell> cells;
    const auto add = [&](Pieces begin, Pieces end) {
        Cell cell{begin, end, {}};
        for (Pieces piece = begin; piece != end; ++piece) {
            const int height = Box_Height(*piece);
            if (5 * height < 4 * letterHeight || height > 2 * letterHeight) continue; // a mark, or a streak
            cell.bottoms.push_back(piece->bottom);
            cell.highestBottom = std::min(cell.highestBottom, piece->bottom);
            cell.lowestTop = std::max(cell.lowestTop, piece->top);
        }
        if (!cell.bottoms.empty()) cells.push_back(std::move(cell));
    };
    Pieces begin = pieces.begin();
    int right = begin->right;
    for (Pieces piece = begin; piece != pieces.end(); ++piece) {
        if (piece->left - right > 2 * letterHeight) add(std::exchange(begin, piece), piece);
        right = std::max(right, piece->right);
    }
    add(begin, pieces.end());
    return cells;
}

// Cells in the middle of a taller one's side stand half a line higher or lower than the text there, and are taken for a
// part of its line. Raised letters stand lower than that, and on a bent page neighbours are nearly level.
std::vector<RowOfStack> cellsOutOfStep(const std::vector<Box>& pieces) {
    const int letterHeight = usualLetterHeight(pieces);
    const std::vector<Cell> cells = cellsOf(pieces, letterHeight);
    const auto lettersOfLine = [](const Cell& cell) { return cell.isStack() ? 0 : cell.bottoms.size(); };
    const auto longest = std::ranges::max_element(cells, {}, lettersOfLine);
    if (cells.size() < 2 || longest->isStack()) return {};

    const bool hasStack = std::ranges::any_of(cells, &Cell::isStack);
    std::vector<RowOfStack> rows(pieces.size(), hasStack ? RowOfStack::Across : RowOfStack::Upper);
    bool hasSome = false;
    const auto look = [&, base = longest->base()](const Cell& cell) mutable {
        const bool isLevel = 8 * std::abs(cell.base() - base) <= 7 * letterHeight;
        const bool isBeside = cell.highestBottom < base && base < std::ranges::max(cell.bottoms);
        if (cell.isStack() ? !isBeside : isLevel || hasStack) {
            if (!cell.isStack() && isLevel) base = cell.base();
            return;
        }
        hasSome = true;
        for (Pieces piece = cell.begin; piece != cell.end; ++piece)
            rows[size_t(piece - pieces.begin())] = !hasStack                        ? RowOfStack::Across
                                                   : piece->bottom < cell.lowestTop ? RowOfStack::Upper
                                                                                    : RowOfStack::Lower;
    };
    std::for_each(longest, cells.end(), look);
    std::for_each(std::make_reverse_iterator(longest), cells.rend(), look);
    return hasSome ? rows : std::vector<RowOfStack>();
}

std::vector<RowOfStack> stackedLines(const std::vector<Box>& pieces) {
    const Stack stack(pieces);
    const std::optional<int> cut = stack.cut();
    if (!cut) return {};
    const std::vector<Pieces> words = startsOfWords(pieces);
    const BaseRows bases(words, *cut);
    if (!bases.areThere()) return {};
    std::vector<RowOfStack> rows;
    for (size_t i = 0; i + 1 < words.size(); ++i) bases.addRows(words[i], words[i + 1], rows);
    // A letter of the shorter line faces one or two of the other. In worn print few do, and long strokes face many.
    const auto shorter =
        std::min(std::ranges::count(rows, RowOfStack::Upper), std::ranges::count(rows, RowOfStack::Lower));
    const bool areLines = 4 * stack.size() >= 3 * shorter && stack.size() <= 2 * shorter;
    return areLines ? rows : std::vector<RowOfStack>{};
}

}

std::vector<RowOfStack> Ln_FindStackedLines(const std::vector<Box>& pieces) {
    if (pieces.empty()) return {};
    const std::vector<RowOfStack> rows = stackedLines(pieces);
    return rows.empty() ? cellsOutOfStep(pieces) : rows;
}
