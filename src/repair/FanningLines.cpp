#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"
#include "repair/PrintedLines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <ranges>

using hostara::BitImage;

namespace {

// On a level page most letters end in a few rows. That is far quicker to see than how the lines run.
bool standLevel(const PrintedLetters& letters, int pageHeight) {
    const int rowsAsOne = std::max(letters.height / 4, 2);
    std::vector<int64_t> ends(size_t(pageHeight / rowsAsOne + 1));
    for (const Box& box : letters.boxes) ++ends[size_t(box.bottom / rowsAsOne)];
    int64_t squares = 0, steps = 0;
    for (size_t i = 2; i < ends.size(); ++i) {
        squares += ends[i] * ends[i];
        steps += (ends[i] - ends[i - 2]) * (ends[i] - ends[i - 2]);
    }
    return 2 * steps > 3 * squares;
}

// Of a few letters. Its place counts from the middle of the print, in widths of that.
struct Slope {
    double x, y, slope;
};

// Letters that hang below the line are fewer than half.
std::vector<Slope> slopesOf(const PrintedLetters& letters, const Box& print) {
    constexpr size_t apart = 7;
    const double unit = Box_Width(print);
    std::vector<Slope> slopes;
    for (const PrintedLine& line : printedLines(letters))
        for (size_t first = 0; first + 2 * apart <= line.size(); first += apart) {
            std::vector<double> pairs;
            for (size_t i = first; i < first + apart; ++i)
                pairs.push_back(double(line[i + apart].bottom - line[i].bottom) /
                                std::max(centreColumn(line[i + apart]) - centreColumn(line[i]), 1));
            std::ranges::nth_element(pairs, pairs.begin() + apart / 2);
            const Box& middle = line[first + apart];
            slopes.push_back({(middle.left - centreColumn(print)) / unit, (middle.bottom - centreRow(print)) / unit,
                              pairs[apart / 2]});
        }
    return slopes;
}

// The slope at any place as a sum of terms. Those without y are the same for all lines.
constexpr size_t commonTerms = 3, allTerms = 5;
using Terms = std::array<double, allTerms>;

Terms termsAt(const Slope& at) { return {1, at.x, at.x * at.x, at.y, at.x * at.y}; }

// Above 0: the slope is greater than the factors say.
double missOf(const Terms& factors, const Slope& one) {
    const Terms terms = termsAt(one);
    return one.slope - std::inner_product(terms.begin(), terms.end(), factors.begin(), 0.0);
}

// Of so many terms. Each round moves one factor after the other to where it misses least; stray slopes count little.
Terms factorsFor(const std::vector<Slope>& slopes, size_t terms) {
    constexpr int rounds = 30;
    constexpr double usualMiss = 0.01;
    Terms factors{};
    for (int round = 0; round < rounds; ++round)
        for (size_t k = 0; k < terms; ++k) {
            double pull = 0, weight = 1e-9;
            for (const Slope& one : slopes) {
                const Terms own = termsAt(one);
                const double miss = missOf(factors, one);
                const double share = own[k] / std::max(std::abs(miss), usualMiss);
                pull += share * miss;
                weight += share * own[k];
            }
            factors[k] += pull / weight;
        }
    return factors;
}

double missOf(const Terms& factors, const std::vector<Slope>& slopes) {
    double sum = 0;
    for (const Slope& one : slopes) sum += std::abs(missOf(factors, one));
    return sum;
}

// Where a column of the page has its lines: how much further apart than the middle one, and by how many rows of that
// one lower.
struct ColumnOfFan {
    double spread = 1, drop = 0;
};

std::vector<ColumnOfFan> columnsOf(const Terms& factors, const Box& print, int pageWidth) {
    const int middle = centreColumn(print);
    const double unit = Box_Width(print);
    std::vector<ColumnOfFan> columns(static_cast<size_t>(pageWidth));
    const auto follow = [&](int step, int end) { // away from the middle
        for (int column = middle + step; column != end; column += step) {
            const double x = (std::clamp(column, print.left, print.right) - middle) / unit;
            const double slope = factors[0] + factors[1] * x + factors[2] * x * x;
            const double spread = std::exp(factors[commonTerms] * x + factors[commonTerms + 1] * x * x / 2);
            columns[size_t(column)] = {spread, columns[size_t(column - step)].drop + step * slope / spread};
        }
    };
    follow(1, pageWidth);
    follow(-1, -1);
    return columns;
}

// The row `middle` keeps its height in the middle of the print. No column loses any pixels at its ends.
BitImage evenedOut(const BitImage& image, const std::vector<ColumnOfFan>& columns, int middle) {
    double above = 0, below = 0;
    for (const auto& [spread, drop] : columns) {
        above = std::max(above, middle / spread + drop);
        below = std::max(below, (image.height - middle) / spread - drop);
    }
    BitImage result = image;
    result.height = int(above) + int(below);
    const size_t stride = size_t(image.bytesPerRow);
    for (const auto rows : {&BitImage::rows, &BitImage::dots}) {
        if ((image.*rows).empty()) continue;
        (result.*rows).assign(size_t(result.height) * stride, 0);
        for (int y = 0; y < result.height; ++y) {
            const auto sourceOf = [&](int x) {
                const auto& [spread, drop] = columns[size_t(x)];
                return middle + int(std::floor((y - int(above) + drop) * spread + 0.5));
            };
            for (int first = 0, last; first < image.width; first = last + 1) {
                const int source = sourceOf(first);
                last = first;
                for (const int step : {16, 1}) // lines bend too little to leave their row within a few columns
                    while (last + step < image.width && sourceOf(last + step) == source) last += step;
                if (source >= 0 && source < image.height)
                    copyColumns(&(image.*rows)[size_t(source) * stride], &(result.*rows)[size_t(y) * stride], first,
                                last);
            }
        }
    }
    return result;
}

}

std::optional<BitImage> withParallelLines(const BitImage& image, const PrintedLetters& letters) {
    constexpr size_t fewestSlopes = 12;
    constexpr double mostSpread = 1.6;
    if (standLevel(letters, image.height)) return std::nullopt;
    Box print;
    for (const Box& box : letters.boxes) Box_Union(print, box);
    const std::vector<Slope> slopes = slopesOf(letters, print);
    if (slopes.size() < fewestSlopes) return std::nullopt;
    const Terms factors = factorsFor(slopes, allTerms);
    // Where lines merely waver, a fan explains less of their slopes.
    if (2 * missOf(factors, slopes) > missOf(factorsFor(slopes, commonTerms), slopes)) return std::nullopt;
    const std::vector<ColumnOfFan> columns = columnsOf(factors, print, image.width);
    const auto [least, most] = std::ranges::minmax(columns | std::views::transform(&ColumnOfFan::spread));
    const bool isWorthIt = (most - least) * Box_Height(print) > 2 * letters.height;
    if (!isWorthIt || most > mostSpread * least || image.height > least * hostara::largestSide) return std::nullopt;
    return evenedOut(image, columns, centreRow(print));
}
