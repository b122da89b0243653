#include "imaging/scaling/SkewDetection.h"

#include "imaging/PixelWords.h"
#include "imaging/scaling/FixedPointTrigonometry.h"
#include "imaging/scaling/SkewEdges.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <vector>

namespace {

constexpr int wordWidth = 32, mostWords = 127; // that are compared in a line
constexpr int nearby = 32, farther = 48;       // slopes beside the best one that tell how sharp it is

// Entry n has n bits, spread evenly: the words after which a line steps down by one more row.
constexpr uint32_t evenlySpread[] = {0x00000000, 0x00010000, 0x00400800, 0x01010100, 0x04082040, 0x08210820, 0x10884220,
                                     0x11111110, 0x22444890, 0x24892448, 0x24922492, 0x49494948, 0x4A5294A4, 0x52A552A4,
                                     0x552AA554, 0x55555554, 0xAAAAAAAA, 0xAAD55AAA, 0xAD5AAD5A, 0xB5AD6B5A, 0xB6B6B6B6,
                                     0xDB6DDB6C, 0xDB76DBB6, 0xDDBBB76E, 0xEEEEEEEE, 0xEF77BDDE, 0xF7DEF7DE, 0xFBF7DFBE,
                                     0xFEFEFEFE, 0xFFBFF7FE, 0xFFFEFFFE, 0xFFFFFFFE};

struct SlopeRange {
    int low, high;
};

// Compares rows along tilted lines. Along the text's own tilt ink and white change most from row to row.
class SlopeScores {
public:
    struct Scored {
        int slope;
        uint64_t score;
    };

    SlopeScores(const ImageRows& page, SlopeRange range, int lineStep) : page(page), lineStep(lineStep) {
        constexpr int unusedBorder = 64;
        int width = page.width - unusedBorder;
        firstRow = std::max(farther - range.low, 0) * width / slopeUnit;
        int rowsBelow = std::max(range.high + farther, 0) * width / slopeUnit;
        usableRows = page.height - unusedBorder - firstRow - rowsBelow + 1;
        for (wordCount = width / wordWidth - 1; wordCount > mostWords; wordCount /= 2) ++skipShift;
        if (hasEnoughRows()) countChanges();
    }

    bool hasEnoughRows() const { return usableRows > lineStep; }

    uint64_t score(int slope) {
        const std::vector<int> rows = rowsOfWords(slope);
        const auto [highest, lowest] = std::minmax({rows.empty() ? 0 : rows.front(), rows.empty() ? 0 : rows.back()});
        int first = 0, end = usableRows / lineStep; // lines that stay on the page
        while (first < end && first * lineStep + highest < 0) ++first;
        while (first < end && (end - 1) * lineStep + lowest + rowsApart >= page.height) --end;
        std::vector<uint16_t> lines(size_t(end - first));
        for (int word = 0; word < wordCount && first < end; ++word) {
            const uint8_t* ofWord = &changes[placeOf(word, rows[size_t(word)] + first * lineStep)];
            for (uint16_t& line : lines) line = uint16_t(line + *ofWord++);
        }
        uint64_t sum = 0;
        for (const uint64_t line : lines) sum += line << line / 16; // a few sharp edges say more than many faint ones
        scored.push_back({slope, sum});
        return sum;
    }

    const std::vector<Scored>& all() const { return scored; }

private:
    static constexpr int rowsApart = 2; // that are compared

    // Along the first line: the upper one of the two rows.
    std::vector<int> rowsOfWords(int slope) const {
        int steepness = std::abs(slope) << skipShift, direction = slope < 0 ? -1 : 1;
        int rowsPerWord = steepness / wordWidth;
        uint32_t extraRows = evenlySpread[steepness % wordWidth];
        std::vector<int> rows;
        for (int i = 0, row = slope < 0 ? firstRow - rowsApart : firstRow; i < wordCount; ++i) {
            rows.push_back(row);
            row += direction * (rowsPerWord + int(extraRows >> 31));
            extraRows = std::rotl(extraRows, 1);
        }
        return rows;
    }

    // What one line after the other has of a word stands side by side.
    size_t placeOf(int word, int row) const {
        return size_t((word * lineStep + row % lineStep) * (page.height / lineStep + 1) + row / lineStep);
    }

    // Bytes that hold ink in just one of the two rows; the leftmost pixel of a byte is not looked at.
    void countChanges() {
        constexpr uint32_t pixels = 0x7F7F7F7F, ones = 0x01010101;
        changes.resize(placeOf(std::max(wordCount, 0), 0));
        const size_t toNextWord = placeOf(1, 0);
        const int words = wordCount, bytesApart = 4 << skipShift;
        for (int row = 0; row + rowsApart < page.height; ++row) {
            const uint8_t *here = page.first + row * page.bytesPerRow, *there = here + rowsApart * page.bytesPerRow;
            uint8_t* const counts = changes.data();
            size_t place = placeOf(0, row);
            for (int word = 0; word < words; ++word, place += toNextWord) {
                const uint32_t a = loadPixels32(here + word * bytesApart) & pixels,
                               b = loadPixels32(there + word * bytesApart) & pixels;
                counts[place] = uint8_t((((a + pixels) ^ (b + pixels)) >> 7 & ones) * ones >> 24);
            }
        }
    }

    const ImageRows& page;
    int lineStep, firstRow, usableRows, wordCount, skipShift = 0;
    std::vector<uint8_t> changes; // of each word in each row, by placeOf
    std::vector<Scored> scored;
};

// Draws both ends of the range together, always giving up part of the side that scores less.
int bestSlope(SlopeScores& scores, SlopeRange range, int lineStep) {
    int shift = lineStep == 1 ? 4 : lineStep == 2 ? 3 : 2, middle = (range.low + range.high) / 2;
    auto [low, high] = range;
    uint64_t lowScore = scores.score(low), highScore = scores.score(high);
    while (high - low > 1) {
        int part = (high - low) >> shift;
        if (lowScore <= highScore) {
            int next = low + std::max(part, 1);
            low = low < middle ? std::min(next, middle) : next;
            lowScore = scores.score(low);
        } else {
            int next = high - std::max(part, 1);
            high = high > middle ? std::max(next, middle) : next;
            highScore = scores.score(high);
        }
    }
    return lowScore <= highScore ? high : low;
}

int fitInto31Bits(uint64_t& value) {
    int shift = std::max(0, int(std::bit_width(value)) - 31);
    value >>= shift;
    return shift;
}

// 100 when all of the score lies at the best slope, 0 when it lies 16 slopes away on average.
int confidenceIn(int best, const std::vector<SlopeScores::Scored>& scores) {
    constexpr uint64_t widestSpread = 16;
    uint64_t distances = 0, sum = 0;
    for (auto& [slope, score] : scores) {
        distances += score * std::abs(slope - best);
        sum += score;
    }
    int distanceShift = fitInto31Bits(distances), sumShift = fitInto31Bits(sum);
    if (sum == 0) return 0;
    uint64_t spread = distances / sum;
    spread = distanceShift > sumShift ? spread << (distanceShift - sumShift) : spread >> (sumShift - distanceShift);
    return spread < widestSpread ? int((widestSpread - spread) * 100 / widestSpread) : 0;
}

int refineSkew(IpState& state, const ImageRows& page, int lineStep, SlopeRange range, int xDpi, int yDpi, int& angle,
               int& confidence) {
    SlopeScores scores(page, range, lineStep);
    if (!scores.hasEnoughRows()) return IpResult::NotEnoughData;
    int best = bestSlope(scores, range, lineStep);
    if (Ip_ShouldStop(state)) return IpResult::Stopped;
    int trueSlope = std::abs(xDpi - yDpi) < 2 ? best : best * xDpi / yDpi;
    int found;
    if (int result = Ip_FxpAtan2(slopeUnit, -trueSlope, found); result != IpResult::Done) return result;
    for (int distance : {nearby, farther}) {
        scores.score(best - distance);
        scores.score(best + distance);
    }
    angle = found;
    confidence = confidenceIn(best, scores.all());
    return IpResult::Done;
}

}

int Ip_DetectSkew(IpState& state, const ImageRows& page, int lineStep, int xDpi, int yDpi, int& angle,
                  int& confidence) {
    angle = confidence = 0;
    if (lineStep < 1 || (xDpi != yDpi && (xDpi == 0 || yDpi == 0))) return IpResult::BadArgument;
    std::optional<int> slope;
    for (int effort : {10, 5, 2, 1})
        if ((slope = slopeOfEdges(page, effort))) break;
    if (!slope) return IpResult::Done;
    if (Ip_ShouldStop(state)) return IpResult::Stopped;
    int reach = page.height <= page.width / 4 ? 16 : 32;
    return refineSkew(state, page, lineStep, {*slope - reach, *slope + reach}, xDpi, yDpi, angle, confidence);
}
