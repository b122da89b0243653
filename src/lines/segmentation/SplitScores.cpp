#include "lines/segmentation/CandidateReading.h"
#include "lines/segmentation/Candidates.h"
#include "lines/segmentation/SegmentationSteps.h"
#include "text/ReadingList.h"

#include <algorithm>

namespace {

class SplitSearch {
public:
    SplitSearch(Lattice& lattice, const CutPosition& start, const CutPosition& end)
        : lattice(lattice), start(start), end(end) {}

    int best() {
        std::vector<Candidate*> lefts;
        for (Candidate* candidate : start.starting)
            if (candidate && candidate->end->index < end.index) lefts.push_back(candidate);
        std::ranges::stable_sort(lefts, std::greater(), &Candidate::prior);
        int best = 0;
        for (const bool partsAgain : {false, true}) {
            for (Candidate* left : lefts) {
                best = std::max(best, tryAt(*left, partsAgain, best));
                if (best >= readsWell) return best;
            }
            if (best >= reads) break;
        }
        return best;
    }

private:
    Lattice& lattice;
    const CutPosition &start, &end;

    int tryAt(Candidate& left, bool partsAgain, int best) {
        const int ofLeft = scoreOf(left, partsAgain);
        Candidate* right = ofLeft > best || best <= lattice.threshold ? findCandidate(*left.end, end) : nullptr;
        return right ? std::min(ofLeft, scoreOf(*right, partsAgain)) : 0;
    }

    int scoreOf(Candidate& part, bool partsAgain) {
        const int width = part.end->high - part.start->low + 1;
        if (partsAgain && part.span() > 1 && width >= lattice.letterWidth)
            return Wc_BestSplitScore(lattice, *part.start, *part.end);
        if (!part.isClassified) return Wc_ClassifyCandidate(lattice, part, lattice.visit);
        return part.chunk ? bestScore(*part.chunk) : 0;
    }
};

}

int Wc_BestSplitScore(Lattice& lattice, const CutPosition& start, const CutPosition& end) {
    constexpr int mostPositions = 15;
    if (end.index - start.index > mostPositions) return 0;
    // Parts of parts are asked for again and again.
    const std::pair key(start.index, end.index);
    if (const auto known = lattice.splitScores.find(key); known != lattice.splitScores.end()) return known->second;
    const int score = SplitSearch(lattice, start, end).best();
    lattice.splitScores[key] = score;
    return score;
}
