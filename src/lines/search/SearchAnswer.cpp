#include "lines/search/WordSearch.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"

#include <algorithm>
#include <cstddef>
#include <limits>
#include <tuple>
#include <vector>

namespace {

constexpr int mostJoined = 3, longestReading = 5;
constexpr int weakReading = 51; // below it a reading says nothing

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
    int unevenness = 0;             // of the characters' widths
    int chunks = 0, characters = 0; // taken by the last step
};

// The cheapest way to spread the answer over the chunks; of several, the one with the most even characters.
class Alignment {
public:
    Alignment(const std::vector<SChunk*>& theChunks, const std::string& theAnswer)
        : chunks(theChunks), answer(theAnswer), width(answer.size() + 1), grid((chunks.size() + 1) * width) {
        at(0, 0).cost = 0;
        for (size_t chunk = 1; chunk <= chunks.size(); ++chunk)
            for (size_t character = 1; character < width; ++character) findLastStep(chunk, character);
    }
    Step& at(size_t chunk, size_t character) { return grid[chunk * width + character]; }

private:
    // Several chunks make one character, one chunk may make several.
    void findLastStep(size_t chunk, size_t character) {
        for (int length = 1; length <= std::min(longestReading, int(character)); ++length)
            offer(chunk, character, 1, length);
        for (int joined = 2; joined <= std::min(mostJoined, int(chunk)); ++joined) offer(chunk, character, joined, 1);
    }

    void offer(size_t chunk, size_t character, int joined, int length) {
        const size_t firstChunk = chunk - size_t(joined), firstCharacter = character - size_t(length);
        const Step& before = at(firstChunk, firstCharacter);
        if (before.cost == Step{}.cost) return;
        const int cost = before.cost + (joined > 1 ? joiningCost(chunks, firstChunk, joined)
                                                   : Wd_ReadingDistance(*chunks[firstChunk],
                                                                        answer.substr(firstCharacter, size_t(length))));
        const int width = chunks[chunk - 1]->box.right - chunks[firstChunk]->box.left + 1;
        const int unevenness = before.unevenness + width * width / length;
        Step& best = at(chunk, character);
        if (std::tie(cost, unevenness) < std::tie(best.cost, best.unevenness))
            best = {cost, unevenness, joined, length};
    }

    const std::vector<SChunk*>& chunks;
    const std::string& answer;
    size_t width;
    std::vector<Step> grid;
};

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

} // namespace

bool Wd_ApplySearchAnswer(SChunk* first, const SChunk* end, const std::string& answer) {
    std::vector<SChunk*> chunks;
    for (SChunk* chunk = first; chunk != end; chunk = chunk->next) chunks.push_back(chunk);
    if (chunks.empty() || chunks.size() > mostSearchedChunks || answer.empty() ||
        answer.size() > longestReading * chunks.size())
        return false;
    Alignment alignment(chunks, answer);
    size_t chunk = chunks.size(), character = answer.size();
    if (!alignment.at(chunk, character).chunks) return false;
    while (chunk > 0) {
        const Step step = alignment.at(chunk, character);
        chunk -= size_t(step.chunks);
        character -= size_t(step.characters);
        Sc_MergeRun(chunks[chunk], step.chunks);
        Wd_AssignReading(chunks[chunk], answer.substr(character, size_t(step.characters)));
    }
    return true;
}
