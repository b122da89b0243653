/*
 * Lets a network correct the scores that the templates gave to a character's candidates.
 * Cls_NetReclassify picks the network by the first candidate, runs it on the chunk's picture and
 * takes the two strongest votes from its results. Cls_MergeNetResult turns them into claims:
 * candidates that agree share the higher score, the others are lowered, and a claim that stays
 * open may become a new candidate.
 */
#include "classify/networks/NetworkVerdict.h"

#include "classify/networks/NetworkScore.h"
#include "classify/networks/ShapeNetworks.h"
#include "classify/templates/MatchQuery.h"
#include "imaging/rects/BoxSize.h"
#include "text/ActiveChars.h"
#include "text/ChunkRaster.h"
#include "text/SChunk.h"

#include <algorithm>
#include <functional>

namespace {

constexpr int noOpinion = 200; // scores below it say nothing

struct Vote {
    int code = 0, output = 0;
    explicit operator bool() const { return code; }
};
struct Verdict {
    Vote first, second;
};

// Among the shapes that may stand for a character of this page.
Verdict strongestVotes(const Network& network) {
    Verdict verdict;
    for (size_t i = 0; i < network.results.size(); ++i) {
        const Vote vote{network.codes[i], network.results[i]};
        if (!Lang_CharIsKnown(vote.code)) continue;
        // Equal outputs keep the earlier shape first. Outputs 5, 9 and 7 leave 9 as first and 7 as
        // second: 9 pushes 5 down, then 7 replaces it.
        if (!verdict.first || vote.output > verdict.first.output)
            verdict = {vote, verdict.first};
        else if (!verdict.second || vote.output > verdict.second.output)
            verdict.second = vote;
    }
    return verdict;
}

// Whether the templates' character and the network's are one shape in two sizes.
bool Cls_IsCaseVariantPair(int code, int other) {
    switch (code) {
    case 'o': return other == 'O';
    case 'p': return other == 'P';
    case 'P': return other == 'p';
    case 'u': return other == 'U';
    case '1':
    case 'I': return other == '1' || other == 'I' || other == '|';
    default: return false;
    }
}

bool agrees(int code, int voted) { return code == voted || Cls_IsCaseVariantPair(code, voted); }

// A character that the network saw, with its score, until a candidate answers to it.
struct Claim {
    int code, score;
    bool isOpen = true;
};

bool strengthen(MatchCandidate& candidate, Claim& claim) {
    if (!claim.isOpen || !agrees(candidate.code, claim.code)) return false;
    claim.score = candidate.score = std::max(candidate.score, claim.score);
    // A mere case variant leaves the claim open, so that the exact character can still answer it
    // or be added.
    if (candidate.code == claim.code) claim.isOpen = false;
    return true;
}

int Cls_MergeNetResult(CandidateList& list, int network, const Verdict& verdict) {
    constexpr int doubtful = 250, weak = 300, closeBehind = 300, smallMargin = 300;
    std::vector<MatchCandidate>& candidates = list.candidates;
    // A copy, since the loop changes scores and push_back may move the elements.
    const MatchCandidate head = candidates.front();
    const bool isCasePair = Cls_IsCaseVariantPair(head.code, verdict.first.code);
    Claim first{verdict.first.code, Cls_NetScoreToScore(verdict.first.output)};
    Claim second{verdict.second.code, Cls_NetScoreToScore(verdict.second.output)};
    // With a head of 240, a first vote worth 900 counts as 240 and the second vote is closed.
    if (head.score < doubtful && !isCasePair) {
        first.score = std::min(first.score, head.score);
        second = {0, 0, false};
    }
    if (head.score < weak && isCasePair) first.score = (first.score + head.score) / 2;
    if (first.score < noOpinion) return head.score;

    for (MatchCandidate& candidate : candidates) {
        candidate.network = network;
        // With a first score of 800, a candidate at 900 falls to 675 and one at 1000 to 720.
        if (!strengthen(candidate, first) && !strengthen(candidate, second))
            candidate.score = std::min(first.score * 9 / 10, candidate.score * 3 / 4);
    }
    // The head can still equal the second claim if it answered the first one as a case variant:
    // head 'p', votes 'P' and 'p'.
    if (second.isOpen &&
        (head.code == second.code || (first.score - second.score < closeBehind && second.score > noOpinion))) {
        candidates.push_back({second.code, head.isSlanted, head.isUpright, second.score, network, 0});
        list.scoreMargin = smallMargin;
    }
    if (first.isOpen) candidates.push_back({first.code, false, false, first.score, network, 0});
    // Stable, so on equal scores the templates' candidates stay ahead of the added ones.
    std::ranges::stable_sort(candidates, std::ranges::greater{}, &MatchCandidate::score);
    return first.score;
}

}

std::optional<int> Cls_NetReclassify(CandidateList& list, SChunk& chunk) {
    const MatchCandidate& head = list.candidates.front();
    const bool isSmall = Box_Height(chunk.box) < MatchQuery::smallHeight;
    int representative = 0;
    Network* network = Nn_NetForCode(head.code, isSmall, representative);
    if (!network) return std::nullopt;

    ByteRaster scratch{};
    if (!Nn_JudgePicture(*network, rasterOf(chunk, scratch))) return std::nullopt;

    const Verdict verdict = strongestVotes(*network);
    if (!verdict.first) return std::nullopt;
    if (verdict.first.code == CharCode::NotRead) {
        // This destroys the element that `head` refers to, so `head` must not be used afterwards.
        list.candidates.clear();
        return 0;
    }
    if (head.score < noOpinion) return head.score;
    if (!verdict.second) return std::nullopt;
    return Cls_MergeNetResult(list, representative, verdict);
}
