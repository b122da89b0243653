#include "host/PrintLevels.h"

#include "host/GreySharpening.h"
#include "host/WideOperations.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <memory>
#include <numeric>
#include <utility>

namespace hostara {

namespace {

// So many pixels at a time
using Greys = uint8_t __attribute__((vector_size(32)));

void forEachGreys(std::span<const uint8_t> pixels, auto visit) {
    for (size_t i = 0; i < pixels.size(); i += sizeof(Greys)) {
        Greys some;
        std::memcpy(&some, &pixels[i], sizeof some);
        visit(some);
    }
}

int countUpTo(int grey, std::span<const uint8_t> pixels) {
    constexpr size_t most = 255 * sizeof(Greys); // that bytes can count
    int sum = 0;
    for (size_t first = 0; first < pixels.size(); first += most) {
        Greys counts{};
        forEachGreys(pixels.subspan(first, std::min(most, pixels.size() - first)),
                     [&](const Greys& some) { counts -= Greys(some <= uint8_t(grey)); }); // true is -1
        for (size_t i = 0; i < sizeof counts; ++i) sum += counts[i];
    }
    return sum;
}

// Sets the greys that so many per cent of the pixels are darker than, from few to many. They are looked for from those
// of the spot before, which has mostly the same. White ones may follow the pixels.
template<size_t n>
void findGreysAbove(std::span<const uint8_t> pixels, int count, const int (&percents)[n], std::array<int, n>& greys) {
    int first = 0;
    for (size_t i = 0; i < n; ++i) {
        const int darker = count * percents[i] / 100;
        int last = 255, next = std::clamp(greys[i], first, last);
        for (int step = 1; first < last; step *= 2) {
            if (countUpTo(next, pixels) > darker) {
                last = next;
                next = std::max(last - step, (first + last) / 2);
            } else {
                first = next + 1;
                next = std::min(first + step - 1, (first + last) / 2);
            }
        }
        greys[i] = first;
    }
}

struct Spots {
    std::vector<int> ink, middle, ground, lightest;

    bool hasDarkPrint(size_t i) const {
        return 10 * ink[i] < 7 * middle[i] && middle[i] - ink[i] > 2 * (lightest[i] - middle[i]);
    }
    // Or the edge of a lighter ground
    bool hasLightPrint(size_t i) const {
        return 10 * middle[i] < 7 * lightest[i] && lightest[i] - middle[i] > 2 * (middle[i] - ink[i]);
    }
};

Spots spotsOf(const GreyImage& image, int side) {
    Spots spots;
    std::vector<uint8_t> pixels;
    std::array<int, 4> greys{};
    for (int top = 0; top < image.height; top += side) {
        for (int left = 0; left < image.width; left += side) {
            const int width = std::min(side, image.width - left), height = std::min(side, image.height - top);
            pixels.assign((size_t(width * height) + sizeof(Greys) - 1) / sizeof(Greys) * sizeof(Greys), 255);
            for (int y = 0; y < height; ++y)
                std::copy_n(&image.pixels[size_t(top + y) * size_t(image.width) + size_t(left)], width,
                            &pixels[size_t(y * width)]);
            findGreysAbove(pixels, width * height, {1, 60, 80, 99}, greys);
            const auto [ink, middle, ground, lightest] = greys;
            spots.ink.push_back(ink);
            spots.middle.push_back(middle);
            spots.ground.push_back(ground);
            spots.lightest.push_back(lightest);
        }
    }
    return spots;
}

// Each spot takes the first, in this order, of the greys up to so many spots away.
template<class Order> std::vector<int> firstAround(std::vector<int> greys, int across, int reach, Order order) {
    std::vector<int> before;
    const auto spread = [&](size_t first, size_t end, size_t step) {
        for (size_t away = step; away <= size_t(reach) * step; away += step) {
            for (size_t i = first; i + away < end; ++i) greys[i] = std::min(greys[i], before[i + away], order);
            for (size_t i = first + away; i < end; ++i) greys[i] = std::min(greys[i], before[i - away], order);
        }
    };
    const size_t columns = size_t(across);
    before = greys;
    for (size_t row = 0; row < greys.size(); row += columns) spread(row, row + columns, 1);
    before = greys;
    spread(0, greys.size(), columns);
    return greys;
}

// Light rulings and edges pass for light print, so dark print tells more.
constexpr int weightOfDarkPrint = 8;

// A small page on the dark bed of a scanner has its dark print, and light spots only along its edges.
bool isAllLightOnDark(const Spots& spots, const std::vector<bool>& isInk) {
    int lead = 0;
    for (size_t i = 0; i < isInk.size(); ++i)
        lead += spots.hasLightPrint(i) - weightOfDarkPrint * spots.hasDarkPrint(i);
    return lead > 0 && 10 * std::ranges::count(isInk, true) > 9 * std::ssize(isInk);
}

// Finds the grounds that are ink themselves: most of the letters on them are lighter than they are, or they are far
// darker than the light nearby. A ground goes on as far as its grey does.
std::vector<bool> inkGrounds(const Spots& spots, const std::vector<int>& light, int across) {
    constexpr int similar = 20;
    const auto& [ink, middle, ground, lightest] = spots;
    // Of grounds: bold letters are narrower.
    const std::vector<int> lightestBeside =
        firstAround(firstAround(middle, across, 1, std::less()), across, 2, std::greater());
    const auto isFarDarker = [&](size_t i) { return 5 * middle[i] < 2 * light[i]; };
    const auto hasLightPrint = [&](size_t i) {
        return spots.hasLightPrint(i) && 2 * lightestBeside[i] < middle[i] + lightest[i];
    };
    std::vector<bool> isInk(middle.size()), seen(middle.size());
    std::vector<size_t> area;
    for (size_t first = 0; first < middle.size(); ++first) {
        const auto take = [&](size_t spot) {
            if (seen[spot] || std::abs(middle[spot] - middle[first]) > similar) return;
            seen[spot] = true;
            area.push_back(spot);
        };
        area.clear();
        take(first);
        int votes = 0;
        for (size_t i = 0; i < area.size(); ++i) {
            const size_t spot = area[i], column = spot % size_t(across);
            votes += isFarDarker(spot) || hasLightPrint(spot) ? 1 : -weightOfDarkPrint * spots.hasDarkPrint(spot);
            if (column > 0) take(spot - 1);
            if (column + 1 < size_t(across)) take(spot + 1);
            if (spot >= size_t(across)) take(spot - size_t(across));
            if (spot + size_t(across) < middle.size()) take(spot + size_t(across));
        }
        for (const size_t spot : area) isInk[spot] = votes > 0;
    }
    return isInk;
}

// How much darker than the ground the ink is, in parts of the ground
std::vector<double> contrastsOf(const std::vector<int>& ink, const std::vector<int>& ground) {
    std::vector<double> contrasts;
    for (size_t i = 0; i < ink.size(); ++i) contrasts.push_back(1 - double(ink[i]) / std::max(ground[i], 1));
    return contrasts;
}

// The contrast that most of the print has
double usualContrast(std::vector<double> contrasts) {
    constexpr double faintest = 0.2;
    std::erase_if(contrasts, [](double contrast) { return contrast < faintest; });
    if (contrasts.empty()) return 0;
    const auto usual = contrasts.begin() + ptrdiff_t(3 * contrasts.size() / 4);
    std::ranges::nth_element(contrasts, usual);
    return *usual;
}

// Whether many of the spots beside print hold something pale
bool hasPaleBesidePrint(const std::vector<double>& contrasts, int across, double blank, double pale) {
    int beside = 0, paleBeside = 0;
    for (size_t i = size_t(across); i + size_t(across) < contrasts.size(); ++i) {
        const auto isPrint = [&](size_t spot) { return contrasts[spot] > pale; };
        if (isPrint(i) ||
            !(isPrint(i - 1) || isPrint(i + 1) || isPrint(i - size_t(across)) || isPrint(i + size_t(across))))
            continue;
        ++beside;
        paleBeside += contrasts[i] > blank;
    }
    return 5 * paleBeside > beside;
}

constexpr int wholeGrey = 65536;

// The greys are in parts of a whole one. The first lies at half the distance.
void fillBetween(const std::vector<int>& greys, int distance, std::span<uint8_t> row) {
    constexpr int atOnce = 32; // what is too much for one ramp is covered by the next
    std::array<int, atOnce> places;
    std::iota(places.begin(), places.end(), 0);
    const auto ramps = std::make_unique_for_overwrite<uint8_t[]>(size_t(distance) * (greys.size() + 1) + atOnce);
    uint8_t* ramp = ramps.get();
    for (size_t i = 0; i <= greys.size(); ++i, ramp += distance) {
        const int left = greys[i - (i > 0)], step = (greys[i - (i == greys.size())] - left) / distance;
        for (int x = 0; x < distance; x += atOnce)
            if (step == 0) // as on most paper
                std::memset(ramp + x, left >> 16, atOnce);
            else
                for (int k = 0; k < atOnce; ++k)
                    ramp[x + k] = uint8_t((left + x * step + places[size_t(k)] * step) >> 16);
    }
    std::copy_n(&ramps[size_t(distance - distance / 2)], row.size(), row.begin());
}

}

// Most neighbours on a page are both paper, or both ink where it was cut close to the print.
double grainOf(const GreyImage& image) {
    constexpr int step = 7, apart = 3; // a scanner may blur what lies closer
    constexpr int edgeOfPrint = 64;
    std::array<int64_t, 256> counts{};
    int64_t half = 0;
    for (int y = 0; y < image.height; y += step) {
        const uint8_t* row = &image.pixels[size_t(y) * size_t(image.width)];
        for (int x = apart; x < image.width; x += step, ++half) ++counts[size_t(std::abs(row[x] - row[x - apart]))];
    }
    half = std::min(half / 2, std::accumulate(counts.begin(), counts.begin() + edgeOfPrint, int64_t()) * 3 / 5);
    int middle = 0;
    while (middle < 255 && (half -= counts[size_t(middle)]) > 0) ++middle;
    return middle / 0.954; // of two normal values
}

PrintLevels::PrintLevels(const GreyImage& image, int spotSide, MayHave mayHave)
    : side(spotSide), across((image.width + side - 1) / side), down((image.height + side - 1) / side),
      grain(grainOf(image)), spotAt(size_t(std::max(image.width, image.height))) {
    constexpr double leastContrast = 0.12, printShare = 0.3; // thin strokes are paler than others
    constexpr int halfAnInch = 6;
    constexpr double grains = 4.5; // specks of the paper's grain are hardly ever that much darker
    constexpr int inkGrain = 20;   // nor those of a black ground that much lighter
    for (int i = 0; int& spot : spotAt) spot = i++ / side;
    const Spots spots = inFastestForm([&] { return spotsOf(image, side); });
    const std::vector<int> light = firstAround(spots.lightest, across, halfAnInch, std::greater());
    const std::vector<bool> isInk = inkGrounds(spots, light, across);
    std::vector<int> ground = spots.ground;
    for (size_t i = 0; i < ground.size(); ++i)
        if (isInk[i]) ground[i] = light[i];
    ground = firstAround(std::move(ground), across, 1, std::less()); // the edge of a tint is no ink
    const double leastApart = grains * grain;

    std::vector<double> contrasts = contrastsOf(spots.ink, ground);
    for (size_t i = 0; i < ground.size(); ++i)
        if (isInk[i]) contrasts[i] = 0;
    pale = usualContrast(contrasts) / 2;
    const double blank = std::max(leastContrast, leastApart / 255);
    showsBack = mayHave.back && !isDrawn(image) && hasPaleBesidePrint(contrasts, across, blank, pale);

    const std::vector<int> ink = firstAround(spots.ink, across, 1, std::less());
    const bool isPale = pale == 0; // then all that stands out is print, and its edges are as pale
    const auto apart = [&](int from, int to) {
        const double whole = std::abs(to - from), least = leastContrast * from;
        return int(std::max({printShare * whole, isPale && whole > least ? 0 : least, leastApart}));
    };
    for (size_t i = 0; i < ground.size(); ++i) {
        // Far from all that is lighter, too, a black ground is ink.
        const int lighter = std::max(apart(spots.middle[i], light[i]), inkGrain);
        limits.push_back(isInk[i] ? std::min(spots.middle[i] + lighter, 255)
                                  : std::max(ground[i] - apart(ground[i], ink[i]), 0));
    }
    for (const bool isDark : isInk) papers.push_back(isDark ? 0 : 255);
    papers = firstAround(std::move(papers), across, 1, std::less());
    for (size_t i = 0; i < ground.size(); ++i) papers[i] = std::min(papers[i], ground[i]);
    grounds = std::move(ground);
    negative = isAllLightOnDark(spots, isInk);
    if (mayHave.bars && !negative)
        bars = rowsOfBars(image, 12 * side, std::ranges::min(spots.ink),
                          [&](int x, int y) { return light[size_t(y / side * across + x / side)]; });
}

PrintLevels PrintLevels::enlarged(int enlargement) const {
    PrintLevels levels = *this;
    levels.side *= enlargement;
    levels.times *= enlargement;
    return levels;
}

std::span<const BarRow> PrintLevels::barsInRow(int y) const {
    return std::ranges::equal_range(bars, y / times, {}, &BarRow::y);
}

void PrintLevels::limitsOfRow(int y, std::span<uint8_t> row) const {
    spread(limits, y, row);
    for (const BarRow& bar : barsInRow(y))
        std::fill(row.begin() + bar.first * times, row.begin() + (bar.last + 1) * times, bar.limit);
}

bool PrintLevels::isOnBar(int x, int y) const {
    return std::ranges::any_of(barsInRow(y), [=](const BarRow& bar) { return bar.first <= x && x <= bar.last; });
}

// Between the middles of the spots greys change evenly.
void PrintLevels::spread(const std::vector<int>& greys, int y, std::span<uint8_t> row) const {
    const int above = std::clamp((2 * y - side) / (2 * side), 0, down - 1), below = std::min(above + 1, down - 1);
    const int share = std::clamp(2 * (y - above * side) - side, 0, 2 * side);
    inFastestForm([=, this, upper = &greys[size_t(above * across)], lower = &greys[size_t(below * across)]] {
        std::vector<int> middles(static_cast<size_t>(across));
        for (size_t i = 0; i < middles.size(); ++i)
            middles[i] = int((upper[i] * (2 * side - share) + lower[i] * share) * double(wholeGrey) / (2 * side));
        fillBetween(middles, side, row);
    });
}

}
