#include "TemplateMaker.h"

#include "Parallel.h"

#include <algorithm>
#include <array>
#include <climits>
#include <map>

namespace maker {

namespace {

constexpr int aspectClasses = 16, aspectReach = 4; // pictures of more different aspect are told apart without templates
constexpr int rivalsOfEach = 400;                  // more of one character find nothing nearer
constexpr int smallestAllowance = 6, largestAllowance = 90;
constexpr uint16_t slantedMark = 0x4000, uprightMark = 0x8000;

int aspectClassOf(const Sample& sample) { return sample.aspect / 16; }

// All samples by aspect, to find the nearest that belongs to another picture.
class Rivals {
public:
    Rivals(const std::vector<Sample>& samples, const TemplateRules& rules) : rules(rules) {
        std::map<int, int> counts, seen;
        for (const Sample& sample : samples) ++counts[sample.code];
        for (const Sample& sample : samples) {
            const int step = std::max(counts[sample.code] / rivalsOfEach, 1);
            if (seen[sample.code]++ % step) continue;
            Store& store = stores[aspectClassOf(sample)];
            store.patterns.add(sample.pattern);
            store.codes.push_back(sample.code);
        }
        for (Store& store : stores) {
            for (uint16_t code : store.codes) {
                store.pictures.push_back(rules.picture(code));
                store.rare.push_back(rules.isRare(code));
            }
        }
    }

    int nearest(const Sample& sample) const {
        const int picture = rules.picture(sample.code);
        const bool isRare = rules.isRare(sample.code);
        const int from = std::max(aspectClassOf(sample) - aspectReach, 0);
        const int to = std::min(aspectClassOf(sample) + aspectReach, aspectClasses - 1);
        int best = INT_MAX;
        for (int aspect = from; aspect <= to; ++aspect) {
            const Store& store = stores[aspect];
            uint16_t distances[PatternStore::blockSize];
            for (int start = 0; start < store.patterns.size(); start += PatternStore::blockSize) {
                store.patterns.distances(sample.pattern, start / PatternStore::blockSize, distances);
                const int count = std::min(PatternStore::blockSize, store.patterns.size() - start);
                for (int i = 0; i < count; ++i)
                    if (distances[i] < best && store.pictures[start + i] != picture &&
                        (isRare || !store.rare[start + i]))
                        best = distances[i];
            }
        }
        return best;
    }

    // Whether this very picture is printed more often for another character: a bracket that has filled up is an l.
    bool isRatherAnother(const Sample& sample) const {
        const int picture = rules.picture(sample.code);
        const int aspect = aspectClassOf(sample);
        std::map<int, int> counts;
        for (int near = std::max(aspect - 1, 0); near <= std::min(aspect + 1, aspectClasses - 1); ++near) {
            const Store& store = stores[near];
            uint16_t distances[PatternStore::blockSize];
            for (int i = 0; i < store.patterns.size(); ++i) {
                if (i % PatternStore::blockSize == 0)
                    store.patterns.distances(sample.pattern, i / PatternStore::blockSize, distances);
                if (distances[i % PatternStore::blockSize] <= smallestAllowance) ++counts[store.pictures[i]];
            }
        }
        return std::ranges::any_of(
            counts, [&](const auto& other) { return other.first != picture && other.second > counts[picture]; });
    }

private:
    struct Store {
        PatternStore patterns;
        std::vector<uint16_t> codes;
        std::vector<int> pictures;
        std::vector<uint8_t> rare;
    };
    const TemplateRules& rules;
    std::array<Store, aspectClasses> stores;
};

struct Candidate {
    int sample, covers;
};

// The samples of one character. Takes again and again the sample that stands for most of those left.
class Cover {
public:
    Cover(const std::vector<Sample>& samples, const std::vector<int>& members, const std::vector<int>& allowances,
          const TemplateRules& rules)
        : samples(samples), members(members), allowances(allowances), rules(rules), covered(members.size()) {
        for (int member : members) patterns.add(samples[member].pattern);
    }

    std::vector<std::pair<int, std::vector<int>>> choose() {
        std::vector<Candidate> heap;
        for (int member : members) heap.push_back({member, int(coveredBy(member).size())});
        const auto less = [](const Candidate& a, const Candidate& b) {
            return a.covers != b.covers ? a.covers < b.covers : a.sample > b.sample;
        };
        std::ranges::make_heap(heap, less);
        std::vector<std::pair<int, std::vector<int>>> chosen;
        while (!heap.empty()) {
            std::ranges::pop_heap(heap, less);
            Candidate best = heap.back();
            heap.pop_back();
            std::vector<int> now = coveredBy(best.sample);
            if (int(now.size()) < rules.smallestGroup) continue;
            if (!heap.empty() && int(now.size()) < heap.front().covers) { // others may have taken its samples since
                heap.push_back({best.sample, int(now.size())});
                std::ranges::push_heap(heap, less);
                continue;
            }
            for (int place : now) covered[place] = true;
            for (int& place : now) place = members[place];
            chosen.emplace_back(best.sample, std::move(now));
        }
        return chosen;
    }

private:
    std::vector<int> coveredBy(int sample) const {
        const double reach = allowances[sample] * rules.coverage;
        std::vector<int> places;
        uint16_t distances[PatternStore::blockSize];
        for (int start = 0; start < patterns.size(); start += PatternStore::blockSize) {
            patterns.distances(samples[sample].pattern, start / PatternStore::blockSize, distances);
            for (int i = start; i < std::min(start + PatternStore::blockSize, patterns.size()); ++i)
                if (!covered[i] && distances[i - start] <= reach) places.push_back(i);
        }
        return places;
    }

    const std::vector<Sample>& samples;
    const std::vector<int>& members;
    const std::vector<int>& allowances;
    const TemplateRules& rules;
    PatternStore patterns;
    std::vector<uint8_t> covered;
};

Template templateOf(const Sample& sample, int allowance, const std::vector<int>& covers,
                    const std::vector<Sample>& samples, const std::vector<FontEntry>& fonts) {
    int slanted = 0, narrowest = aspectClasses, widest = 0;
    for (int member : covers) {
        slanted += fonts[samples[member].font].slanted;
        narrowest = std::min(narrowest, aspectClassOf(samples[member]));
        widest = std::max(widest, aspectClassOf(samples[member]));
    }
    const uint16_t slant = slanted == int(covers.size()) ? slantedMark : slanted == 0 ? uprightMark : 0;
    const int middle = (narrowest + widest) / 2, spread = std::min((widest - narrowest + 1) / 2, 7);
    const int ink = inkOf(sample.pattern);
    const bool isBlock = ink > patternSide * patternSide * 9 / 10;
    return {uint16_t(sample.code | slant), sample.pattern, uint8_t(allowance),
            uint8_t(middle | spread << 4 | (isBlock ? 0x80 : 0))};
}

}

std::vector<Template> makeTemplates(const std::vector<Sample>& samples, const std::vector<FontEntry>& fonts,
                                    const TemplateRules& rules) {
    std::vector<int> allowances(samples.size());
    const Rivals rivals(samples, rules);
    constexpr int part = 256;
    inParallel(int(samples.size() + part - 1) / part, [&](int first) {
        for (size_t i = size_t(first) * part; i < std::min(samples.size(), size_t(first + 1) * part); ++i)
            allowances[i] = std::clamp(rivals.nearest(samples[i]), smallestAllowance, largestAllowance);
    });

    std::map<int, std::vector<int>> byCode;
    for (size_t i = 0; i < samples.size(); ++i) byCode[samples[i].code].push_back(int(i));
    std::vector<const std::vector<int>*> groups;
    for (const auto& [code, members] : byCode) groups.push_back(&members);
    std::vector<std::vector<Template>> chosen(groups.size());
    inParallel(int(groups.size()), [&](int group) {
        for (const auto& [sample, covers] : Cover(samples, *groups[group], allowances, rules).choose())
            if (!rivals.isRatherAnother(samples[sample]))
                chosen[group].push_back(templateOf(samples[sample], allowances[sample], covers, samples, fonts));
    });
    std::vector<Template> all;
    for (const std::vector<Template>& templates : chosen) all.insert(all.end(), templates.begin(), templates.end());
    return all;
}

}
