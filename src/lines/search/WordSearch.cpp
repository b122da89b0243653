#include "lines/search/WordSearch.h"

#include "classify/languages/Lexicons.h"
#include "engine/EngineState.h"
#include "engine/Interaction.h"
#include "imaging/rects/BoxUnion.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/TextLine.h"

#include <algorithm>
#include <cstddef>
#include <limits>
#include <string_view>
#include <utility>

namespace {

constexpr int mostChunks = 100, mostJoined = 3, longestReading = 5;
constexpr int weakReading = 51; // below it a reading says nothing

SearchPartner& partner() {
    static SearchPartner current;
    return current;
}

const Guess* usableReading(const SChunk& chunk) {
    constexpr int goodSecond = 330;
    const Guess* best = chunk.guesses;
    if (best && isUnread(*best)) best = best->next && best->next->score >= goodSecond ? best->next : nullptr;
    return best;
}

// How badly the chunk's ink fits the characters.
int Wd_ReadingDistance(const SChunk& chunk, const std::string& text) {
    if (const Guess* known = Lex_FindGuessByName(&chunk, text.c_str()))
        return known->score < weakReading ? 4 : std::max(0, 4 - (known->score / 250 + 1));
    return bestScore(chunk) < weakReading ? 4 : bestScore(chunk) / 250 + 5;
}

// Joining chunks costs more the better they read alone.
int joiningCost(const std::vector<SChunk*>& chunks, size_t first, int count) {
    int cost = 4 * count;
    for (int i = 0; i < count; ++i) {
        const int score = bestScore(*chunks[first + size_t(i)]);
        if (score >= weakReading) cost += score / 250 + 1;
    }
    return cost;
}

struct Step {
    int cost = std::numeric_limits<int>::max();
    int chunks = 0, characters = 0; // taken by the last step
};

// The cheapest way to spread the answer over the chunks.
class Alignment {
public:
    Alignment(const std::vector<SChunk*>& chunks, const std::string& answer)
        : width(answer.size() + 1), grid((chunks.size() + 1) * width) {
        at(0, 0).cost = 0;
        for (size_t i = 1; i <= chunks.size(); ++i)
            for (size_t j = 1; j < width; ++j) {
                for (int joined = 1; joined <= std::min(mostJoined, int(i)); ++joined) {
                    // Several chunks make one character, one chunk may make several.
                    const int most = joined == 1 ? std::min(longestReading, int(j)) : 1;
                    for (int length = 1; length <= most; ++length) {
                        const int before = at(i - size_t(joined), j - size_t(length)).cost;
                        if (before == Step{}.cost) continue;
                        const int cost =
                            before + (joined > 1 ? joiningCost(chunks, i - size_t(joined), joined)
                                                 : Wd_ReadingDistance(*chunks[i - 1], answer.substr(j - size_t(length),
                                                                                                    size_t(length))));
                        if (cost < at(i, j).cost) at(i, j) = {cost, joined, length};
                    }
                }
            }
    }
    Step& at(size_t chunk, size_t character) { return grid[chunk * width + character]; }

private:
    size_t width;
    std::vector<Step> grid;
};

void Wd_MergeChunkRun(SChunk* first, int count) {
    if (count > 1) Sc_FreeRaster(first); // it shows the first part only
    for (; count > 1; --count) {
        SChunk* next = first->next;
        first->next = next->next;
        next->next = nullptr;
        Box_Union(first->box, next->box);
        for (const Comb* comb = next->combs; comb; comb = comb->next) Sc_AppendComb(first, comb->item);
        Sc_Destroy(next);
    }
}

void Wd_AssignReading(SChunk* chunk, const std::string& text) {
    constexpr int sure = 1000;
    for (Guess* guess = chunk->guesses; guess;) {
        Guess* next = guess->next;
        if (text != readingText(*guess)) {
            Sc_DetachGuess(chunk, guess);
            Lex_FreeGuess(guess);
        }
        guess = next;
    }
    if (!chunk->guesses) {
        Guess* reading = Lex_AllocGuess();
        Lex_SetGuessName(reading, text.c_str());
        Lex_SetGuessScore(reading, sure);
        chunk->guesses = reading;
    }
    chunk->flags &= ~uint32_t(Chunk::Weak);
}

// Chunks from the first up to the end.
struct Part {
    SChunk *first, *end;
};

int countChunks(const Part& part) {
    int count = 0;
    for (const SChunk* chunk = part.first; chunk != part.end; chunk = chunk->next) ++count;
    return count;
}

bool isMark(const SChunk& chunk) { return !chunk.guesses || !startsWith(*chunk.guesses, Char::Letter | Char::Digit); }

// From the next character that is no mark to the last one before marks, or before the marks that end the word.
Part partFrom(SChunk* first, bool maySpanMarks) {
    while (first && isMark(*first)) first = first->next;
    Part part{first, first};
    for (SChunk* chunk = first; chunk; chunk = chunk->next) {
        if (!isMark(*chunk))
            part.end = chunk->next;
        else if (!maySpanMarks)
            break;
    }
    return part;
}

std::string Wd_BuildWordString(const Part& part) {
    std::string text;
    for (const SChunk* chunk = part.first; chunk != part.end; chunk = chunk->next) {
        const Guess* reading = usableReading(*chunk);
        text += reading ? nameOf(*reading) : std::string_view("\1");
    }
    return text;
}

std::string lettersOf(const WordChunk& word) {
    std::string text;
    for (const SChunk& chunk : chunksOf(word))
        if (!isMark(chunk)) text += readingText(*chunk.guesses);
    return text;
}

bool endsInHyphen(const WordChunk& word) {
    const SChunk* last = word.schunks;
    while (last && last->next) last = last->next;
    return last && last->guesses && word.schunks != last && startsWith(*last->guesses, Char::Hyphen);
}

OtherHalves halvesOf(const WordChunk& word) {
    const TextLine *line = word.line, *above = line ? line->prev : nullptr, *below = line ? line->next : nullptr;
    OtherHalves halves;
    if (!word.prev && above && above->lastWord && endsInHyphen(*above->lastWord))
        halves.before = lettersOf(*above->lastWord);
    if (!word.next && below && below->firstWord && endsInHyphen(word)) halves.after = lettersOf(*below->firstWord);
    return halves;
}

bool isOtherCase(const std::string& a, const std::string& b) {
    return std::ranges::equal(
        a, b, [](char one, char other) { return one == other || Lang_OtherCaseChar(uint8_t(one)) == uint8_t(other); });
}

std::vector<LexCursor> wordLexicons() {
    std::vector<LexCursor> all;
    if (const LexiconSet* set = Lex_ActiveSet())
        for (const LexiconHandle& lexicon : set->lexicons)
            if (lexicon.id != LexiconId::Numbers) all.push_back(lexicon.words); // nearly any digits are one
    return all;
}

bool isKnown(const std::string& text) {
    return std::ranges::any_of(wordLexicons(), [&](const LexCursor& lexicon) { return isInLexicon(lexicon, text); });
}

bool isClear(const Part& part) {
    constexpr int clear = 650;
    for (const SChunk* chunk = part.first; chunk != part.end; chunk = chunk->next)
        if (bestScore(*chunk) < clear) return false;
    return true;
}

// What another word must fit: in 100 of the misfit of the text that was read, and of the ink.
struct Demand {
    int ofMisfit, ofInk;
};
constexpr Demand ofUnknown{90, 24}, ofShort{60, 12}, ofKnown{45, 8};

// The known word whose letters, as this page prints them, fit the ink clearly better than what was read.
std::string betterWord(const Part& part, const WordChunk& word, const LetterPictures& pictures) {
    const SearchRequest request{Wd_BuildWordString(part), halvesOf(word)};
    const std::string& text = request.text;
    const std::vector<std::string> answers = partner() ? partner()(request) : std::vector<std::string>();
    const bool wasKnown = isKnown(request.halves.before + text + request.halves.after) ||
                          std::ranges::find(answers, text) != answers.end();
    if (wasKnown && isClear(part)) return {};
    const Demand demand = wasKnown ? ofKnown : text.size() < 3 ? ofShort : ofUnknown;

    const InkColumns ink = inkOf(word, part.first, part.end);
    InkFitting fitting(pictures, ink, part.first, part.end);
    int limit = fitting.ink() * demand.ofInk / 100;
    if (const std::optional<int> misfit = fitting.misfitOf(text)) {
        if (wasKnown && 10 * *misfit < fitting.ink()) return {};
        limit = std::min(limit, *misfit * demand.ofMisfit / 100);
    } else if (wasKnown) {
        return {};
    }
    const auto isCapital = [](char letter) { return Lang_CharHasFlags(uint8_t(letter), Char::Capital); };
    const bool inCapitals = 2 * size_t(std::ranges::count_if(text, isCapital)) > text.size();
    InkFitting::Found best{{}, limit};
    for (const std::string& answer : answers)
        if (const std::optional<int> misfit = fitting.misfitOf(answer); misfit && *misfit < best.misfit)
            best = {answer, *misfit};
    for (const LexCursor& lexicon : wordLexicons())
        if (auto found = fitting.findWord(lexicon, request.halves, inCapitals, best.misfit); !found.text.empty())
            best = std::move(found);
    return isOtherCase(best.text, text) ? std::string() : best.text;
}

bool Wd_SearchPass(const Part& part, const WordChunk& word, const LetterPictures& pictures) {
    constexpr int fewest = 2;
    const int chunks = countChunks(part);
    if (chunks < fewest || chunks > mostChunks) return false;
    const std::string better = betterWord(part, word, pictures);
    return !better.empty() && Wd_ApplySearchAnswer(part.first, part.end, better);
}

} // namespace

void Wd_SetSearchPartner(SearchPartner next) { partner() = std::move(next); }

bool Wd_ApplySearchAnswer(SChunk* first, const SChunk* end, const std::string& answer) {
    std::vector<SChunk*> chunks;
    for (SChunk* chunk = first; chunk != end; chunk = chunk->next) chunks.push_back(chunk);
    if (chunks.empty() || chunks.size() > mostChunks || answer.empty() ||
        answer.size() > longestReading * chunks.size())
        return false;
    Alignment alignment(chunks, answer);
    size_t chunk = chunks.size(), character = answer.size();
    if (!alignment.at(chunk, character).chunks) return false;
    while (chunk > 0) {
        const Step step = alignment.at(chunk, character);
        chunk -= size_t(step.chunks);
        character -= size_t(step.characters);
        Wd_MergeChunkRun(chunks[chunk], step.chunks);
        Wd_AssignReading(chunks[chunk], answer.substr(character, size_t(step.characters)));
    }
    return true;
}

bool Wd_SearchWord(WordChunk& word, const LetterPictures& pictures) {
    if (word.baseRow <= 0 || word.passFlags & Pass::Numeric || word.wordFlags & Word::Leader) return false;
    Eng_Interact(Interaction::WordSearch);
    if (Eng_StopRequested()) return false;
    // A mark inside may be a misread letter; else it parts words.
    const Part whole = partFrom(word.schunks, true);
    if (Wd_SearchPass(whole, word, pictures)) {
        word.passFlags |= Pass::InLexicon;
        return true;
    }
    bool changed = false;
    Part part = partFrom(word.schunks, false);
    if (part.end == whole.end) return false;
    for (; part.first; part = partFrom(part.end, false)) changed = Wd_SearchPass(part, word, pictures) || changed;
    return changed;
}
