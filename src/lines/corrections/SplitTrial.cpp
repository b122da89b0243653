#include "classify/languages/WordCategories.h"
#include "classify/languages/WordVerification.h"
#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "fragments/RunScanner.h"
#include "fragments/ScanFragment.h"
#include "lines/corrections/WordSplits.h"
#include "text/ChunkReadings.h"
#include "text/PendingWords.h"
#include "text/Ranges.h"

#include <algorithm>
#include <climits>
#include <utility>

namespace {

// The chunks of the parts stand in chains of their own until this ends, or for good.
class CutChains {
public:
    CutChains(const WordChunk& word, const std::vector<SChunk*>& ends) : starts{word.schunks}, ends_(ends) {
        for (SChunk* end : ends) starts.push_back(std::exchange(end->next, nullptr));
    }
    ~CutChains() {
        for (size_t i = 0; i < ends_.size() && !staysCut_; ++i) ends_[i]->next = starts[i + 1];
    }
    CutChains(const CutChains&) = delete;

    void stayCut() { staysCut_ = true; }
    std::vector<SChunk*> starts;

private:
    const std::vector<SChunk*>& ends_;
    bool staysCut_ = false;
};

struct PartVerdict {
    int characters = 0, chunks = 0;
    bool isRead = true, isAccepted = false, isNumeric = false, hasWordKind = false, endsSentence = false;
};

// What speaks for the split, over all parts.
struct Tally {
    int parts = 0, accepted = 0, numeric = 0, numericWords = 0, singles = 0;
    int fewestCharacters = INT_MAX;
    bool areAllRead = true;
};

void countText(const SChunk* chunk, PartVerdict& part) {
    for (; chunk; chunk = chunk->next) {
        ++part.chunks;
        if (!chunk->guesses) {
            part.isRead = false;
            ++part.characters;
        } else if (!beginsWith(chunk, Char::Sign)) {
            part.characters += int(nameOf(*chunk->guesses).size());
        }
    }
}

// A letter that is a word by itself.
bool isWordOfOneLetter(const WordChunk& part) {
    for (const SChunk& chunk : chunksOf(part))
        if (chunk.guesses && isOneCharacter(*chunk.guesses) && beginsWith(&chunk, Char::StandsAlone) &&
            !isCharacterOf(chunk, Look::SingleStroke))
            return !Eng_Page().isDottedPrint;
    return false;
}

PartVerdict judgePart(const WordChunk& part, Visit visit) {
    PartVerdict verdict;
    countText(part.schunks, verdict);
    int result = 0;
    uint32_t flags = 0;
    const bool isKnown = Lex_CheckWordCopy(&part, visit, &result, &flags) & Pass::InLexicon;
    verdict.isAccepted =
        (isKnown && !(flags & LexFlag::InnerDigits)) || (verdict.characters == 1 && isWordOfOneLetter(part));
    verdict.isNumeric = result & Category::Numeric;
    verdict.hasWordKind = result & Category::AnyWord;
    verdict.endsSentence = Lang_CharHasFlags(lastCharacter(lastChunk(part)), Char::EndsSentence);
    return verdict;
}

void add(Tally& tally, const PartVerdict& part, bool isLast) {
    ++tally.parts;
    tally.areAllRead &= part.isRead;
    tally.fewestCharacters = std::min(tally.fewestCharacters, part.characters);
    if (!part.isAccepted) return;
    ++tally.accepted;
    tally.numeric += part.isNumeric;
    tally.numericWords += part.isNumeric && part.hasWordKind;
    tally.singles += part.chunks == 1;
    tally.accepted += !isLast && !part.isNumeric && part.endsSentence;
}

// Ink that reaches over the cut shows that there is none.
bool reachesOver(const SChunk& start, const SChunk& end) {
    return start.combs && start.combs->item->box.left < end.box.right;
}

// Nearer to the spaces beside the word than to the usual gap between letters. In a word that no lexicon knows, as a
// compound, a gap that is only the widest one says little.
bool isLikeSpace(const SChunk& end, const WordChunk& word) {
    const int letters = word.line->metrics.lowerGap, gap = end.next->box.left - end.box.right - letters;
    const auto isNear = [&](int space) { return 2 * gap >= space - letters; };
    return (word.prev || word.next) && (!word.prev || isNear(word.box.left - word.prev->box.right)) &&
           (!word.next || isNear(word.next->box.left - word.box.right));
}

bool makesSense(const Tally& tally, const WordChunk& word, const SplitPoints& points, bool areLikeSpaces, Visit visit) {
    constexpr int fewest = 3; // of a part that need be no known word
    const bool isLikely = points.isLikely || (areLikeSpaces && tally.fewestCharacters >= fewest);
    const int accepted = tally.accepted + (isLikely && tally.accepted >= 1);
    if (visit != Visit::Last && !tally.areAllRead) return false;
    if (accepted < tally.parts && accepted <= 2 && !points.areClear) return false;
    if (tally.numeric > accepted / 2 && !tally.numericWords) return false;
    if (tally.numeric && tally.singles && accepted != tally.parts && 5 * accepted <= 4 * tally.parts) return false;
    return !(word.passFlags & Pass::FoundWeakly) || accepted == tally.parts;
}

bool cutsAtHyphen(const SplitPoints& points) {
    return std::any_of(points.ends.begin() + 1, points.ends.end(), [](const SChunk* end) {
        return beginsWith(end, Char::Hyphen) || beginsWith(end->next, Char::Hyphen);
    });
}

WordChunk* makePart(const WordChunk& word, SChunk* chunks) {
    WordChunk* part = Wc_NewRaw();
    *part = word;
    part->fragments = nullptr;
    part->schunks = chunks;
    part->next = part->prev = part->nextPending = part->prevPending = nullptr;
    return part;
}

void linkAfter(WordChunk& earlier, WordChunk& part) {
    part.prev = &earlier;
    part.next = earlier.next;
    (earlier.next ? earlier.next->prev : earlier.line->lastWord) = &part;
    earlier.next = &part;
    Wd_InsertPendingAfter(&earlier, &part);
    Eng_Count(State::WordsTaken, 1);
}

bool holds(const WordChunk& part, const ScanFragment* fragment) {
    for (const SChunk& chunk : chunksOf(part))
        for (const Comb* comb = chunk.combs; comb; comb = comb->next)
            if (comb->item == fragment) return true;
    return false;
}

bool contains(const WordChunk& part, const ScanFragment* fragment) {
    const Box &outer = part.box, &inner = fragment->box;
    return outer.top <= inner.top && outer.bottom >= inner.bottom && outer.left <= inner.left &&
           outer.right >= inner.right;
}

// Each fragment goes to the part that reads it, else to the one around it. The order by left edges stays.
void shareFragments(ScanFragment* fragment, const std::vector<WordChunk*>& parts) {
    std::vector<ScanFragment**> ends;
    for (WordChunk* part : parts) ends.push_back(&part->fragments);
    while (fragment) {
        ScanFragment* next = std::exchange(fragment->next, nullptr);
        auto owner = std::ranges::find_if(parts, [&](const WordChunk* part) { return holds(*part, fragment); });
        if (owner == parts.end())
            owner = std::ranges::find_if(parts, [&](const WordChunk* part) { return contains(*part, fragment); });
        if (owner == parts.end()) {
            Frag_DestroyFragment(fragment);
        } else {
            ScanFragment**& end = ends[size_t(owner - parts.begin())];
            *end = fragment;
            end = &fragment->next;
        }
        fragment = next;
    }
}

void Wd_CommitSplit(WordChunk& word, const std::vector<SChunk*>& starts, Visit visit) {
    word.fontNumber = 0;
    word.passFlags &= ~Pass::FontDone;
    word.wordFlags |= Word::Split;
    std::vector<WordChunk*> parts{&word};
    for (size_t i = 1; i < starts.size(); ++i) {
        WordChunk* part = makePart(word, starts[i]);
        linkAfter(*parts.back(), *part);
        parts.push_back(part);
    }
    for (WordChunk* part : parts) Wc_BoxFromSChunks(part);
    shareFragments(std::exchange(word.fragments, nullptr), parts);
    for (WordChunk* part : parts) Lex_PassWordCheck(part, visit);
}

} // namespace

bool Wd_TrySplit(WordChunk& word, const SplitPoints& points, Visit visit) {
    if (cutsAtHyphen(points)) return false;
    const bool areLikeSpaces =
        std::ranges::all_of(points.ends, [&](const SChunk* end) { return isLikeSpace(*end, word); });
    Tally tally;
    CutChains chains(word, points.ends);
    for (size_t i = 0; i < chains.starts.size(); ++i) {
        if (i > 0 && reachesOver(*chains.starts[i], *points.ends[i - 1])) return false;
        WordChunk part{};
        part.schunks = chains.starts[i];
        part.passFlags = word.passFlags;
        part.region = word.region;
        add(tally, judgePart(part, visit), i + 1 == chains.starts.size());
    }
    if (!points.areSure && !makesSense(tally, word, points, areLikeSpaces, visit)) return false;
    chains.stayCut();
    Wd_CommitSplit(word, chains.starts, visit);
    return true;
}
