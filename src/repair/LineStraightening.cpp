#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"
#include "repair/PrintedLines.h"

#include <algorithm>
#include <cmath>

using hostara::BitImage;

namespace {

// How many letters end in each row, as a smooth curve: lines of text are its peaks.
using BaseProfile = std::vector<float>;

// Follows the lines from strip to strip across the page.
class LineFollower {
public:
    LineFollower(const PrintedLetters& letters, const BitImage& image)
        : reach(letters.height * 3 / 4), rows(image.height + 2 * reach),
          stripWidth(std::max(3 * letters.height, image.width / mostStrips)),
          strips(size_t(image.width / stripWidth + 1), BaseProfile(size_t(rows))), counts(strips.size()),
          offsets(strips.size()) {
        const int blur = std::max(letters.height / 5, 1);
        for (const Box& box : letters.boxes) {
            if (!showsLine(box, letters.height)) continue;
            const size_t strip = size_t(centreColumn(box) / stripWidth);
            for (int d = -blur; d <= blur; ++d) {
                const int row = box.bottom + reach + d;
                if (row >= 0 && row < rows) strips[strip][size_t(row)] += float(blur + 1 - std::abs(d));
            }
            ++counts[strip];
        }
    }

    // Rows by which the lines of each strip lie lower than those of the middle one.
    const std::vector<int>& follow() {
        const int middle = int(strips.size()) / 2, last = int(strips.size()) - 1;
        BaseProfile lines(static_cast<size_t>(rows));
        for (int i = middle; i <= last; ++i) join(i, i == middle ? i : i - 1, lines);
        std::ranges::fill(lines, 0);
        for (int i = std::min(middle + 5, last); i >= 0; --i) join(i, i >= middle ? i : i + 1, lines);
        return offsets;
    }

    int stripColumns() const { return stripWidth; }

    // How well the lines fall into step.
    double sharpness(bool followed) const {
        BaseProfile all(static_cast<size_t>(rows));
        for (size_t i = 0; i < strips.size(); ++i) add(strips[i], followed ? offsets[i] : 0, all);
        double sum = 0;
        for (const float value : all) sum += double(value) * value;
        return sum;
    }

private:
    // Finds the offset of a strip near that of its neighbour, then lets the strip take part in what the next must fit.
    void join(int strip, int neighbour, BaseProfile& lines) {
        const BaseProfile& own = strips[size_t(strip)];
        int& offset = offsets[size_t(strip)];
        if (strip != neighbour) {
            offset = offsets[size_t(neighbour)];
            if (counts[size_t(strip)] > 0) offset = bestOffset(own, offset, lines);
        }
        constexpr float memory = 0.8F;
        for (float& value : lines) value *= memory;
        add(own, offset, lines);
    }

    int bestOffset(const BaseProfile& strip, int start, const BaseProfile& lines) const {
        const int first = start - reach, last = start + reach;
        std::vector<double> fits(size_t(last - first + 1));
        for (int row = 0; row < rows; ++row) {
            if (strip[size_t(row)] == 0) continue; // letters end in few rows
            for (int offset = std::max(first, row - rows + 1); offset <= std::min(last, row); ++offset)
                fits[size_t(offset - first)] += double(lines[size_t(row - offset)]) * strip[size_t(row)];
        }
        int best = start;
        double bestFit = 0;
        for (int d = 0; d <= 2 * reach; ++d) {
            const int offset = start + (d % 2 ? -(d + 1) / 2 : d / 2); // nearest first
            if (fits[size_t(offset - first)] <= bestFit) continue;
            bestFit = fits[size_t(offset - first)];
            best = offset;
        }
        return best;
    }

    void add(const BaseProfile& strip, int offset, BaseProfile& sum) const {
        for (int row = std::max(0, -offset); row < std::min(rows, rows - offset); ++row)
            sum[size_t(row)] += strip[size_t(row + offset)];
    }

    static constexpr int mostStrips = 200; // else huge pages of tiny print would take much memory
    int reach, rows, stripWidth;
    std::vector<BaseProfile> strips;
    std::vector<int> counts, offsets;
};

// By how many rows the letters of a line end above or below its middle one, summed up.
int64_t unevenness(const PrintedLine& line, const std::vector<int>& shifts) {
    std::vector<int> ends;
    for (const Box& box : line) ends.push_back(box.bottom + shifts[size_t(centreColumn(box))]);
    const int middle = medianOf(ends);
    int64_t sum = 0;
    for (const int end : ends) sum += std::abs(end - middle);
    return sum;
}

// Columns of text side by side fall into step when one of them moves, though each line was level before.
bool areLinesLevelled(const std::vector<PrintedLine>& lines, const std::vector<int>& shifts) {
    const std::vector<int> unmoved(shifts.size());
    int64_t before = 0, after = 0;
    for (const PrintedLine& line : lines) {
        before += unevenness(line, unmoved);
        after += unevenness(line, shifts);
    }
    return after < before;
}

// Between the middles of strips the offset changes evenly.
std::vector<int> shiftsOf(const std::vector<int>& offsets, int stripWidth, int width) {
    const int strips = int(offsets.size());
    const auto smooth = [&](int i) {
        const auto at = [&](int k) { return offsets[size_t(std::clamp(k, 0, strips - 1))]; };
        return (at(i - 1) + 2 * at(i) + at(i + 1)) / 4.0;
    };
    std::vector<int> shifts;
    for (int x = 0; x < width; ++x) {
        const double place = (x + 0.5) / stripWidth - 0.5;
        const int left = int(std::floor(place));
        const double part = place - left;
        shifts.push_back(-int(std::lround(smooth(left) * (1 - part) + smooth(left + 1) * part)));
    }
    const int lowest = *std::ranges::min_element(shifts);
    for (int& shift : shifts) shift -= lowest;
    return shifts;
}

}

std::vector<int> levellingShifts(const PrintedLetters& letters, const BitImage& image) {
    constexpr size_t fewestLetters = 200;
    if (letters.boxes.size() < fewestLetters) return {};
    LineFollower lines(letters, image);
    const double before = lines.sharpness(false);
    std::vector<int> shifts = shiftsOf(lines.follow(), lines.stripColumns(), image.width);
    const double after = lines.sharpness(true);
    const int range = *std::ranges::max_element(shifts);
    if (5 * range < letters.height || after < 1.1 * before) return {};
    return areLinesLevelled(printedLines(letters), shifts) ? shifts : std::vector<int>{};
}

BitImage withColumnsShifted(const BitImage& image, const std::vector<int>& shifts) {
    BitImage result = image;
    result.height += *std::ranges::max_element(shifts);
    const size_t stride = size_t(image.bytesPerRow);
    result.rows.assign(size_t(result.height) * stride, 0);
    for (int first = 0, last; first < image.width; first = last + 1) {
        const int shift = shifts[size_t(first)];
        for (last = first; last + 1 < image.width && shifts[size_t(last) + 1] == shift;) ++last;
        for (int y = 0; y < image.height; ++y)
            copyColumns(&image.rows[size_t(y) * stride], &result.rows[size_t(y + shift) * stride], first, last);
    }
    return result;
}
