/*
 * Turns printed samples into templates, pictures that each claim what lies within an allowance of
 * them. makeTemplates gives every sample an allowance from its nearest rival of another code,
 * groups each character's samples with Cover and gather, and measures an allowance for each
 * group's middle. Trials then reads trial letters to widen, narrow or drop the groups. Samples are
 * referred to by their index, so their vector must not change meanwhile. Parallel work writes to
 * places of its own or is summed in a fixed order, which keeps the result independent of the
 * threads.
 */
#include "TemplateMaker.h"

#include "Parallel.h"
#include "SteadyMath.h"
#include "classify/templates/PatternStore.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <map>
#include <optional>

namespace maker {

namespace {

constexpr int aspectClasses = 16, aspectReach = 4; // pictures of more different aspect are told apart without templates
constexpr int rivalsOfEach = 600;                  // more of one character find nothing nearer
constexpr int smallestAllowance = 6, largestAllowance = 90;
constexpr uint16_t slantedMark = 0x4000, uprightMark = 0x8000;

// A square picture has aspect 128 and so class 8; the greatest aspect, 255, gives 15, the last
// class.
int aspectClassOf(const Sample& sample) { return sample.aspect / 16; }

// Calls use(index, distance) for every pattern of the store.
template<class Use> void eachDistance(const PatternStore& store, const ShapePattern& pattern, const Use& use) {
    uint16_t distances[PatternStore::blockSize];
    for (int start = 0; start < store.size(); start += PatternStore::blockSize) {
        store.distances(pattern, start / PatternStore::blockSize, distances);
        // The last block may be partly filled, and its distances past the count belong to no
        // pattern.
        const int count = std::min(PatternStore::blockSize, store.size() - start);
        for (int i = 0; i < count; ++i) use(start + i, distances[i]);
    }
}

// One for each pattern of a block.
struct Limits {
    uint16_t values[PatternStore::blockSize];
};

// The same for those that are nearer than their limit, which is quicker.
template<class LimitsOfBlock, class Use>
void eachNear(const PatternStore& store, const ShapePattern& pattern, const LimitsOfBlock& limitsOf, const Use& use) {
    uint16_t distances[PatternStore::blockSize];
    for (int start = 0; start < store.size(); start += PatternStore::blockSize) {
        const int block = start / PatternStore::blockSize;
        const Limits& limits = limitsOf(block);
        if (!store.hasNear(pattern, block, limits.values, 0, distances)) continue;
        const int count = std::min(PatternStore::blockSize, store.size() - start);
        for (int i = 0; i < count; ++i)
            if (distances[i] < limits.values[i]) use(start + i, distances[i]);
    }
}
template<class Use>
void eachNearerThan(int limit, const PatternStore& store, const ShapePattern& pattern, const Use& use) {
    Limits limits;
    std::ranges::fill(limits.values, uint16_t(limit));
    eachNear(
        store, pattern, [&](int) -> const Limits& { return limits; }, use);
}

// Samples by aspect, to find the nearest one of another character.
class Rivals {
public:
    // The rules are only referred to, so they must outlive this object.
    explicit Rivals(const TemplateRules& rules) : rules(rules) {}

    void add(const std::vector<Sample>& samples) {
        std::map<int, int> counts, seen;
        for (const Sample& sample : samples) ++counts[sample.code];
        for (const Sample& sample : samples) {
            // With 1800 samples of a code the step is 3 and 600 are kept. With 1199 it is still 1
            // and all of them stay. Each call counts for itself.
            const int step = std::max(counts[sample.code] / rivalsOfEach, 1);
            if (seen[sample.code]++ % step) continue;
            Store& store = stores[aspectClassOf(sample)];
            store.patterns.add(sample.pattern);
            store.codes.push_back(sample.code);
            store.isRare.push_back(rules.usage(sample.code) == Usage::Rare);
        }
    }

    // How far a template may reach: up to the nearest rival. Common characters need not mind rare ones.
    int allowance(int code, const ShapePattern& pattern, int aspect) const {
        // Without a rival the result is largestAllowance, 90; with one at distance 2 it is still
        // smallestAllowance, 6.
        const bool isRare = rules.usage(code) == Usage::Rare;
        int nearest = largestAllowance;
        for (int other = std::max(aspect - aspectReach, 0); other <= std::min(aspect + aspectReach, aspectClasses - 1);
             ++other) {
            const Store& store = stores[other];
            // The limit is fixed when the walk through a store begins, so the distance is compared
            // again as nearest shrinks. The next store is searched with the smaller limit.
            eachNearerThan(nearest, store.patterns, pattern, [&](int i, int distance) {
                if (distance < nearest && store.codes[i] != code && (isRare || !store.isRare[i])) nearest = distance;
            });
        }
        return std::max(nearest, smallestAllowance);
    }

private:
    // An index means the same sample in all three lists.
    struct Store {
        PatternStore patterns;
        std::vector<uint16_t> codes;
        std::vector<uint8_t> isRare;
    };
    const TemplateRules& rules;
    std::array<Store, aspectClasses> stores;
};

// covers may be out of date in the heap, but only too high, since samples once covered are not
// freed again.
struct Candidate {
    int sample, covers;
};

// The samples of one character. Takes again and again the sample that stands for most of those left.
class Cover {
public:
    Cover(const std::vector<Sample>& samples, const std::vector<int>& members, const std::vector<int>& allowances,
          const TemplateRules& rules)
        : samples(samples), members(members), allowances(allowances), rules(rules), covered(members.size()) {
        // The index of a pattern, and so of covered, is a place in members and not an index into
        // samples.
        for (int member : members) patterns.add(samples[member].pattern);
    }

    std::vector<int> choose() {
        std::vector<Candidate> heap;
        for (int member : members) heap.push_back({member, int(coveredBy(member).size())});
        const auto less = [](const Candidate& a, const Candidate& b) {
            // Among equals the lower sample index comes first, so the choice does not hang on how
            // the heap is laid out.
            return a.covers != b.covers ? a.covers < b.covers : a.sample > b.sample;
        };
        std::ranges::make_heap(heap, less);
        std::vector<int> chosen;
        while (!heap.empty()) {
            std::ranges::pop_heap(heap, less);
            Candidate best = heap.back();
            heap.pop_back();
            // Counts only fall, so it is enough to count the top one again. If it held 10 and now
            // has 4 while the next claims 7, it goes back with 4; if it still has 7 or more,
            // nothing left can beat it.
            std::vector<int> now = coveredBy(best.sample);
            // Dropped for good, as its count cannot grow again.
            if (int(now.size()) < rules.smallestGroup) continue;
            if (!heap.empty() && int(now.size()) < heap.front().covers) { // others may have taken its samples since
                heap.push_back({best.sample, int(now.size())});
                std::ranges::push_heap(heap, less);
                continue;
            }
            for (int place : now) covered[place] = true;
            chosen.push_back(best.sample);
        }
        return chosen;
    }

private:
    std::vector<int> coveredBy(int sample) const {
        // With an allowance of 50 and a coverage of 0.5 the reach is 25. The limit below is
        // exclusive, so 1 is added to let distance 25 count.
        const int reach = int(allowances[sample] * rules.coverage);
        std::vector<int> places;
        eachNearerThan(reach + 1, patterns, samples[sample].pattern, [&](int i, int) {
            if (!covered[i]) places.push_back(i);
        });
        return places;
    }

    const std::vector<Sample>& samples;
    const std::vector<int>& members;
    const std::vector<int>& allowances;
    const TemplateRules& rules;
    PatternStore patterns;
    std::vector<uint8_t> covered;
};

// A template on its way: a group of samples and the picture in their middle.
struct Group {
    uint16_t code;
    ShapePattern middle;
    // Both in aspect classes. Until describe has run, aspect is that of the sample the group began
    // with, and gather compares with it.
    int aspect, aspectSpread;
    int family = -1; // of fonts, when only one is in it
    // How many members come from slanted fonts.
    int slanted = 0;
    // Set from the rivals, then changed by Trials, where 0 means that the group has been dropped.
    double allowance = 0;
    std::vector<int> members;
};

constexpr int pixels = patternSide * patternSide;

// Tiles hold 4 x 4 pixels and stand three to a row, with the top left pixel in the highest bit.
// Row 5, column 6 is in tile 1 * 3 + 1 = 4, and its bit is 0x8000 >> (1 * 4 + 2) = 0x0200.
uint16_t& tileOf(ShapePattern& pattern, int pixel) {
    return pattern.tiles[size_t(pixel / patternSide / 4 * 3 + pixel % patternSide / 4)];
}
uint16_t bitOf(int pixel) { return uint16_t(0x8000 >> (pixel / patternSide % 4 * 4 + pixel % patternSide % 4)); }

// Ink where most of them have ink.
ShapePattern middleOf(const std::vector<Sample>& samples, const std::vector<int>& members) {
    std::array<int, pixels> counts{};
    for (int member : members) {
        // A copy, because tileOf gives out a tile that can be written to.
        ShapePattern pattern = samples[member].pattern;
        for (int pixel = 0; pixel < pixels; ++pixel) counts[pixel] += (tileOf(pattern, pixel) & bitOf(pixel)) != 0;
    }
    ShapePattern middle;
    // More than half is needed: with 4 members, a pixel that 2 of them have stays blank.
    for (int pixel = 0; pixel < pixels; ++pixel)
        if (counts[pixel] * 2 > int(members.size())) tileOf(middle, pixel) |= bitOf(pixel);
    return middle;
}

// Every sample joins the group whose middle is nearest.
void gather(std::vector<Group>& groups, const std::vector<Sample>& samples, const std::vector<int>& members) {
    // One class of difference is free and each further one costs 15, so a middle 3 classes away
    // counts as 30 farther. On equal cost the earlier group keeps the sample. There must be at
    // least one group.
    constexpr int costOfAspect = 15;
    PatternStore middles;
    for (Group& group : groups) {
        middles.add(group.middle);
        group.members.clear();
    }
    for (int member : members) {
        int nearest = INT_MAX, best = 0;
        eachDistance(middles, samples[member].pattern, [&](int i, int distance) {
            const int difference = std::abs(groups[i].aspect - aspectClassOf(samples[member]));
            const int cost = distance + std::max(difference - 1, 0) * costOfAspect;
            if (cost < nearest) nearest = cost, best = i;
        });
        groups[best].members.push_back(member);
    }
}

// Needs at least one member, and may run only once for a group, because slanted is added up from
// what is there. The family is the first member's until another one turns up, and -1 from then on.
void describe(Group& group, const std::vector<Sample>& samples, const std::vector<FontEntry>& fonts) {
    std::vector<int> aspects;
    group.family = fonts[samples[group.members[0]].font].family;
    for (int member : group.members) {
        const FontEntry& font = fonts[samples[member].font];
        aspects.push_back(aspectClassOf(samples[member]));
        group.slanted += font.slanted;
        if (font.family != group.family) group.family = -1;
    }
    std::ranges::sort(aspects);
    // A twentieth is left out at each end: 2 of 40 members, none when there are fewer than 20.
    const size_t strays = aspects.size() / 20;
    const int narrowest = aspects[strays], widest = aspects[aspects.size() - 1 - strays];
    group.aspect = (narrowest + widest) / 2;
    // Classes from 6 to 9 give aspect 7 and spread 2. The limit of 7 lets the spread fit the three
    // bits that templateOf has for it.
    group.aspectSpread = std::min((widest - narrowest + 1) / 2, 7);
}

// The groups of one character's samples.
std::vector<Group> groupsOf(const std::vector<Sample>& samples, const std::vector<int>& members,
                            const std::vector<int>& allowances, const std::vector<FontEntry>& fonts,
                            const TemplateRules& rules) {
    std::vector<Group> groups;
    for (int sample : Cover(samples, members, allowances, rules).choose())
        groups.push_back({samples[sample].code, samples[sample].pattern, aspectClassOf(samples[sample]), 0});
    // gather needs a group to put samples into. A character whose samples are too scattered gets
    // no template.
    if (groups.empty()) return groups;
    gather(groups, samples, members);
    for (Group& group : groups)
        if (group.members.size() > 2) group.middle = middleOf(samples, group.members);
    // The middles have moved, so the samples are shared out anew. Small groups are removed only
    // after that, and describe comes last because it depends on the final members.
    gather(groups, samples, members);
    std::erase_if(groups, [&](const Group& group) { return int(group.members.size()) < rules.smallestGroup; });
    for (Group& group : groups) describe(group, samples, fonts);
    return groups;
}

// Reads trial letters with the templates, and lets those that were wrong reach less far, and those that should have won
// a little farther.
class Trials {
public:
    Trials(std::vector<Group>& groups, const std::vector<Sample>& trials, const std::vector<FontEntry>& fonts,
           const TemplateRules& rules)
        : groups(groups), trials(trials), fonts(fonts), rules(rules) {
        constexpr double mostGrowth = 1.3; // of an allowance, in all rounds
        // One more than the full blocks, for the groups that are left over.
        limits.resize(groups.size() / PatternStore::blockSize + 1);
        for (size_t i = 0; i < groups.size(); ++i) {
            patterns.add(groups[i].middle);
            // With an allowance of 50 the limit is 65. It stays as it is while the allowances
            // change, so it decides which trials a group can ever meet.
            limits[i / PatternStore::blockSize].values[i % PatternStore::blockSize] =
                uint16_t(std::ceil(groups[i].allowance * mostGrowth));
        }
    }

    void run() {
        // Distances stay the same through all rounds, so they are measured once, and only the
        // scores are worked out anew.
        std::vector<std::vector<Near>> nearest(trials.size());
        inParallel(parts, [&](int part) {
            for (size_t i = size_t(part); i < trials.size(); i += parts) nearest[i] = nearestTo(trials[i]);
        });
        // Reach must be settled before groups are dropped: settleReach divides by the allowance
        // and would lift a dropped group from 0 back to 1.
        for (int round = 0; round < rules.rounds; ++round) settleReach(nearest, round);
        // Once a group is gone another may win its trials, so the merits are counted again.
        for (int round = 0; round < 3; ++round) dropMisleading(nearest);
    }

private:
    static constexpr int parts = 64; // summed up in their order, however many threads there are

    std::vector<Group>& groups;
    const std::vector<Sample>& trials;
    const std::vector<FontEntry>& fonts;
    const TemplateRules& rules;
    PatternStore patterns;
    std::vector<Limits> limits; // by block

    struct Near {
        int group, distance;
        bool hasOtherAspect;
    };
    struct Pull {
        int group;
        double strength;
    };

    double scoreOf(const Near& near) const {
        // From 1000 for an equal picture down to 240 at the full allowance. With allowance 50,
        // distance 25 gives 620, or 527 when the aspect differs. The allowance must not be 0,
        // which judge sees to.
        const double score = 1000 - near.distance * 760 / groups[size_t(near.group)].allowance;
        return near.hasOtherAspect ? score * 0.85 : score;
    }

    // The groups that a trial may be taken for, also after some rounds.
    std::vector<Near> nearestTo(const Sample& trial) const {
        constexpr size_t enough = 32;
        const int family = fonts[trial.font].family;
        std::vector<std::pair<double, Near>> found;
        const auto limitsOf = [&](int block) -> const Limits& { return limits[size_t(block)]; };
        eachNear(patterns, trial.pattern, limitsOf, [&](int i, int distance) {
            const Group& group = groups[size_t(i)];
            // A group from just the trial's own font family would make the reading too easy.
            // Groups of several families have -1 and stay.
            if (group.family == family) return;
            const int difference = std::abs(group.aspect - aspectClassOf(trial));
            if (difference > aspectReach + 1) return;
            const Near near{i, distance, difference > std::max(1, group.aspectSpread / 2)};
            // Negated, so that sorting upwards puts the best first.
            found.push_back({-scoreOf(near), near});
        });
        // Only longer lists are sorted and cut. The sort is stable, so equal scores keep the order
        // of the groups and the same ones remain on every run.
        if (found.size() > enough) {
            std::ranges::stable_sort(found, {}, &std::pair<double, Near>::first);
            found.resize(enough);
        }
        std::vector<Near> nearest;
        for (const auto& [score, near] : found) nearest.push_back(near);
        return nearest;
    }

    // What each group gets when every trial calls use(trial, what is near, add), and `add` a strength for a group.
    template<class Use> std::vector<double> sumUp(const std::vector<std::vector<Near>>& nearest, const Use& use) const {
        // Sums of doubles depend on the order of adding, so the parts only collect their pulls,
        // and one thread adds them up afterwards.
        std::array<std::vector<Pull>, parts> byPart;
        inParallel(parts, [&](int part) {
            for (size_t i = size_t(part); i < trials.size(); i += parts)
                use(trials[i], nearest[i], [&](int group, double strength) {
                    byPart[size_t(part)].push_back({group, strength});
                });
        });
        std::vector<double> sums(groups.size());
        for (const std::vector<Pull>& pulls : byPart)
            for (const Pull& pull : pulls) sums[size_t(pull.group)] += pull.strength;
        return sums;
    }

    // The pointers lead into the list given to judge, which must outlive the verdict. A null one
    // goes with a score of 0.
    struct Verdict {
        const Near *right = nullptr, *wrong = nullptr;
        double rightScore = 0, wrongScore = 0;
    };
    Verdict judge(const Sample& trial, const std::vector<Near>& nearest) const {
        Verdict verdict;
        for (const Near& near : nearest) {
            const Group& group = groups[size_t(near.group)];
            const bool isRight = group.code == trial.code;
            // A dropped group gets 0 and so cannot win.
            const double score = group.allowance > 0 ? scoreOf(near) : 0;
            // Equal scores leave the earlier one in place. Scores start at 0, so a group farther
            // off than about 1.3 times its allowance is passed over.
            if (score <= (isRight ? verdict.rightScore : verdict.wrongScore)) continue;
            (isRight ? verdict.right : verdict.wrong) = &near;
            (isRight ? verdict.rightScore : verdict.wrongScore) = score;
        }
        return verdict;
    }

    double weightOf(const Sample& trial) const {
        constexpr double weights[] = {0.3, 1.5, 4}; // by Usage
        return weights[int(rules.usage(trial.code))];
    }

    void settleReach(const std::vector<std::vector<Near>>& nearest, int round) {
        const std::vector<double> pulls = sumUp(nearest, [&](const Sample& trial, const auto& near, const auto& pull) {
            constexpr double wantedLead = 200; // points
            constexpr int leastDistance = 3;   // equal pictures are wrong too
            constexpr double safeScore = 650, doubtfulScore = 350;
            const Verdict verdict = judge(trial, near);
            // Touching letters have no right reading to strengthen. What reads them with more than
            // 350 points is pulled in, and weaker readings are let pass.
            if (trial.code == noCharacter) {
                if (verdict.wrongScore > doubtfulScore)
                    pull(verdict.wrong->group, -weightOf(trial) * verdict.wrong->distance);
                return;
            }
            // Right 700 against wrong 450 is clear, against 600 it is not. Without a right group
            // this is false, so where it is true verdict.right is not null.
            const bool isClear = verdict.wrongScore < verdict.rightScore - wantedLead;
            if (isClear && verdict.rightScore < safeScore)
                pull(verdict.right->group, weightOf(trial) * verdict.right->distance);
            if (!verdict.wrong || isClear) return;
            // The pull grows with the distance, so without a least one a wrong group at distance 0
            // would not be moved at all.
            pull(verdict.wrong->group, -weightOf(trial) * std::max(verdict.wrong->distance, leastDistance));
            if (verdict.right) pull(verdict.right->group, weightOf(trial) * verdict.right->distance);
        });
        // With 10 rounds this falls from 1 in the first to 0.1 in the last.
        const double calm = 1 - double(round) / rules.rounds; // so that the last steps are small
        for (size_t i = 0; i < groups.size(); ++i) {
            double& allowance = groups[i].allowance;
            // A pull of 100 on an allowance of 40 gives a step of 0.1, and 40 becomes 44.2. One
            // round changes an allowance by at most about 16 percent up or 14 down, however many
            // trials pull.
            const double step = std::clamp(pulls[i] / allowance / 25, -0.15, 0.15) * calm;
            // At least 1 keeps the division above possible in the next round, and at most 110 fits
            // the byte of the template.
            allowance = std::clamp(allowance * steadyExp(step), 1.0, 110.0);
        }
    }

    // Takes away the groups that are wrong more often than right where they win: a bracket that has filled up is an l.
    void dropMisleading(const std::vector<std::vector<Near>>& nearest) {
        // A tie counts against the wrong group. Weights decide, not numbers: one frequent letter
        // lost (4) outweighs two common ones won (3).
        const std::vector<double> merits = sumUp(nearest, [&](const Sample& trial, const auto& near, const auto& add) {
            const Verdict verdict = judge(trial, near);
            if (verdict.wrong && verdict.wrongScore >= verdict.rightScore)
                add(verdict.wrong->group, -weightOf(trial));
            else if (verdict.right)
                add(verdict.right->group, weightOf(trial));
        });
        // Dropped only after all sums are made, so the order of the groups does not matter. A
        // group that wins nothing has 0 and stays.
        for (size_t i = 0; i < groups.size(); ++i)
            if (merits[i] < 0) groups[i].allowance = 0;
    }
};

Template templateOf(const Group& group) {
    const int members = int(group.members.size());
    // All members slanted gives one mark, none the other, and a mixed group has neither. The marks
    // are the top two bits, so codes must stay below 0x4000.
    const uint16_t slant = group.slanted == members ? slantedMark : group.slanted == 0 ? uprightMark : 0;
    const bool isBlock = inkOf(group.middle) > pixels * 9 / 10;
    // The last byte holds the aspect in the low four bits, the spread in the next three and the
    // mark of a nearly full picture on top: aspect 7 with spread 2 gives 0x27.
    return {uint16_t(group.code | slant), group.middle, uint8_t(group.allowance + 0.5),
            uint8_t(group.aspect | group.aspectSpread << 4 | (isBlock ? 0x80 : 0))};
}

}

std::vector<Template> makeTemplates(const std::vector<Sample>& samples, const std::vector<Sample>& others,
                                    const std::vector<Sample>& trials, const std::vector<FontEntry>& fonts,
                                    const TemplateRules& rules) {
    Rivals rivals(rules);
    rivals.add(samples);
    rivals.add(others);
    std::vector<int> allowances(samples.size());
    constexpr size_t part = 256;
    // Each task takes 256 samples and writes only their allowances, so 600 samples make 3 tasks,
    // the last one shorter.
    inParallel(int((samples.size() + part - 1) / part), [&](int first) {
        for (size_t i = size_t(first) * part; i < std::min(samples.size(), size_t(first + 1) * part); ++i)
            allowances[i] = rivals.allowance(samples[i].code, samples[i].pattern, aspectClassOf(samples[i]));
    });

    // The map is ordered by code, which gives the groups the same order on every run. The pointers
    // taken from it below hold as long as it is not changed.
    std::map<int, std::vector<int>> byCode;
    for (size_t i = 0; i < samples.size(); ++i) byCode[samples[i].code].push_back(int(i));
    std::vector<const std::vector<int>*> characters;
    for (const auto& [code, members] : byCode) characters.push_back(&members);
    std::vector<std::vector<Group>> byCharacter(characters.size());
    inParallel(int(characters.size()), [&](int i) {
        byCharacter[size_t(i)] = groupsOf(samples, *characters[size_t(i)], allowances, fonts, rules);
    });
    std::vector<Group> groups;
    for (std::vector<Group>& some : byCharacter) std::ranges::move(some, std::back_inserter(groups));

    inParallel(int(groups.size()), [&](int i) {
        Group& group = groups[size_t(i)];
        // The middle is a new picture that may lie nearer to a rival than its samples did, so its
        // reach is measured afresh.
        group.allowance = rivals.allowance(group.code, group.middle, group.aspect);
    });
    Trials(groups, trials, fonts, rules).run();

    constexpr double tooSmall = 4; // what reaches no farther only does harm
    std::vector<Template> templates;
    // Groups that Trials has dropped have 0 and are left out here too.
    for (const Group& group : groups)
        if (group.allowance > tooSmall) templates.push_back(templateOf(group));
    return templates;
}

}
