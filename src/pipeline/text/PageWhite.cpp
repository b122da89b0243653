#include "pipeline/text/PageWhite.h"

#include "engine/PageGeometry.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/PagePieces.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/text/InkGrid.h"
#include "pipeline/text/PrintLines.h"
#include "repair/PrintedLetters.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <optional>
#include <span>
#include <tuple>

namespace {

// Adds up, from band to band, how much likelier each place is in a lane than in a text. The best sums are lanes.
class LaneSearch {
public:
    LaneSearch(const InkGrid& inkGrid, const InkGrid& pictureGrid)
        : grid(inkGrid), pictures(pictureGrid), places(size_t(grid.width) * size_t(grid.height)) {
        for (int band = 0; band < grid.height; band++) lookAt(band);
        weigh();
    }

    std::vector<WhiteLane> run() {
        std::vector<Step> ends; // in white: below a lane its sum lasts, perhaps over most of a page
        for (int band = 0; band < grid.height; band++)
            for (int cell = reach; cell < grid.width - reach; cell++)
                if (addUp(band, cell) >= leastSum && at({band, cell}).kind >= White) ends.push_back({band, cell});
        std::ranges::sort(ends, {}, [&](const Step& end) { return std::tuple(-at(end).sum, end.band, end.cell); });
        std::vector<WhiteLane> lanes;
        for (const Step& end : ends)
            if (std::optional<Steps> steps = stepsTo(end)) lanes.push_back(laneAlong(*steps, at(end).sum / leastSum));
        return lanes;
    }

private:
    static constexpr int reach = 3; // a lane has so many cells on either side of its middle, at least

    // With print in it, a little of it, print on one side only, on both sides; from there on, a kind for each width
    enum Kind : int8_t { Crossed, Touched, Open, White, kinds = White + 5 };
    static constexpr Kind widestBlank = Kind(White + 2);

    struct Place {
        float sum = 0; // of the lane that ends here
        Kind kind = Open;
        int8_t from = 0;  // where it stands in the band above, from here
        int8_t width = 0; // of white, in cells
        bool isTaken = false;
    };
    struct Step {
        int band, cell;
    };
    using Steps = std::vector<Step>;

    Place& at(const Step& step) { return places[size_t(step.band) * size_t(grid.width) + size_t(step.cell)]; }

    void lookAt(int band) {
        constexpr int letter = InkGrid::cellsOfLetter, far = 6 * letter;
        std::vector<int> before(size_t(grid.width)), behind(size_t(grid.width)); // to the nearest ink
        for (int cell = 0, distance = far; cell < grid.width; cell++)
            before[size_t(cell)] = distance = grid.hasInk(band, cell) ? 0 : distance + 1;
        for (int cell = grid.width - 1, distance = far; cell >= 0; cell--)
            behind[size_t(cell)] = distance = grid.hasInk(band, cell) ? 0 : distance + 1;
        int ink = grid.countInk(band, 0, 2 * reach - 1);
        for (int cell = reach; cell < grid.width - reach; cell++) {
            ink += grid.hasInk(band, cell + reach);
            const auto [near, other] = std::minmax(before[size_t(cell - reach)], behind[size_t(cell + reach)]);
            Place& place = at({band, cell});
            if (ink > reach) {
                place.kind = Crossed;
            } else if (near <= letter && other <= far) {
                place.kind = ink == reach ? Touched : whiteOf(near + other);
                place.width = int8_t(2 * reach + near + other);
            }
            ink -= grid.hasInk(band, cell - reach);
        }
    }

    // Thin strokes, and letters that two bands share, leave no more ink than the rim of a line does, so that words may
    // pass for white. A lane has cells beside each other without any ink. weigh() counts such words as white: the less
    // of it there is, the more a few blanks below each other count.
    bool hasWhite(int band, int middle) const {
        constexpr int least = 2;
        int white = 0;
        for (int cell = middle - reach; cell <= middle + reach && white < least; cell++)
            white = grid.isWhite(band, cell) ? white + 1 : 0;
        return white == least;
    }

    // Each kind is about half as wide again as the one before.
    static Kind whiteOf(int cellsBeyond) {
        const int doublings = std::bit_width(unsigned(cellsBeyond / reach)) - 1;
        return Kind(std::clamp<int>(White + doublings, White, kinds - 1));
    }

    void weigh() {
        std::array<int, kinds> counts{};
        for (const Place& place : places) counts[size_t(place.kind)]++;
        const double print = std::max(int(places.size()) - counts[Open], 1);
        constexpr int ways = 2; // a lane may lean
        int asWide = 0;
        for (size_t kind = kinds - 1; kind >= White; kind--) {
            asWide += counts[kind];
            weights[kind] = float(-std::log(ways * std::clamp(asWide / print, 0.01, 0.3)));
        }
        leastSum = float(3 + std::log(print));
    }

    float addUp(int band, int cell) {
        Place& here = at({band, cell});
        if (here.kind >= White && !hasWhite(band, cell)) here.kind = Crossed;
        if (band > 0)
            for (const int from : {0, -1, 1})
                if (const float sum = at({band - 1, cell + from}).sum; sum > here.sum)
                    here.sum = sum, here.from = int8_t(from);
        return here.sum = std::max(here.sum + weights[size_t(here.kind)], 0.F);
    }

    // From top to bottom. None for a part of a better lane.
    std::optional<Steps> stepsTo(Step step) {
        Steps steps;
        for (bool isFirst = false; !isFirst; step = {step.band - 1, step.cell + at(step).from}) {
            if (at(step).isTaken) return std::nullopt;
            steps.push_back(step);
            isFirst = at(step).sum <= weights[size_t(at(step).kind)] || step.band == 0;
        }
        const auto isWhite = [&](const Step& step) { return at(step).kind >= White; };
        crossBlanks(steps);
        for (const int down : {-1, 1}) {
            endBeforeLinesAcross(steps);
            endBeforeBlanks(steps);
            if (std::ranges::none_of(steps, isWhite)) return std::nullopt;
            goOn(steps, down);
            if (down < 0) std::ranges::reverse(steps);
        }
        return steps;
    }

    // Lines across the lane, between white rows, may have some blanks just there, which are narrower than the lane.
    void crossBlanks(const Steps& steps) {
        const auto isOpen = [&](const Step& step) { return at(step).kind == Open; };
        const int usual = whiteAt(steps, 2, &Place::kind);
        for (auto end = steps.begin(); end != steps.end();) {
            const auto block = std::find_if_not(end, steps.end(), isOpen);
            end = std::find_if(block, steps.end(), isOpen);
            float likely = 0;
            int wider = 0;
            for (auto step = block; step != end; step++) {
                const Kind kind = at(*step).kind;
                likely += weights[size_t(kind)];
                if (kind >= White) wider += kind >= usual - 1 ? 1 : -1;
            }
            if (likely < 1 && wider < 0)
                for (auto step = block; step != end; step++) at(*step).kind = Crossed;
        }
    }

    // Such lines may also stand close above or below it. Few lines of its columns touch it, so that two tell its end.
    void endBeforeLinesAcross(Steps& steps) {
        constexpr int lineOfColumn = 3;
        // Narrower white is a blank. Lines across may be so many of the steps that the narrowest ones tell little.
        const int least = 9 * whiteAt(steps, 5, &Place::width) / 10;
        int across = 0, most = 0;
        auto end = steps.end();
        for (auto step = end; step != steps.begin() && across > most - 2 * lineOfColumn;) {
            const Place& here = at(*--step);
            const bool isLane = here.kind >= White && here.width >= least;
            if (here.kind != Open) across += isLane ? -lineOfColumn : 1;
            if (across > most) most = across, end = step;
        }
        steps.erase(end, steps.end());
    }

    // Beyond white rows, lines across may have blanks just there, as if the lane went on. There is less white in these
    // than between the columns, whose lines end at one edge, and not in so many lines that it can be no chance.
    void endBeforeBlanks(Steps& steps) {
        constexpr float chance = 1.5F;
        constexpr int fewestLines = 4;
        const auto countWhite = [&](const Steps& lines, int narrowest) {
            return std::ranges::count_if(
                lines, [&](const Step& line) { return at(line).kind >= White && at(line).width >= narrowest; });
        };
        float evidence = 0;
        auto end = steps.end();
        for (auto step = end; step != steps.begin() && evidence < chance * leastSum;) {
            const Kind kind = at(*--step).kind;
            if (kind != Open) {
                evidence += std::max(weights[size_t(kind)], 0.F);
                continue;
            }
            const Steps columns(steps.begin(), step), beyond(step, steps.end());
            const auto blanks = countWhite(beyond, 0);
            const int narrow = whiteAt(columns, 8, &Place::width);
            if (blanks > 0 && 4 * countWhite(beyond, narrow - narrow / 10) <= blanks &&
                countWhite(columns, 0) >= fewestLines)
                end = step;
        }
        steps.erase(end, steps.end());
    }

    // How wide the white is in one line of so many at most
    template<class Width> int whiteAt(const Steps& steps, int oneIn, Width Place::*width) {
        std::vector<int> white;
        for (const Step& step : steps)
            if (at(step).kind >= White) white.push_back(at(step).*width);
        const auto place = white.begin() + std::ssize(white) / oneIn;
        std::ranges::nth_element(white, place);
        return white.empty() ? 0 : *place;
    }

    // The white goes on where one column ends early.
    void goOn(Steps& steps, int down) {
        while (true) {
            const int band = steps.back().band + down, cell = steps.back().cell;
            if (band < 0 || band >= grid.height) return;
            const auto isOpen = [&](int aside) { return at({band, cell + aside}).kind == Open; };
            constexpr std::array ways{0, -1, 1};
            const auto way = std::ranges::find_if(ways, isOpen);
            if (way == ways.end() || cell + *way < reach || cell + *way >= grid.width - reach) return;
            steps.push_back({band, cell + *way});
        }
    }

    WhiteLane laneAlong(const Steps& steps, float evidence) {
        WhiteLane lane{.evidence = evidence, .isNarrow = whiteAt(steps, 3, &Place::kind) <= widestBlank};
        std::vector<int> before, behind;    // how full the lines are
        int longBefore = 0, longBehind = 0; // how many of them are longer than labels
        for (size_t i = 0; i < steps.size(); i++) {
            const auto& [band, cell] = steps[i];
            int first = cell - reach, last = cell + reach;
            while (first < cell && grid.hasInk(band, first)) first++;
            while (last > cell && grid.hasInk(band, last)) last--;
            if (at(steps[i]).kind != Crossed || isCutLine(steps, i))
                lane.parts.push_back(grid.boxOf(band, first, last));
            if (at(steps[i]).kind >= White) {
                while (first > 0 && !grid.hasInk(band, first - 1)) first--;
                while (last + 1 < grid.width && !grid.hasInk(band, last + 1)) last++;
                addFill(before, band, printBeyond(band, first - 1, -1) + 1 - widthOfText);
                addFill(behind, band, printBeyond(band, last + 1, 1));
                longBefore += grid.countInk(band, first - 2 * longestLabel, first - longestLabel) > 0;
                longBehind += grid.countInk(band, last + longestLabel, last + 2 * longestLabel) > 0;
            }
            for (int near = std::max(first - reach, 0); near <= std::min(last + reach, grid.width - 1); near++)
                at({band, near}).isTaken = true;
        }
        lane.box = boxAround(lane.parts);
        lane.isBesideLabels = 8 * std::min(longBefore, longBehind) < std::ssize(before);
        if (!before.empty() && !behind.empty())
            lane.fill = 100 * std::min(medianOf(before), medianOf(behind)) / widthOfText;
        return lane;
    }

    // Where it begins if this is the side of a frame
    int printBeyond(int band, int cell, int step) const {
        if (cell < 0 || cell >= grid.width || !grid.isFull(band, cell)) return cell;
        const auto isOnPage = [&] { return cell >= 0 && cell < grid.width; };
        while (isOnPage() && grid.isFull(band, cell)) cell += step;
        while (isOnPage() && !grid.hasInk(band, cell)) cell += step;
        return cell;
    }

    // A picture in a column tells nothing of its lines.
    void addFill(std::vector<int>& fills, int band, int first) const {
        const int last = first + widthOfText - 1;
        if (pictures.countInk(band, first, last) == 0) fills.push_back(grid.countInk(band, first, last));
    }

    // One that is too long, between lines that are not. A headline over both columns has white above or below it.
    bool isCutLine(const Steps& steps, size_t line) {
        const auto isCrossed = [&](const Step& step) { return at(step).kind == Crossed; };
        const auto here = steps.begin() + ptrdiff_t(line);
        const auto above = std::find_if_not(std::reverse_iterator(here), steps.rend(), isCrossed);
        const auto below = std::find_if_not(here, steps.end(), isCrossed);
        constexpr int mostBands = 2; // that a line reaches into
        return above != steps.rend() && below != steps.end() && below - above.base() <= mostBands &&
               at(*above).kind != Open && at(*below).kind != Open;
    }

    static constexpr int widthOfText = 12 * InkGrid::cellsOfLetter;
    static constexpr int longestLabel = 16 * InkGrid::cellsOfLetter; // in wide letters

    const InkGrid &grid, &pictures;
    std::vector<Place> places;
    std::array<float, kinds> weights{-6, -2};
    float leastSum = 0;
};

constexpr int leastEvidence = 125, leastWhereExpected = 75; // in percent of the least for a lane

// The more print stands beside a lane, the less of its evidence is chance.
float evidenceFor(const WhiteLane& lane) { return lane.evidence * float(lane.fill); }

// Columns of a page are as wide as each other, so that gutters at equal distances speak for each other: two of them
// tell where the next one is. White in the middle of a wide column, too, is as far from both its gutters, but less sure
// than they are.
bool isExpected(const WhiteLane& lane, std::span<const WhiteLane* const> gutters) {
    const auto evidence = [](const WhiteLane& one) { return std::min(evidenceFor(one), float(leastEvidence)); };
    const int place = centreColumn(lane.box), slack = Box_Height(lane.parts[0]);
    constexpr int narrowestText = 10; // in steps from line to line; columns of a table may be narrower
    const int least = 2 * leastEvidence + (lane.isNarrow ? leastWhereExpected : leastEvidence);
    for (const WhiteLane* next : gutters)
        for (const WhiteLane* other : gutters) {
            if (next == other || next == &lane || other == &lane) continue;
            const int before = centreColumn(next->box) - place, behind = centreColumn(other->box) - place;
            if (std::abs(before) < narrowestText * slack) continue;
            const bool isNext = std::abs(2 * before - behind) <= slack;
            const bool isBetween = std::abs(before + behind) <= slack && evidence(lane) >= evidence(*next);
            if ((isNext || isBetween) && evidence(lane) + evidence(*next) + evidence(*other) >= least) return true;
        }
    return false;
}

} // namespace

std::vector<WhiteLane> findWhiteLanes(const Bitmap& page, const Bitmap& pictures) {
    constexpr int smallest = 7;
    const Bitmap print = without(page, pictures);
    std::vector<Box> pieces;
    forEachPieceOnPage(imageRows(print), [&](const FoundComponent& piece) {
        pieces.push_back(boxOf(piece));
        return 0;
    });
    const int letterHeight = usualHeight(PrintedLetters{.boxes = pieces});
    if (letterHeight < smallest) return {};
    constexpr int mostCells = 8'000'000; // more are no page of print, but a vast one of specks
    const InkGrid grid(print, pieces, letterHeight);
    if (int64_t(grid.width) * grid.height > mostCells) return {};
    return LaneSearch(grid, InkGrid(pictures, {}, letterHeight)).run();
}

std::vector<WhiteLane> guttersAmong(const std::vector<WhiteLane>& lanes) {
    constexpr int leastFill = 25, leastBesidePrices = 10;
    constexpr int narrowestColumn = 4; // in steps from line to line
    std::vector<const WhiteLane*> likely;
    for (auto lane = lanes.begin(); lane != lanes.end(); lane++) {
        const auto isNear = [&](const WhiteLane& other) {
            return sharedRows(other.box, lane->box) > 0 && std::abs(centreColumn(other.box) - centreColumn(lane->box)) <
                                                               narrowestColumn * Box_Height(lane->parts[0]);
        };
        // Lines that begin alike have white on both sides of a word.
        const auto isBesideWord = [&](const WhiteLane& other) {
            return isNear(other) && 2 * evidenceFor(other) > evidenceFor(*lane);
        };
        if (lane->fill >= leastBesidePrices && evidenceFor(*lane) >= leastWhereExpected &&
            std::none_of(lanes.begin(), lane, isNear) && std::none_of(lane + 1, lanes.end(), isBesideWord))
            likely.push_back(&*lane);
    }
    constexpr size_t mostColumns = 50;
    const std::span best = std::span(likely).first(std::min(likely.size(), mostColumns));
    // Wide white parts the columns of a table, too, but these are more than two.
    const bool isOnlyOne = std::ranges::count_if(lanes, [](const WhiteLane& lane) {
                               return evidenceFor(lane) >= leastWhereExpected;
                           }) == 1;
    std::vector<WhiteLane> gutters;
    for (const WhiteLane* lane : likely) {
        const bool isSure = !lane->isBesideLabels && lane->fill >= leastFill && (lane->isNarrow || isOnlyOne) &&
                            evidenceFor(*lane) >= (lane->isNarrow ? 1 : 2) * leastEvidence;
        if (isSure || isExpected(*lane, best)) gutters.push_back(*lane);
    }
    return gutters;
}

WhiteLane uncrossedLane(const Box& white) {
    WhiteLane lane{.box = white, .isNarrow = true};
    const int line = Eng_Page().yDpi / 8;
    for (Box part = white; part.top <= white.bottom; part.top += line) {
        part.bottom = std::min(part.top + line - 1, white.bottom);
        lane.parts.push_back(part);
    }
    return lane;
}

bool runsBetween(const WhiteLane& lane, const Box& a, const Box& b) {
    const auto& [left, right] =
        std::minmax(a, b, [](const Box& one, const Box& other) { return centreColumn(one) < centreColumn(other); });
    const int row = (std::max(a.top, b.top) + std::min(a.bottom, b.bottom)) / 2;
    return std::ranges::any_of(lane.parts, [&](const Box& white) {
        const int slack = Box_Height(white); // dirt beside a text may belong to it
        return white.top <= row && row <= white.bottom && left.right - slack < centreColumn(white) &&
               centreColumn(white) < right.left + slack;
    });
}
