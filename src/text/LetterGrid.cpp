#include "text/LetterGrid.h"

#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

// Pieces that stand free, by their middles.
struct Middles {
    std::vector<float> letters, marks;
    size_t dashes = 0; // stand in the middle of their places in any typeface
};

// Pieces wider than a letter hold several.
Middles middlesOf(const ScanFragment* first, int letterWidth, int letterHeight) {
    Middles middles;
    const auto take = [&](const Box& piece) {
        if (4 * Box_Width(piece) > 5 * letterWidth) return;
        const float middle = float(piece.left + piece.right) / 2;
        if (2 * Box_Height(piece) >= letterHeight)
            middles.letters.push_back(middle);
        else if (Box_Width(piece) > Box_Height(piece))
            ++middles.dashes;
        else
            middles.marks.push_back(middle);
    };
    Box piece = first->box;
    for (const ScanFragment* fragment = first->next; fragment; fragment = fragment->next) {
        if (fragment->box.left <= piece.right) {
            Box_Union(piece, fragment->box);
            continue;
        }
        take(piece);
        piece = fragment->box;
    }
    take(piece);
    return middles;
}

struct Fit {
    double share, phase; // how evenly the middles lie, from 0 to 1, and where: parts of a turn
};

Fit fit(const std::vector<float>& middles, double pitch) {
    double x = 0, y = 0;
    for (const float middle : middles) {
        const double angle = 2 * std::numbers::pi * middle / pitch;
        x += std::cos(angle);
        y += std::sin(angle);
    }
    return {std::hypot(x, y) / double(middles.size()), std::atan2(y, x) / (2 * std::numbers::pi)};
}

// Whether the share may be as high, told in a small part of the time.
bool mayReach(double share, const std::vector<float>& middles, double pitch) {
    constexpr double roughness = 0.013; // half a step of the directions is 0.0123
    constexpr int steps = 256;
    struct Direction {
        float x, y;
    };
    static const std::array<Direction, steps> directions = [] {
        std::array<Direction, steps> all;
        for (int step = 0; step < steps; ++step) {
            const double angle = 2 * std::numbers::pi * (step + 0.5) / steps;
            all[size_t(step)] = {float(std::cos(angle)), float(std::sin(angle))};
        }
        return all;
    }();
    const float stepsPerColumn = float(steps / pitch);
    float x = 0, y = 0;
    const float mayLose = float((1 - share + roughness) * double(middles.size()));
    for (auto middle = middles.begin(); middle != middles.end();) {
        const auto end = middle + std::min(std::ssize(middles) / 3 + 1, middles.end() - middle);
        for (; middle != end; ++middle) {
            const Direction& direction = directions[unsigned(int(*middle * stepsPerColumn)) % steps];
            x += direction.x;
            y += direction.y;
        }
        if (float(end - middles.begin()) - std::sqrt(x * x + y * y) > mayLose) return false;
    }
    return true;
}

LetterGrid gridOf(double pitch, const Fit& fit) { return {float(pitch), float((fit.phase - 0.5) * pitch)}; }

// A short line shows only where the places of its neighbour's pitch start.
LetterGrid gridLike(const LetterGrid& neighbour, const std::vector<float>& middles) {
    constexpr size_t fewest = 4;
    constexpr double evenly = 0.9;
    if (!neighbour || middles.size() < fewest) return {};
    const Fit found = fit(middles, neighbour.pitch);
    return found.share < evenly ? LetterGrid{} : gridOf(neighbour.pitch, found);
}

// Figures are as wide as each other in any typeface, and so may be a comma with the space behind it. But then all such
// marks stand at the left of their places. A word that a line repeats may fill all places with the space behind it: no
// word is as long as that line.
bool hidesSpaces(const LetterGrid& grid, const Middles& middles) {
    constexpr size_t fewest = 3, longestWord = 40;
    const auto& [letters, marks, dashes] = middles;
    const auto standsLeft = [&](float mark) {
        const float place = (mark - grid.start) / grid.pitch;
        return place - std::floor(place) < 0.4f;
    };
    if (marks.size() >= fewest && std::ranges::all_of(marks, standsLeft)) return true;
    const float places = (letters.back() - letters.front()) / grid.pitch;
    return letters.size() > longestWord && 20 * float(letters.size() + marks.size() + dashes) > 19 * places;
}

LetterGrid gridUnder(const std::vector<float>& middles, int letterWidth) {
    constexpr size_t fewest = 16;
    constexpr double evenly = 0.78; // lines of proportional print reach 0.73
    if (middles.size() < fewest) return {};
    const auto [first, last] = std::ranges::minmax(middles);
    const double length = std::max(last - first, 1.0f);
    double bestPitch = 0;
    Fit best{0, 0};
    // Neighbouring trials differ by a tenth of a place at the line's end.
    for (double pitch = 0.95 * letterWidth; pitch < 2.0 * letterWidth; pitch += 0.1 * pitch * pitch / length) {
        if (!mayReach(std::max(evenly, best.share), middles, pitch)) continue;
        const Fit tried = fit(middles, pitch);
        if (tried.share <= best.share) continue;
        best = tried;
        bestPitch = pitch;
    }
    // A few letters may lie evenly by chance.
    const bool isEven = best.share >= evenly && best.share * best.share * double(middles.size()) >= double(fewest);
    return isEven ? gridOf(bestPitch, best) : LetterGrid{};
}

} // namespace

void LinesAbove::addShort(const std::vector<float>& middles, int letterWidth) {
    constexpr size_t enough = 100;
    const float near = float(letterWidth) / 4;
    for (const float letter : middles)
        if (letters.size() < enough &&
            std::ranges::none_of(letters, [=](float other) { return std::abs(letter - other) < near; }))
            letters.push_back(letter);
}

LetterGrid Ln_FindLetterGrid(const ScanFragment* first, int letterWidth, int letterHeight, LinesAbove* above) {
    constexpr size_t most = 200; // more are noise
    constexpr int narrowest = 6;
    const Middles found = middlesOf(first, letterWidth, letterHeight);
    if (letterWidth < narrowest || found.letters.size() > most) return {};
    LetterGrid grid = gridUnder(found.letters, letterWidth);
    if (grid && hidesSpaces(grid, found)) return {};
    if (!above) return grid;
    if (!grid) grid = gridLike(above->grid, found.letters);
    if (!grid) {
        above->addShort(found.letters, letterWidth);
        grid = gridLike(gridUnder(above->letters, letterWidth), found.letters);
    }
    if (grid) above->grid = grid;
    return grid;
}
