#include "fragments/ZoneSkew.h"

#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

namespace {

constexpr size_t fewestFragments = 50;
constexpr size_t fewestForSteepRise = 150;
constexpr double steepRise = 2.0;
constexpr double leastRise = 0.5;    // that letters side by side show
constexpr double widestAngle = 12.0; // of the search
constexpr double largestAngle = 7.0; // that is believed
constexpr double goldenRatio = 0.6180339887498949;

double tangentOf(double degrees) { return std::tan(degrees * std::numbers::pi / 180); }
int rounded(double value) { return int(value + 0.5); }

// Projects the fragments' boxes onto the rows, sheared by an angle. Text lines that fall into step make a few high
// peaks, and so a large sum of squares.
class ShearedProjection {
public:
    ShearedProjection(const OCR::FragmentVector& zone, const Box& zoneBox)
        : fragments(zone), box(zoneBox), margin(int((box.right - box.left) * tangentOf(widestAngle))),
          changes(box.bottom - box.top + 2 * margin + 3) {}

    uint64_t sharpness(double angle) {
        std::fill(changes.begin(), changes.end(), 0);
        const double slope = tangentOf(angle);
        for (const auto& fragment : fragments) {
            const Box& own = fragment->box;
            const int shift = rounded((own.left - box.left) * slope) + margin - box.top;
            ++changes[Box_Top(own) + shift];
            --changes[Box_Bottom(own) + shift + 1];
        }
        uint64_t sum = 0;
        int64_t height = 0;
        for (int change : changes) {
            height += change;
            sum += height * height;
        }
        return sum;
    }

private:
    const OCR::FragmentVector& fragments;
    Box box;
    int margin;
    std::vector<int> changes; // from one row to the next
};

struct Peak {
    double angle;
    uint64_t sharpness;
};

// Golden-section search.
Peak sharpestAngle(ShearedProjection& projection, double tolerance) {
    double low = -widestAngle, high = widestAngle;
    double first = high - goldenRatio * (high - low), second = low + goldenRatio * (high - low);
    uint64_t firstSharpness = projection.sharpness(first), secondSharpness = projection.sharpness(second);
    while (tolerance < high - low) {
        if (firstSharpness <= secondSharpness) {
            low = first;
            first = second;
            firstSharpness = secondSharpness;
            second = low + goldenRatio * (high - low);
            secondSharpness = projection.sharpness(second);
        } else {
            high = second;
            second = first;
            secondSharpness = firstSharpness;
            first = high - goldenRatio * (high - low);
            firstSharpness = projection.sharpness(first);
        }
    }
    return secondSharpness < firstSharpness ? Peak{first, firstSharpness} : Peak{second, secondSharpness};
}

// How much letters of one size rise to their neighbours. Empty: too few stand side by side.
std::optional<double> riseBetweenNeighbours(const OCR::FragmentVector& fragments) {
    constexpr int fewestPairs = 6;
    std::vector<double> rises;
    for (const auto& left : fragments) {
        const Box& a = left->box;
        const int height = Box_Height(a), slack = std::max(height / 6, 1);
        for (const auto& right : fragments) {
            const Box& b = right->box;
            const int top = b.top - a.top, bottom = b.bottom - a.bottom, gap = b.left - a.right;
            if (gap <= 0 || gap > height || std::abs(bottom) > slack || std::abs(top - bottom) > 1) continue;
            if (Box_Width(a) * 4 >= height) rises.push_back(double(bottom) / (centreColumn(b) - centreColumn(a)));
        }
    }
    if (rises.size() < fewestPairs) return std::nullopt;
    double sum = 0;
    for (const double rise : rises) sum += rise;
    return sum / double(rises.size());
}

// In a few lines, what stands far to the right may fall into step with the line above.
bool isContradicted(const OCR::FragmentVector& fragments, double angle) {
    if (fragments.size() >= fewestForSteepRise || std::abs(angle) < leastRise) return false;
    const std::optional<double> rise = riseBetweenNeighbours(fragments);
    return rise && 2 * std::abs(*rise + tangentOf(angle)) > std::abs(tangentOf(angle));
}

// The search may settle on a side peak; nearly straight pages are so frequent that they get a closer look.
void preferNearlyStraight(ShearedProjection& projection, Peak& best) {
    constexpr double range = 0.5, step = 0.1;
    for (double angle = -range; angle < range; angle += step) {
        const uint64_t sharpness = projection.sharpness(angle);
        if (sharpness > best.sharpness) best = {angle, sharpness};
    }
}

}

double Dk_EstimateZoneSkew(const OCR::FragmentVector& fragments) {
    const Box box = fragments.getBoundingBox();
    const int width = box.right - box.left;
    if (fragments.size() < fewestFragments || width == 0 || box.bottom == box.top) return 0;

    // Turned by this much, the far end of the zone moves by two rows.
    const double tolerance = std::atan(2.0 / width) * 180 / std::numbers::pi;
    ShearedProjection projection(fragments, box);
    Peak best = sharpestAngle(projection, tolerance);
    if (std::abs(best.angle) < tolerance || std::abs(best.angle) > largestAngle) best.angle = 0;
    if (projection.sharpness(0) >= best.sharpness) best.angle = 0;
    if (std::abs(best.angle) > 0.5) preferNearlyStraight(projection, best);
    if (best.angle > steepRise && fragments.size() < fewestForSteepRise) return 0;
    return isContradicted(fragments, best.angle) ? 0 : best.angle;
}

ZoneMeasures Dk_ZoneMeasures(const OCR::FragmentList& fragments, double angle) {
    const Box box = fragments.getBoundingBox();
    const double tangent = tangentOf(angle);
    const int rowBase = tangent >= 0 ? 1 : rounded(-tangent * box.right) + 1;
    ZoneMeasures zone{Box_Top(box), Box_Bottom(box), tangent, rowBase};
    for (const auto& fragment : fragments) {
        fragment->rowOffset = rounded(centreColumn(fragment->box) * tangent) + rowBase;
        zone.rowTop = std::min(zone.rowTop, Box_Top(fragment->box) + fragment->rowOffset);
        zone.rowBottom = std::max(zone.rowBottom, Box_Bottom(fragment->box) + fragment->rowOffset);
    }
    return zone;
}
