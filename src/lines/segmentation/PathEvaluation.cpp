#include "fragments/PageLimits.h"
#include "lines/segmentation/CandidateReading.h"
#include "lines/segmentation/Candidates.h"
#include "lines/segmentation/CutPositions.h"
#include "lines/segmentation/SegmentationSteps.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <utility>

namespace {

int widthOf(const CutPosition& start, const CutPosition& end) { return end.high - start.low + 1; }

// One weak candidate of the path.
class WeakPlace {
public:
    WeakPlace(Lattice& lattice, ScoredPath& path, size_t place)
        : lattice(lattice), path(path), place(place), candidate(*path.candidates[place]), start(*candidate.start),
          end(*candidate.end) {}

    void improve() {
        if (!candidate.isClassified && read(lattice.visit) > lattice.threshold) return;
        if (!candidate.classifiedIn[Visit::Last] && neighboursAreGood()) {
            read(Visit::Last);
            hasChanged = true;
        }
        if (!lattice.isDense && !candidate.testedForSpecks && Wc_HasSmallPiece(lattice, candidate)) {
            lattice.agenda.Wc_QueueReexamine(&candidate, urgent);
            hasChanged = true;
        }
        if (!readsInParts() && !readsWithNeighbour(-1) && !readsWithNeighbour(1)) readWider();
        if (!lattice.isDense && !hasChanged && best < lattice.threshold && candidate.span() <= 2) cut();
    }

private:
    Lattice& lattice;
    ScoredPath& path;
    const size_t place;
    Candidate& candidate;
    CutPosition &start, &end;
    int best = 0; // of the other ways to read this ink
    bool hasChanged = false;

    int read(Visit visit) {
        Wc_ClassifyCandidate(lattice, candidate, visit);
        return path.scores[place] = candidate.chunk ? bestScore(*candidate.chunk) : 0;
    }

    bool neighboursAreGood() const {
        const bool isLeftGood = place == 0 || path.scores[place - 1] > lattice.threshold;
        return isLeftGood && (place + 1 == path.scores.size() || path.scores[place + 1] > lattice.threshold);
    }

    // Asked once for each candidate.
    void scoreAlternatives(Candidate& other) {
        if (std::exchange(other.alternativesScored, true)) return;
        const int score = Wc_BestSplitScore(lattice, *other.start, *other.end);
        if (&other == &candidate && score > lattice.threshold) hasChanged = true;
        best = std::max(best, score);
    }

    bool readsInParts() {
        if (candidate.span() < 2) return false;
        if (!candidate.classifiedIn[Visit::Last]) best = std::max(best, read(Visit::Last));
        scoreAlternatives(candidate);
        return best >= reads;
    }

    // `side`: -1 or 1.
    bool readsWithNeighbour(int side) {
        const size_t neighbour = place + size_t(side);
        if (neighbour >= path.candidates.size() || path.scores[neighbour] >= lattice.pathSum) return false;
        const Candidate& other = *path.candidates[neighbour];
        Candidate* joined = side < 0 ? findCandidate(*other.start, end) : findCandidate(start, *other.end);
        if (!joined) return false;
        if (!joined->isClassified) lattice.agenda.Wc_QueueClassify(joined, urgent);
        scoreAlternatives(*joined);
        return best >= reads;
    }

    bool isBoundary(const CutPosition& position) const {
        if (position.path.empty()) return true;
        return lattice.breakClass >= 2 ? position.gap() >= lattice.gapBound : !position.crossesInk();
    }

    // Out to the next places where characters surely end.
    void readWider() {
        const int widest = lattice.widestCharacter();
        int from = start.index, to = end.index;
        while (!isBoundary(lattice.position(from)) && end.high - lattice.position(from).low <= widest) --from;
        CutPosition& left = lattice.position(from);
        while (!isBoundary(lattice.position(to)) && lattice.position(to).high - left.low <= widest) ++to;
        CutPosition& right = lattice.position(to);
        if (&left == &start && &right == &end) return;
        Candidate* wider = findCandidate(left, right);
        if (!wider) {
            wider = &Wc_NewCandidate(lattice, left, right, right.high - left.low, nullptr);
        } else {
            const int score = wider->isClassified ? (wider->chunk ? bestScore(*wider->chunk) : 0)
                                                  : Wc_ClassifyCandidate(lattice, *wider, lattice.visit);
            best = std::max(best, score);
        }
        scoreAlternatives(*wider);
    }

    void cut() {
        const int least = std::max(3 * lattice.letterWidth / 10, pageLimits().smallestRuleWidth);
        const int effort = lattice.mergeClass == 0 ? 35 : 50;
        const CutPosition *from = &start, *to = &end;
        if (candidate.span() == 2) {
            const CutPosition& middle = lattice.position(start.index + 1);
            const bool isLeftWider = widthOf(start, middle) > widthOf(middle, end);
            (isLeftWider ? to : from) = &middle;
        } else if (path.scores[place] > lattice.threshold || candidate.partIsSplit) {
            return;
        }
        if (widthOf(*from, *to) > least && Wc_SplitPart(lattice, *from, *to, effort)) {
            candidate.alternativesScored = false;
            scoreAlternatives(candidate);
        }
    }
};

}

void Wc_EvaluatePath(Lattice& lattice, ScoredPath& path) {
    constexpr size_t none = SIZE_MAX;
    ++lattice.evaluations;
    size_t previous = none;
    for (int turn = 0; turn < 2; ++turn) {
        size_t weakest = none;
        for (size_t i = path.scores.size(); i-- > 0;) {
            if (i == previous || path.candidates[i]->partIsSplit) continue;
            if (weakest == none || path.scores[i] < path.scores[weakest]) weakest = i;
        }
        if (weakest == none) return;
        const int score = path.scores[weakest];
        if (score >= reads || score > lattice.threshold) return;
        if (previous != none && path.scores[previous] == 0 && score > 0) return;
        WeakPlace(lattice, path, weakest).improve();
        previous = weakest;
    }
}
