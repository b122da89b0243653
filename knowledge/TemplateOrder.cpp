#include "TemplateOrder.h"

#include "classify/templates/PatternGroups.h"

#include <algorithm>
#include <bit>
#include <span>

namespace maker {

namespace {

// The ink that some patterns share, and all the ink that they have.
class SharedInk {
public:
    explicit SharedInk(const ShapePattern& pattern) : inAll(pattern), inAny(pattern) {}

    void add(const ShapePattern& pattern) {
        for (size_t tile = 0; tile < patternTiles; ++tile) {
            inAll.tiles[tile] &= pattern.tiles[tile];
            inAny.tiles[tile] |= pattern.tiles[tile];
        }
    }
    int differingPixelsWith(const ShapePattern& pattern) const {
        int pixels = 0;
        for (size_t tile = 0; tile < patternTiles; ++tile)
            pixels += std::popcount(
                unsigned((inAll.tiles[tile] & pattern.tiles[tile]) ^ (inAny.tiles[tile] | pattern.tiles[tile])));
        return pixels;
    }

private:
    ShapePattern inAll, inAny;
};

// The group that starts with the first template gets those that are most like it.
void gatherGroup(std::span<Template> templates, size_t size) {
    SharedInk shared(templates[0].pattern);
    for (size_t i = 1; i < size; ++i) {
        const auto next = templates.begin() + ptrdiff_t(i);
        const auto best = std::ranges::min_element(
            next, templates.end(), {}, [&](const Template& one) { return shared.differingPixelsWith(one.pattern); });
        shared.add(best->pattern);
        std::rotate(next, best, best + 1);
    }
}

// Groups start at every fourth place of the table, whose character it may be.
void orderCharacter(std::span<Template> templates, size_t place) {
    // Those that reach far are hard to pass over: they stay among themselves.
    std::ranges::stable_sort(templates, std::ranges::greater(), &Template::allowance);
    while (!templates.empty()) {
        constexpr size_t groupSize = PatternGroups::groupSize;
        const size_t size = std::min(templates.size(), groupSize - place % groupSize);
        gatherGroup(templates, size);
        templates = templates.subspan(size);
        place += size;
    }
}

}

void putAlikeTogether(std::vector<Template>& templates) {
    for (auto first = templates.begin(); first != templates.end();) {
        const auto last =
            std::find_if(first, templates.end(), [&](const Template& one) { return one.code() != first->code(); });
        orderCharacter({first, last}, size_t(first - templates.begin()));
        first = last;
    }
}

}
