/*
 * Turns the scores of best readings into confidences, by a network that sees the reading together
 * with its word. A Judge serves one word: it writes the word's features once, and each reading
 * then overwrites only its own part of the input. Scoring a line stores the results and gives each
 * word its lowest one, while scoring a single word only flags chunks.
 */
#include "lines/confidence/WordConfidence.h"

#include "classify/networks/ShapeNetworks.h"
#include "engine/Parameters.h"
#include "lines/confidence/ConfidenceFeatures.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>

namespace {

constexpr int sure = 998, highest = 1000;

bool hasNoEvidence(const Guess& guess) { return guess.evidence & Evidence::Filled && guess.score == 0; }

class Judge {
public:
    explicit Judge(const WordChunk& word)
        : network(Nn_ShapeNetwork(readsPoorPrint() ? ShapeNetwork::ConfidenceInPoorPrint : ShapeNetwork::Confidence)) {
        // A network that expects another number of inputs cannot be fed, and is treated as if
        // there were none.
        if (network && network->layers[0].inputs != int(input.size())) network = nullptr;
        if (network) Wd_WordFeatures(word, input);
    }

    // Without a network the score stays.
    int confidence(const SChunk& chunk, const Guess& guess) {
        if (!network) return guess.score;
        Wd_ReadingFeatures(chunk, guess, input);
        // The output lies around zero: 230 becomes 730. If the evaluation fails, the score stays.
        return Nn_Evaluate(input, *network) == 0 ? network->results[0] + 500 : guess.score;
    }

private:
    Network* network;
    ConfidenceInput input{};
};

int finalConfidence(Judge& judge, const SChunk& chunk, const Guess& guess) {
    if (isUnread(guess)) return guess.score;
    return hasNoEvidence(guess) ? 1 : judge.confidence(chunk, guess);
}

void scoreWord(WordChunk& word) {
    Judge judge(word);
    // Starts above the highest value, so a word without chunks keeps the confidence it had.
    int least = highest + 1;
    for (SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
        Guess* best = chunk->guesses;
        if (!best || !best->name[0]) {
            least = 1;
            continue;
        }
        best->score = finalConfidence(judge, *chunk, *best);
        // A chunk keeps its 999, but counts as 998 for the word.
        least = std::min(least, best->score == sure + 1 ? sure : best->score);
    }
    if (least <= highest) word.confidence = least;
}

} // namespace

bool isUnderscoreLine(const WordChunk& word) {
    const auto isUnderscore = [](const SChunk& chunk) { return firstCharacter(&chunk) == '_'; };
    const auto isWritten = [](const SChunk& chunk) { return beginsWith(&chunk, Char::Letter | Char::Digit); };
    if (word.wordFlags & Word::Leader) return word.schunks && isUnderscore(*word.schunks);
    return std::ranges::count_if(chunksOf(word), isUnderscore) > 1 && std::ranges::none_of(chunksOf(word), isWritten);
}

void Wd_ScoreLineConfidence(TextLine& line) {
    // A first word that is not scored below, such as a line of underscores, is left at 0.
    if (line.firstWord) line.firstWord->confidence = 0;
    for (WordChunk& word : wordsOf(line)) {
        if (!isUnderscoreLine(word)) scoreWord(word);
    }
}

bool Wd_ScoreWordConfidence(WordChunk& word) {
    const int limit = Eng_GetParam(Param::WeakConfidence);
    if (limit == 0) return false;
    Judge judge(word);
    bool isWeak = false;
    for (SChunk& chunk : chunksOf(word)) {
        // A confidence equal to the limit is still weak, as is a chunk without readings.
        // Sc_RecheckPass looks again at chunks with this flag.
        if (chunk.guesses && finalConfidence(judge, chunk, *chunk.guesses) > limit) continue;
        chunk.flags |= Chunk::Weak;
        isWeak = true;
    }
    return isWeak;
}
