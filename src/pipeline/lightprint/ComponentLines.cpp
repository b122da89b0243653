/*
 * Sorts components into those that stand in lines of print and the rest. Chains of neighbours come
 * from Ccr_FindNeighbours; each is tested by the feet of its members, and one that passes goes to
 * the caller's judge, which picks the members that count. A chain that fails is split and its
 * parts are tested again, until they pass, get too short or have used up their partings. The
 * results point to the caller's components and own nothing.
 */
#include "pipeline/lightprint/ComponentNeighbours.h"

#include "imaging/Median.h"

#include <cmath>
#include <cstdlib>

namespace {

// Where the components of a chain stand, from the foot of the first one
struct Feet {
    std::vector<int> heights, x, y;
    int medianHeight, medianY;

    Feet(std::span<const int> members, const ComponentList& components) {
        const CcrComponent& first = *components[members[0]];
        for (const int member : members) {
            const CcrComponent& box = *components[member];
            heights.push_back(box.height);
            x.push_back(box.left + box.width / 2 - first.left);
            // Lower edges are compared, because letters of different height share a base line. The
            // first member stands at 0.
            y.push_back(box.top + box.height - first.top - first.height);
        }
        medianHeight = medianOf(heights);
        medianY = medianOf(y);
    }

    // The one furthest from the line, if it is further than a letter's height
    std::optional<size_t> outlier() const {
        std::optional<size_t> worst;
        // Starting from the median height makes it the threshold. Of equally distant members the
        // first one wins.
        int furthest = medianHeight;
        for (size_t i = 0; i < y.size(); i++) {
            const int distance = std::abs(y[i] - medianY);
            if (distance <= furthest) continue;
            furthest = distance;
            worst = i;
        }
        return worst;
    }

    // Dots, dashes and quotes do not count, but small letters among tall ones. A tilt of 0 asks for a level line.
    bool areInLine(float greatestTilt) const {
        float count = 0, sumX = 0, sumY = 0, sumXY = 0, sumXX = 0, sumYY = 0;
        for (size_t i = 0; i < y.size(); i++) {
            // Leaves out what is lower than 5/8 of the median: at a median of 16, heights below
            // 10.
            if (8 * heights[i] < 5 * medianHeight) continue;
            count++;
            sumX += float(x[i]);
            sumY += float(y[i]);
            sumXY += float(x[i] * y[i]);
            sumXX += float(x[i] * x[i]);
            sumYY += float(y[i] * y[i]);
        }
        // At least two thirds of all members must be tall enough to count.
        if (count < 2 || 3 * count < 2 * float(y.size())) return false;
        // The limit for the mean squared deviation, a quarter of the median height squared: a
        // height of 16 allows 4 * 4 = 16.
        const float limit = float(medianHeight * medianHeight / 16);
        // The level test takes the variance around the mean height of the feet. The outlier test
        // beside it looks at the small members too.
        if ((sumYY - sumY * sumY / count) / count < limit && !outlier()) return true;

        const float rise = count * sumXY - sumX * sumY, run = count * sumXX - sumX * sumX;
        // A tilted line needs at least five counted members. If run is 0, the last comparison
        // always holds, so the division below is never reached with it.
        if (greatestTilt <= 0 || count <= 4 || std::abs(rise) >= std::abs(run * greatestTilt)) return false;
        const float slope = rise / run, start = (sumXX * sumY - sumXY * sumX) / run;
        // The mean squared distance from the line of least squares, measured vertically.
        return std::abs((sumYY - slope * sumXY - start * sumY) / count) < limit;
    }
};

class LineFitting {
public:
    LineFitting(const ComponentList& components, const NeighbourTable& table, const LineJudge& judge)
        : components_(components), table_(table), judge_(judge) {}

    // A chain that is no line is parted between columns, whose heads may stand at heights of their own, else at its
    // worst member. The parts beside that one must be level, and may be parted once more.
    void fit(std::span<const int> chain, float greatestTilt, int partings = 2) {
        const Feet feet(chain, components_);
        if (feet.areInLine(greatestTilt)) {
            const LineMembers judged = judge_({chain, feet.medianHeight, components_, table_});
            take(judged.inLine, found.inLines);
            take(judged.others, found.others);
        } else if (const size_t column = startOfColumn(chain, feet.medianHeight)) {
            // Parting at a column costs none of the partings and keeps the tilt. It comes to an
            // end because both parts are shorter than the chain.
            fitPart(chain.first(column), greatestTilt, partings);
            fitPart(chain.subspan(column), greatestTilt, partings);
        } else if (partings == 0) {
            take(chain, found.others);
        } else {
            // Without an outlier the first member is given up, so that the chain shrinks in any
            // case.
            const size_t worst = feet.outlier().value_or(0);
            take(chain.subspan(worst, 1), found.others);
            fitPart(chain.first(worst), 0, partings - 1);
            fitPart(chain.subspan(worst + 1), 0, partings - 1);
        }
    }

    void take(std::span<const int> members, ComponentList& list) {
        for (const int member : members) list.push_back(components_[member]);
    }

    ComponentsInLines found;

private:
    void fitPart(std::span<const int> part, float greatestTilt, int partings) {
        constexpr size_t shortestLine = 4;
        if (part.size() < shortestLine)
            take(part, found.others);
        else
            fit(part, greatestTilt, partings);
    }

    // The second one. 0: there is but one.
    size_t startOfColumn(std::span<const int> chain, int medianHeight) const {
        for (size_t i = 1; i < chain.size(); i++) {
            const CcrComponent &before = *components_[chain[i - 1]], &next = *components_[chain[i]];
            // A gap of more than one and a half median heights starts a column: at a height of 20,
            // more than 30.
            if (2 * (next.left - before.left - before.width) > 3 * medianHeight) return i;
        }
        return 0;
    }

    const ComponentList& components_;
    const NeighbourTable& table_;
    const LineJudge& judge_;
};

} // namespace

ComponentsInLines Ccr_AnalyseNeighbours(const ComponentList& components, const Resolution& resolution,
                                        const LineJudge& judge) {
    constexpr size_t longestLine = 199;
    // The tilt is counted in pixels, so unequal resolutions change it: 200 across and 100 down
    // give 0.055.
    const float greatestTilt = 0.11f * float(resolution.y) / float(resolution.x);
    const NeighbourTable table = Ccr_FindNeighbours(components, resolution);
    LineFitting fitting(components, table, judge);
    for (const std::vector<int>& chain : table.chains) {
        // Single components and overlong chains are not judged at all.
        if (chain.size() < 2 || chain.size() > longestLine)
            fitting.take(chain, fitting.found.others);
        else
            fitting.fit(chain, greatestTilt);
    }
    // A member is not moved implicitly on return, so this saves copying both lists.
    return std::move(fitting.found);
}
