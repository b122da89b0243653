#include "classify/languages/LexiconSearch.h"
#include "classify/languages/Lexicons.h"
#include "lines/segmentation/Lattice.h"
#include "lines/segmentation/PathTable.h"
#include "lines/segmentation/SegmentationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <string_view>

namespace {

// The start of a word, up to some place of the lattice.
struct Beginning {
    LexCursor cursor;
    int total, width;
    Candidate* last;
    Guess* reading;
    int before; // its own beginning, in the list of the candidate's start

    int mean() const { return total / std::max(width, 1); }
};
using Beginnings = std::vector<Beginning>; // best first

bool mayBeInWord(const Guess& reading) {
    constexpr std::string_view marks = ".,:;!?'()\"-\x91\x92\x93\x94";
    return startsWith(reading, Char::Letter) || marks.find(char(reading.name[0])) != marks.npos;
}

// Short words come about by chance, and so do words with capitals inside.
bool isLongInOneCase(const KnownWord& word) {
    constexpr int fewest = 5;
    int letters = 0, small = 0;
    for (const Guess* reading : word.readings)
        for (const char code : nameOf(*reading)) {
            if (!Lang_CharHasFlags(uint8_t(code), Char::Letter)) continue;
            const bool isSmall = Lang_CharHasFlags(uint8_t(code), Char::Small);
            if (letters > 1 && isSmall != (small > 0)) return false;
            if (letters == 1 && small == 1 && !isSmall) return false;
            small += isSmall;
            ++letters;
        }
    return letters >= fewest;
}

class Search {
public:
    Search(const Lattice& lattice, const LexCursor& words) : lattice(lattice), places(lattice.positions.size()) {
        places.front().push_back({words, 0, 0, nullptr, nullptr, 0});
        for (int i = 1; i <= lattice.lastIndex(); ++i)
            for (Candidate* candidate : lattice.position(i).ending)
                if (candidate && candidate->chunk) extend(*candidate);
    }

    KnownWord best() const {
        for (const Beginning& end : places.back()) {
            if (!Lex_WordCategories(end.cursor)) continue;
            if (KnownWord word = spelt(end); isLongInOneCase(word)) return word;
        }
        return {};
    }

private:
    const Lattice& lattice;
    std::vector<Beginnings> places;

    // Only broken print has white inside letters.
    bool holdsGap(const Candidate& candidate) const {
        if (lattice.breakClass >= 2) return false;
        for (int i = candidate.start->index + 1; i < candidate.end->index; ++i)
            if (!lattice.position(i).crossesInk() && 2 * lattice.position(i).gap() > lattice.strokeMean) return true;
        return false;
    }

    void extend(Candidate& candidate) {
        constexpr int mostReadings = 5;
        if (holdsGap(candidate)) return;
        const Beginnings& before = places[size_t(candidate.start->index)];
        if (before.empty()) return;
        const int width = std::max(candidate.end->mean - candidate.start->mean, 1);
        int left = mostReadings;
        for (Guess& reading : readingsOf(*candidate.chunk)) {
            const int points = pointsFor(lattice, candidate, reading);
            if (!points || left-- == 0) return;
            if (!mayBeInWord(reading)) continue;
            for (size_t i = 0; i < before.size(); ++i) {
                Beginning next = before[i];
                if (!Lex_StepName(reading.name, next.cursor)) continue;
                next.total += points * width;
                next.width += width;
                next.last = &candidate;
                next.reading = &reading;
                next.before = int(i);
                keep(places[size_t(candidate.end->index)], next);
            }
        }
    }

    static void keep(Beginnings& list, const Beginning& next) {
        constexpr size_t most = 40;
        const auto place = std::ranges::find_if(list, [&](const Beginning& b) { return b.mean() < next.mean(); });
        if (place == list.end() && list.size() >= most) return;
        list.insert(place, next);
        if (list.size() > most) list.pop_back();
    }

    KnownWord spelt(const Beginning& end) const {
        KnownWord word{.path = {}, .readings = {}, .mean = end.mean()};
        for (const Beginning* part = &end; part->last;
             part = &places[size_t(part->last->start->index)][size_t(part->before)]) {
            word.path.push_back(part->last);
            word.readings.push_back(part->reading);
        }
        std::ranges::reverse(word.path);
        std::ranges::reverse(word.readings);
        return word;
    }
};

}

KnownWord findKnownWord(const Lattice& lattice) {
    KnownWord best;
    const LexiconSet* set = Lex_ActiveSet();
    if (!set) return best;
    for (const LexiconHandle& lexicon : set->lexicons) {
        if (lexicon.id == LexiconId::Numbers) continue; // nearly any digits are one
        KnownWord found = Search(lattice, lexicon.words).best();
        if (found.mean > best.mean) best = std::move(found);
    }
    return best;
}
