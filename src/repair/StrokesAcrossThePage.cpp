#include "imaging/Median.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/Box.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cstdlib>

using hostara::BitImage;

namespace {

bool isInk(const BitImage& image, Point at) {
    return at.x >= 0 && at.y >= 0 && at.x < image.width && at.y < image.height &&
           Bm_TestBit(&image.rows[size_t(at.y) * size_t(image.bytesPerRow)], at.x);
}

// A straight way over the page, in steps of a pixel down or to the right, whichever goes further
class Way {
public:
    Way(Point from, Point to) : first(from), last(to), isDown(std::abs(to.y - from.y) >= std::abs(to.x - from.x)) {
        if (isDown ? last.y < first.y : last.x < first.x) std::swap(first, last);
    }

    int length() const { return isDown ? last.y - first.y : last.x - first.x; }

    // Up to a degree or so
    bool isLevel() const { return 50 * std::min(std::abs(last.x - first.x), std::abs(last.y - first.y)) < length(); }

    // Steps may lead beyond both ends. Aside is to the right of a way down, and below one to the right.
    Point at(int step, int aside) const {
        const auto between = [&](int from, int to) { return from + int(int64_t(to - from) * step / length()); };
        return isDown ? Point{between(first.x, last.x) + aside, first.y + step}
                      : Point{first.x + step, between(first.y, last.y) + aside};
    }

private:
    Point first, last;
    bool isDown;
};

// The ink on a step of a way, from one place aside of it to another
struct Cut {
    int step, first, last;
    int width() const { return last - first + 1; }
};

class StrokeSearch {
public:
    explicit StrokeSearch(const BitImage& searched)
        : image(searched), thickest(std::max(searched.xDpi / 20, 2)), margin(std::max(searched.xDpi / 6, 1)) {}

    bool hasRoom() const { return std::min(image.width, image.height) > 4 * margin; }

    // Where strokes may come in from the edges of the sheet, which lean when it was turned
    std::vector<Point> ends(double tilt) const {
        std::vector<Point> found;
        const int right = image.width - 1, bottom = image.height - 1;
        const auto down = [=](int x) { return int(tilt * (x - right / 2)); };
        const auto aside = [=](int y) { return int(tilt * (bottom / 2 - y)); };
        for (const int depth : {margin / 5, margin / 2}) {
            addEnds(found, right, depth, [=](int x, int in) { return Point{x, in + std::max(down(x), 0)}; });
            addEnds(found, right, depth, [=](int x, int in) { return Point{x, bottom - in + std::min(down(x), 0)}; });
            addEnds(found, bottom, depth, [=](int y, int in) { return Point{in + std::max(aside(y), 0), y}; });
            addEnds(found, bottom, depth, [=](int y, int in) { return Point{right - in + std::min(aside(y), 0), y}; });
        }
        return found;
    }

    // A few looks rule out most ways.
    bool mayFollow(const Way& way) const { return !isAlongEdge(way) && hasInkOn(way); }

    // The ink of the stroke between two ends, if there is one, without that of letters that it crosses
    std::vector<Point> strokeOn(const Way& way) const {
        const std::vector<Cut> cuts = cutsAlong(way);
        std::vector<Point> ink;
        int steady = 0, crossings = 0;
        Cut stroke{};
        for (size_t i = 0; i < cuts.size(); ++i) {
            if (i % 16 == 0) stroke = usualNear(cuts, i);
            const Cut& cut = cuts[i];
            const int left = stroke.first - cut.first, right = cut.last - stroke.last;
            steady += std::max(std::abs(left), std::abs(right)) <= 1 && 3 * stroke.width() <= 2 * thickest;
            crossings += 2 * cut.width() > thickest;
            const Cut part = partOfStroke(cuts, i, stroke);
            for (int aside = part.first; aside <= part.last; ++aside) ink.push_back(way.at(cut.step, aside));
        }
        // Letters and specks come to a fifth of the way by chance, and what swerves much would leave crumbs.
        const bool isStroke = 4 * steady >= way.length() && 5 * steady >= 3 * (int(cuts.size()) - crossings);
        // The fold of a book keeps the page apart from what is seen of the next one. It does not lean, and
        // crosses no letters.
        const int middle = way.at(way.length() / 2, 0).x;
        const bool isFold =
            way.isLevel() && 500 * crossings < way.length() && 3 * std::min(middle, image.width - middle) < image.width;
        return isStroke && !isFold && leavesPrint(way) ? ink : std::vector<Point>();
    }

private:
    // The place is so many pixels in from the edge.
    void addEnds(std::vector<Point>& found, int length, int depth, auto placeAt) const {
        constexpr size_t most = 12; // more is print, or dirt
        const size_t before = found.size();
        const auto widthOfBed = [&](int step) {
            const int first = margin / 10, last = 6 * margin;
            int in = first;
            while (in < last && isInk(image, placeAt(step, in))) ++in;
            return in - first;
        };
        const auto endAt = [&](int step) { // a stroke goes on from the dark bed of a scanner, its surroundings do not
            return placeAt(step, depth + std::min(widthOfBed(step - thickest), widthOfBed(step + thickest)));
        };
        for (int step = 0, run = 0; step <= length; ++step) {
            if (isInk(image, endAt(step))) {
                ++run;
                continue;
            }
            if (run > 0 && run <= thickest) found.push_back(endAt(step - 1 - run / 2));
            run = 0;
        }
        if (found.size() - before > most) found.resize(before);
    }

    // There a stroke touches no print.
    bool isAlongEdge(const Way& way) const {
        const Point from = way.at(0, 0), to = way.at(way.length(), 0);
        return std::max(from.x, to.x) <= margin || std::max(from.y, to.y) <= margin ||
               std::min(from.x, to.x) >= image.width - margin || std::min(from.y, to.y) >= image.height - margin;
    }

    // Streaks may be faint, but they are not askew. Halfway from one streak to the next there is no ink.
    bool hasInkOn(const Way& way) const {
        constexpr int looks = 40;
        const int mostMisses = way.isLevel() ? 3 * looks / 4 : looks / 2;
        const auto isInked = [&](int first, int length) {
            int misses = 0;
            for (int i = 0; i < looks && misses <= mostMisses; ++i) {
                bool isHit = false;
                for (int aside = -farthest; aside <= farthest && !isHit; ++aside)
                    isHit = isInk(image, way.at(first + length * i / looks, aside));
                misses += !isHit;
            }
            return misses <= mostMisses;
        };
        return isInked(0, way.length()) && isInked(way.length() / 4, way.length() / 2);
    }

    std::vector<Cut> cutsAlong(const Way& way) const {
        std::vector<Cut> cuts;
        for (int step = -margin, aside = 0; step <= way.length() + margin; ++step) {
            const Cut cut = cutAt(way, step, aside);
            if (cut.width() > 0) cuts.push_back(cut);
            const int middle = cut.width() > 0 && cut.width() <= thickest ? (cut.first + cut.last) / 2 : 0;
            aside = std::clamp(aside + std::clamp(middle - aside, -1, 1), -farthest, farthest);
        }
        return cuts;
    }

    // The ink next to the place aside; none: the width is 0
    Cut cutAt(const Way& way, int step, int aside) const {
        for (const int off : {0, -1, 1, -2, 2}) {
            if (!isInk(image, way.at(step, aside + off))) continue;
            Cut cut{step, aside + off, aside + off};
            while (aside - cut.first <= thickest && isInk(image, way.at(step, cut.first - 1))) --cut.first;
            while (cut.last - aside <= thickest && isInk(image, way.at(step, cut.last + 1))) ++cut.last;
            return cut;
        }
        return {step, 0, -1};
    }

    // What goes beyond the stroke on both sides is a letter: far for some rows, or hardly but for many. Ragged edges
    // are not.
    Cut partOfStroke(const std::vector<Cut>& cuts, size_t place, const Cut& stroke) const {
        const Cut& cut = cuts[place];
        if (cut.width() <= stroke.width()) return cut;
        const auto from = cuts.begin() + ptrdiff_t(place - std::min(place, size_t(thickest / 2)));
        const auto to = cuts.begin() + ptrdiff_t(std::min(place + size_t(thickest / 2) + 1, cuts.size()));
        const bool goesOnLeft = std::all_of(from, to, [&](const Cut& near) { return near.first < stroke.first; });
        const bool goesOnRight = std::all_of(from, to, [&](const Cut& near) { return near.last > stroke.last; });
        const bool isOnBothSides = cut.first < stroke.first && cut.last > stroke.last;
        if ((isOnBothSides && cut.width() > stroke.width() + 2) || (goesOnLeft && goesOnRight))
            return {cut.step, 0, -1};
        const int rim = cut.width() <= stroke.width() + 2 ? 2 * farthest : 1;
        return {cut.step, std::max(cut.first, stroke.first - (goesOnLeft ? 0 : rim)),
                std::min(cut.last, stroke.last + (goesOnRight ? 0 : rim))};
    }

    // Over some lines, of which no letter fills half
    Cut usualNear(const std::vector<Cut>& cuts, size_t place) const {
        const size_t around = 2 * size_t(margin), from = place - std::min(place, around);
        const std::vector<Cut> near(cuts.begin() + ptrdiff_t(from),
                                    cuts.begin() + ptrdiff_t(std::min(place + around, cuts.size())));
        const int first = medianOf(near, &Cut::first);
        return {0, first, first + medianOf(near, &Cut::width) - 1};
    }

    // Rulings end with the print beside them, even where a page is cut close to it. Other streaks are no print: they go
    // on beside this one.
    bool leavesPrint(const Way& way) const {
        const auto isAlone = [&](int firstStep) {
            int ink = 0, edges = 0, looks = 0;
            for (int step = firstStep; step < firstStep + margin; step += 2)
                for (int aside = 2 * thickest; aside < 3 * margin / 2; aside += 2, looks += 2)
                    for (const int side : {-aside, aside}) {
                        const bool isHit = isInk(image, way.at(step, side));
                        ink += isHit;
                        edges += isHit != isInk(image, way.at(step + 2, side));
                    }
            return std::min(30 * ink, 60 * edges) <= looks;
        };
        return isAlone(0) && isAlone(way.length() - margin);
    }

    static constexpr int farthest = 4; // pixels that a stroke may lie aside of the straight way
    const BitImage& image;
    int thickest, margin;
};

}

std::optional<BitImage> withoutStrokesAcross(const BitImage& image, double tilt) {
    constexpr int mostFailures = 50; // more tell of ink all over the page
    if (!StrokeSearch(image).hasRoom()) return std::nullopt;
    const int shortest = std::min(image.width, image.height) / 2;
    const std::vector<Point> ends = StrokeSearch(image).ends(tilt);
    std::optional<BitImage> result;
    int failures = 0;
    for (size_t i = 0; i < ends.size(); ++i)
        for (size_t j = i + 1; j < ends.size() && failures < mostFailures; ++j) {
            const BitImage& rest = result ? *result : image;
            const Way way(ends[i], ends[j]);
            if (way.length() < shortest || !isInk(rest, ends[i]) || !isInk(rest, ends[j])) continue;
            const StrokeSearch search(rest);
            if (!search.mayFollow(way)) continue;
            const std::vector<Point> ink = search.strokeOn(way);
            failures += ink.empty();
            if (!result && !ink.empty()) result = image;
            for (const Point& at : ink)
                Bm_ClearBitRange(&result->rows[size_t(at.y) * size_t(result->bytesPerRow)], at.x, at.x);
        }
    return result;
}
