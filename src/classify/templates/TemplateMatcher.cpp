#include "classify/templates/TemplateMatcher.h"

#include "classify/languages/CharLookups.h"
#include "classify/templates/TemplateSearch.h"
#include "engine/EngineState.h"
#include "engine/Parameters.h"
#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"
#include "text/LetterHeight.h"
#include "text/SChunk.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <string>
#include <utility>

namespace {

constexpr int yen = 165;
constexpr int worstLevel = 5;
constexpr int secondRoundLoss = 60; // of score
constexpr uint32_t letterOrDigit = Char::Letter | Char::Digit;

// By level: the visit, and more for print that is hard to match.
constexpr int slacks[] = {0, 8, 12, 10, 16, 20}, quickSlacks[] = {0, 6, 10, 6, 12, 16};
constexpr int fewestLeaves[] = {2, 3, 4, 5, 7, 8}, mostLeaves[] = {5, 5, 5, 6, 7, 8};
constexpr int leafProbabilities[] = {51, 51, 51, 26, 26, 26};

// What the word's line says of the size of letters there; 0 where it is not known.
struct LetterSize {
    int width, height;
    bool isVeryTall;
};

LetterSize letterSize(const WordChunk* word) {
    if (!word || !word->line) return {};
    const LineMetrics& metrics = word->line->metrics;
    const int large = pageLimits().largestCharacterHeight;
    const bool isKnown = metrics.charHeight > 0 && large > 0;
    return {metrics.charWidth, metrics.charHeight, isKnown && metrics.charHeight >= 2 * large};
}

struct Round {
    bool isSecond = false; // with gaps closed
    int firstBest = 0;     // the best character of the first one then
};

class TemplateRun {
public:
    TemplateRun(const SChunk& chunk, const WordChunk* word, Visit visit)
        : size(letterSize(word)), isPoorPrint(readsPoorPrint()), level(int(visit)) {
        const int width = Box_Width(chunk.box), height = Box_Height(chunk.box);
        constexpr int smallLetters = 11;
        triesAllTables = isPoorPrint || (word && size.height <= smallLetters && width < 2 * size.height);
        straightens = size.isVeryTall && (2 * size.height < 5 * size.width || width > 3 * height);
        if (!triesAllTables && size.isVeryTall) level += 2;
        if (triesAllTables && !(word && !Eng_GetState(State::HasLexicon))) level += 3;
    }

    bool wantsStraightening() const { return straightens; }

    std::vector<TemplateMatch> matches(const MatchQuery& query) {
        constexpr int enoughSmall = 300, enough = 400;
        std::vector<TemplateMatch> found;
        if (triesAllTables || query.isSmall()) {
            search(TemplateTable::Small, enoughSmall, query, found);
            if (!triesAllTables) return found;
            if (found.size() < enoughSmall) search(TemplateTable::Normal, enoughSmall, query, found);
            if (found.size() < enough) search(TemplateTable::Worn, enough, query, found);
            return found;
        }
        search(TemplateTable::Normal, enough, query, found);
        return found;
    }

private:
    LetterSize size;
    bool isPoorPrint, triesAllTables, straightens;
    int level;

    void search(int table, int wanted, const MatchQuery& query, std::vector<TemplateMatch>& found) const {
        const int row = std::clamp(level, 0, worstLevel);
        const bool isThorough = Eng_GetParam(Param::Reread);
        const int narrowestDash = size.height / (level >= 2 ? 5 : 4);
        const SearchEffort effort{isThorough ? slacks[row] : quickSlacks[row],
                                  isThorough ? fewestLeaves[row] : 1,
                                  isThorough ? mostLeaves[row] : 1,
                                  leafProbabilities[row],
                                  wanted,
                                  narrowestDash};
        Tm_SearchTable(shapeTemplates(table), query, effort, found);
    }
};

int inkInRow(const ShapePattern& pattern, int y) {
    int ink = 0;
    for (int x = 0; x < patternSide; ++x) ink += isInk(pattern, x, y);
    return ink;
}

// Two bars across the stem make a Y a yen sign.
void settleYen(const ShapePattern& pattern, std::vector<MatchCandidate>& candidates) {
    auto hasCode = [&](int code) {
        return std::any_of(candidates.begin(), candidates.end(),
                           [=](const MatchCandidate& c) { return c.code == code; });
    };
    if (!hasCode('Y') || !hasCode(yen)) return;
    int bars = 0;
    for (int y = 6; y <= 9; ++y) bars += inkInRow(pattern, y) >= 8;
    const int loser = Eng_GetParam(Param::ReadYen) && bars >= 2 ? 'Y' : yen;
    std::erase_if(candidates, [=](const MatchCandidate& c) { return c.code == loser; });
}

// A 1 does not come in pieces one above the other; that is an i, a colon or an exclamation mark.
bool isBrokenUpright(const MatchQuery& query) {
    if (!query.hasPieces) return false;
    int first = 0, last = patternSide - 1;
    while (first < last && !inkInRow(query.pattern, first)) ++first;
    while (first < last && !inkInRow(query.pattern, last)) --last;
    for (int y = first; y < last; ++y)
        if (!inkInRow(query.pattern, y)) return true;
    return false;
}

// Candidates whose aspect is further off than that of the others lose score.
void penaliseAspect(std::vector<MatchCandidate>& candidates, const std::vector<TemplateMatch>& matches,
                    int aspectClass) {
    static constexpr int keptThousandths[] = {1000, 885, 840, 790, 745, 560, 500, 400};
    auto difference = [=](const TemplateMatch& match) { return std::abs(match.shape->aspectClass - aspectClass); };
    int smallest = 15;
    for (const TemplateMatch& match : matches) smallest = std::min(smallest, difference(match));
    for (size_t i = 0; i < matches.size(); ++i) {
        const int excess = difference(matches[i]) - std::max(smallest, matches[i].shape->penaltyFreeTolerance());
        if (excess > 0) candidates[i].score = candidates[i].score * keptThousandths[std::min(excess, 7)] / 1000;
    }
}

std::vector<MatchCandidate> candidatesFrom(const std::vector<TemplateMatch>& matches, const Round& round) {
    const bool isThinFirst = round.firstBest && std::strchr("li1t", round.firstBest);
    std::vector<MatchCandidate> candidates;
    candidates.reserve(matches.size());
    for (const TemplateMatch& match : matches) {
        int score = match.score;
        if (round.isSecond) score = std::max(score - secondRoundLoss, secondRoundLoss);
        if (round.isSecond && isThinFirst) score = score * 9 / 10;
        candidates.push_back(
            {match.shape->code, bool(match.shape->isSlanted), bool(match.shape->isUpright), score, 0, match.distance});
    }
    return candidates;
}

// Nothing so low is a letter or a digit.
void dropWhatIsTooLow(int height, int letterHeight, std::vector<MatchCandidate>& candidates) {
    constexpr int lowestReadable = 6, lowestSign = 4;
    if (height >= std::max(lowestReadable, letterHeight)) return;
    std::erase_if(candidates, [=](const MatchCandidate& c) {
        return Lang_CharHasFlags(c.code, letterOrDigit) || (height < lowestSign && c.code != '.' && c.code != '-');
    });
}

bool isBetter(const MatchCandidate& a, const MatchCandidate& b) {
    return a.score != b.score ? a.score > b.score : a.distance < b.distance;
}

// Leaves the best candidate of each code, sorted, as far as it scores half as much as the first.
void keepTheBest(std::vector<MatchCandidate>& candidates) {
    std::array<const MatchCandidate*, CharCode::Count> best{};
    for (const MatchCandidate& one : candidates)
        if (const MatchCandidate*& before = best[size_t(one.code)]; !before || isBetter(one, *before)) before = &one;
    std::vector<MatchCandidate> kept;
    kept.reserve(candidates.size());
    for (const MatchCandidate& one : candidates)
        if (&one == best[size_t(one.code)]) kept.push_back(one);
    std::ranges::stable_sort(kept, isBetter);
    if (!kept.empty())
        std::erase_if(kept, [lowest = kept[0].score / 2](const auto& one) { return one.score < lowest; });
    candidates = std::move(kept);
}

int finish(CandidateList& list, const std::vector<TemplateMatch>& matches, const MatchQuery& query,
           const WordChunk* word, const Round& round) {
    std::vector<MatchCandidate>& candidates = list.candidates;
    candidates = candidatesFrom(matches, round);
    penaliseAspect(candidates, matches, query.aspectClass());
    settleYen(query.pattern, candidates);
    dropWhatIsTooLow(query.height, lowestLetter(word), candidates);
    keepTheBest(candidates);
    if (!candidates.empty() && candidates.front().code == '1' && isBrokenUpright(query))
        candidates.erase(candidates.begin());
    if (candidates.empty()) return 0;

    constexpr int smallestMargin = 160;
    const int best = candidates.front().score;
    list.scoreMargin = std::max(smallestMargin, round.isSecond ? best / 2 : best / 4);
    return best;
}

// The templates that were like the chunk before its gaps were closed, as far as they score better now.
std::vector<TemplateMatch> betterNow(std::vector<TemplateMatch> matches, const ShapePattern& closed, int bestBefore) {
    constexpr int slack = std::ranges::max(slacks);
    std::erase_if(matches, [&](TemplateMatch& match) {
        match.distance = patternDistance(closed, match.pattern());
        match.score = Tm_Score(*match.shape, match.distance, slack);
        return match.score - secondRoundLoss <= bestBefore;
    });
    return matches;
}

// The codes whose templates also show one of the characters: O is stored as o.
std::array<bool, CharCode::Count> codesShowing(const char* allowed) {
    std::array<bool, CharCode::Count> shows{};
    auto isAllowed = [=](int code) { return code && std::strchr(allowed, code); };
    for (int code = 0; code < CharCode::Count; ++code) {
        shows[code] = !*allowed || (code < CharCode::FirstLigature && isAllowed(code)) ||
                      (Lang_CharHasFlags2(code, Variant::OtherCase) && isAllowed(Lang_OtherCaseChar(code)));
        std::string text;
        int pieces;
        for (VariantCursor cursor;
             !shows[code] && Lang_NextCharVariant(code, Variant::SamePicture, text, pieces, cursor);)
            shows[code] = text.size() == 1 && isAllowed(uint8_t(text[0]));
    }
    return shows;
}

}

int Cls_MatchTemplates(CandidateList& list, SChunk* chunk, WordChunk* word, Visit visit) {
    list = {};
    TemplateRun run(*chunk, word, visit);
    const std::optional<MatchQuery> query = Tm_BuildQuery(*chunk, run.wantsStraightening(), GapClosing::Off);
    return query ? finish(list, run.matches(*query), *query, word, {}) : 0;
}

int Tm_MatchTwice(CandidateList& list, SChunk* chunk, WordChunk* word, Visit visit) {
    constexpr int goodScore = 700;
    list = {};
    TemplateRun run(*chunk, word, visit);
    const std::optional<MatchQuery> query = Tm_BuildQuery(*chunk, run.wantsStraightening(), GapClosing::Off);
    if (!query) return 0;
    const std::vector<TemplateMatch> matches = run.matches(*query);
    const int first = finish(list, matches, *query, word, {});
    if (first >= goodScore) return first;

    const std::optional<MatchQuery> closed = Tm_BuildQuery(*chunk, run.wantsStraightening(), GapClosing::On);
    if (!closed) return first;
    const int firstCode = list.candidates.empty() ? 0 : list.candidates.front().code;
    const Round round{true, firstCode < CharCode::FirstLigature ? firstCode : 0};
    CandidateList again;
    // Where only a pixel or two have changed, no template wins that was not like the chunk before.
    constexpr int littleChange = 3;
    if (first > 0 && patternDistance(query->pattern, closed->pattern) <= littleChange &&
        finish(again, betterNow(matches, closed->pattern, first), *closed, word, round) <= first)
        return first;
    again = {};
    const int second = finish(again, run.matches(*closed), *closed, word, round);
    if (second <= first) return first;
    list = std::move(again);
    return second;
}

int Tm_ScanAllTemplates(CandidateList& list, SChunk* chunk, WordChunk* word, Visit visit, const char* allowed) {
    constexpr int furthest = 75, behindBest = 40;
    list = {};
    const std::optional<MatchQuery> query = Tm_BuildQuery(*chunk, false, GapClosing::Off);
    if (!query) return 0;

    const std::array<bool, CharCode::Count> isWanted = codesShowing(allowed ? allowed : "");
    const int slack = slacks[int(visit)];
    const bool isWide = query->width >= 2 * letterSize(word).height;
    std::vector<TemplateMatch> matches;
    int limit = furthest;
    for (int index : {TemplateTable::Normal, TemplateTable::Small, TemplateTable::Worn}) {
        if (index == TemplateTable::Small && !query->isSmall()) continue;
        if (index == TemplateTable::Worn && isWide && !readsPoorPrint()) continue;
        const ShapeTemplates& table = shapeTemplates(index);
        for (int i = 0; i < table.patterns.size(); ++i) {
            const ShapeTemplate& shape = table.templates[i];
            if (!isWanted[shape.code] || !Lang_CharIsKnown(shape.code) || !Tm_AspectFits(shape, *query)) continue;
            const int distance = patternDistance(query->pattern, table.patterns.at(i));
            if (distance > limit) continue;
            limit = std::min(limit, distance + behindBest);
            matches.push_back({&shape, distance, Tm_Score(shape, distance, slack), &table});
        }
    }
    std::erase_if(matches, [=](const TemplateMatch& match) { return match.distance > limit; });
    return finish(list, matches, *query, word, {});
}
