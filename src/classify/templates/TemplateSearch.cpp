#include "classify/templates/TemplateSearch.h"

#include "classify/networks/IntegerNetwork.h"
#include "text/Signs.h"

#include <algorithm>
#include <cstdlib>
#include <queue>

namespace {

// Where templates stand whose characters are known.
PatternGroups groupsOfKnown(const ShapeTemplates& table) {
    const size_t count = table.templates.size();
    std::vector<int> stretches;
    const auto isKnown = [](const ShapeTemplate& shape) { return Lang_CharIsKnown(shape.code); };
    for (size_t start = 0; start < count; start += PatternGroups::stretch) {
        const auto first = table.templates.begin() + ptrdiff_t(start);
        const auto last = first + ptrdiff_t(std::min<size_t>(PatternGroups::stretch, count - start));
        if (std::any_of(first, last, isKnown)) stretches.push_back(int(start) / PatternGroups::stretch);
    }
    return {table.patterns, table.allowances, std::move(stretches)};
}

// Starts anew when other characters are known than before.
SearchMemory& memoryOf(const ShapeTemplates& table) {
    SearchMemory& memory = table.memory;
    if (memory.activation == Lang_CharActivation()) return memory;
    std::array<bool, CharCode::Count> known;
    for (int code = 0; code < CharCode::Count; ++code) known[size_t(code)] = Lang_CharIsKnown(code);
    if (known != memory.known) memory = {0, known, groupsOfKnown(table), {}};
    memory.activation = Lang_CharActivation();
    return memory;
}

class TableSearch {
public:
    TableSearch(const ShapeTemplates& table, const MatchQuery& query, const SearchEffort& effort,
                std::vector<TemplateMatch>& matches)
        : table(table), query(query), effort(effort), matches(matches) {}

    void everyTemplate() {
        constexpr size_t mostAnswers = 2048;
        constexpr int usualReach = 12; // slack of the later visits, of which the last one asks again
        const int reach = effort.slack ? std::max(effort.slack, usualReach) : 0;
        SearchMemory& memory = memoryOf(table);
        const SearchMemory::Question question{query.pattern, reach};
        auto answer = memory.answers.find(question);
        if (answer == memory.answers.end()) {
            if (memory.answers.size() == mostAnswers) memory.answers.clear();
            answer = memory.answers.emplace(question, nearPatterns(memory.groups, reach)).first;
        }
        matches.reserve(matches.size() + answer->second.size());
        for (const auto& [index, distance] : answer->second) accept(index, distance);
    }

    // Goes down the likeliest branches first. Only templates in their leaves are tried.
    void likelyTemplates() {
        struct Place {
            int probability, node;
            bool operator<(const Place& other) const {
                return probability != other.probability ? probability < other.probability : node > other.node;
            }
        };
        constexpr int leastBranch = 101;
        collectInk();
        std::vector<bool> isTested(table.templates.size());
        std::priority_queue<Place> places;
        int bestLeaf = 0, leaves = 0;
        for (places.push({certain, 0}); !places.empty();) {
            const Place place = places.top();
            places.pop();
            const TemplateTreeNode& node = table.tree[place.node];
            if (!node.isLeaf()) {
                const int right = rightProbability(node);
                if (right >= leastBranch) places.push({place.probability * right / certain, node.right});
                if (certain - right >= leastBranch)
                    places.push({place.probability * (certain - right) / certain, node.left});
                continue;
            }
            if (leaves == 0) bestLeaf = place.probability;
            const bool isWanted = leaves < effort.fewestLeaves ||
                                  (int(matches.size()) < effort.wantedMatches && leaves < effort.mostLeaves);
            if (leaves > 0 && (!isWanted || place.probability < bestLeaf * effort.leafProbability / 512)) return;
            ++leaves;
            testLeaf(node, isTested);
        }
    }

private:
    const ShapeTemplates& table;
    const MatchQuery& query;
    const SearchEffort& effort;
    std::vector<TemplateMatch>& matches;
    std::vector<int> inkPixels;

    static constexpr int certain = 1024;

    std::vector<NearPattern> nearPatterns(const PatternGroups& groups, int slack) const {
        return table.patterns.findNear(query.pattern, table.allowances, slack, groups.near(query.pattern, slack));
    }

    void accept(int index, int distance) {
        constexpr int dash = '-';
        const ShapeTemplate& shape = table.templates[index];
        if (distance >= shape.allowance + effort.slack) return;
        if (!Lang_CharIsKnown(shape.code) || !Tm_AspectFits(shape, query)) return;
        if (shape.code == dash && query.width + 1 < effort.narrowestDash) return;
        const int score = Tm_Score(shape, distance, effort.slack);
        if (score > 0) matches.push_back({&shape, distance, score, &table});
    }

    void testLeaf(const TemplateTreeNode& leaf, std::vector<bool>& isTested) {
        for (int index : leaf.templates) {
            if (isTested[index]) continue;
            isTested[index] = true;
            accept(index, patternDistance(query.pattern, table.patterns.at(index)));
        }
    }

    void collectInk() {
        for (int y = 0; y < patternSide; ++y)
            for (int x = 0; x < patternSide; ++x)
                if (isInk(query.pattern, x, y)) inkPixels.push_back(y * patternSide + x);
    }

    int rightProbability(const TemplateTreeNode& node) const {
        constexpr int neutralWeight = 127;
        int64_t sum = 0;
        for (int pixel : inkPixels) sum += neutralWeight - node.weights[pixel];
        if (node.scale) {
            const int64_t q = std::clamp<int64_t>((node.threshold - sum) * 500 / node.scale + 500, 0, 1000);
            return int(q * q * certain / ((1000 - q) * (1000 - q) + q * q));
        }
        const int64_t doubled = 2 * (node.threshold + sum);
        if (std::llabs(doubled) >= activationSteps) return doubled > 0 ? certain : 0;
        return (500 + activation(int(doubled))) * certain / 1000;
    }
};

}

void Tm_SearchTable(const ShapeTemplates& table, const MatchQuery& query, const SearchEffort& effort,
                    std::vector<TemplateMatch>& matches) {
    TableSearch search(table, query, effort, matches);
    if (table.tree.empty())
        search.everyTemplate();
    else
        search.likelyTemplates();
}

bool Tm_AspectFits(const ShapeTemplate& shape, const MatchQuery& query) {
    const int aspect = query.aspectClass();
    const bool isOrdinary = aspect >= 3 && aspect <= 13;
    const int tolerance = isOrdinary ? 5 - shape.needsAspect : 3;
    return std::abs(aspect - shape.aspectClass) <= std::max(tolerance, int(shape.aspectTolerance));
}

int Tm_Score(const ShapeTemplate& shape, int distance, int slack) {
    constexpr int perfect = 1000, barelyGood = 240, clearSign = 400;
    const int score = distance < shape.allowance
                          ? perfect - distance * (perfect - barelyGood) / shape.allowance
                          : std::max(barelyGood - (distance - shape.allowance) * 120 / (slack + 1), 0);
    // Letters that are worn to look like one of these are far more frequent than worn signs.
    return score < clearSign && Sign::isBeyondNetworks(shape.code) ? 0 : score;
}
