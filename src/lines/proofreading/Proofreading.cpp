#include "lines/proofreading/Proofreading.h"

#include "classify/languages/LanguageSets.h"
#include "engine/EngineState.h"
#include "engine/Parameters.h"
#include "engine/Rulings.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/confidence/WordConfidence.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/proofreading/Doubts.h"
#include "lines/proofreading/Proof.h"
#include "lines/proofreading/RaisedEnds.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ActiveChars.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

using Row = std::vector<WordChunk*>;

bool isRaisedDot(const WordChunk& word) {
    const int code = firstCharacter(word.schunks);
    const bool isSettled = word.passFlags & Pass::Settled; // else a crumb of a letter, perhaps
    return !word.schunks->next && (code == Sign::Bullet || (code == Sign::MiddleDot && isSettled));
}

// Leaders, lines to write on, raised dots and drop capitals are told by what lies beyond a strip.
bool isPlainText(const WordChunk& word) {
    return word.schunks && !(word.wordFlags & Word::Leader) && !isUnderscoreLine(word) && !isRaisedDot(word) &&
           !(word.passFlags & (Pass::DropCapital | Pass::JoinedToCapital));
}

// A cell in the middle of a taller one's side may stand half a line lower. Small signs hang high or low anyway.
bool areOnOneLine(const WordChunk& word, const WordChunk& other) {
    const auto [low, high] = std::minmax({topToBottom(word.box), topToBottom(other.box)});
    return 3 * low < 2 * high || 2 * sharedRows(word.box, other.box) > low;
}

bool beginsAsRoman(const WordChunk& word) { return isOneOf("IVXLl", firstCharacter(word.schunks)); }

// The small number before a title may begin on its height, and end above its line.
bool isNumberAbove(const WordChunk& first, const WordChunk& title) {
    if (first.prev || !(beginsWith(first.schunks, Char::Digit) || beginsAsRoman(first))) return false;
    const std::optional<int> row = baseRowOf(first), rowOfTitle = baseRowOf(title);
    return row && rowOfTitle && 3 * (*rowOfTitle - *row) > Box_Height(first.box);
}

bool followsClosely(const WordChunk& word, const WordChunk& before) {
    const int height = std::max(Box_Height(word.box), Box_Height(before.box));
    return before.box.right < word.box.right && !((word.wordFlags ^ before.wordFlags) & Word::Raised) &&
           2 * (word.box.left - before.box.right) <= 5 * height && areOnOneLine(word, before) &&
           !isNumberAbove(before, word) && !Eng_IsRulingBetween(before.box, word.box);
}

Row plainWordsOf(const TextLine& line) {
    Row words;
    for (WordChunk& word : wordsOf(line))
        if (isPlainText(word)) words.push_back(&word);
    return words;
}

void partRaisedSigns(TextLine& line, auto part) {
    const Row words = plainWordsOf(line);
    if (words.empty() || line.metrics.grid) return; // typewriters have no smaller letters
    const float capitalHeight = scaleOf(words).capitalHeight;
    std::vector<const SChunk*> measures = measuresOf(words);
    for (WordChunk* word : words)
        if (part(*word, baseRowNear(word->box, measures), capitalHeight)) measures = measuresOf(words);
}

// The strip of its line would cut it, as a number that is printed larger than the words around it.
bool isTooLarge(const WordChunk& word, float capitalHeight) {
    constexpr int likely = 500; // others may be letters in a frame
    const int height = medianOf(chunksOf(word), [](const SChunk& chunk) { return Box_Height(chunk.box); });
    return word.confidence > likely && beginsWith(word.schunks, Char::Letter | Char::Digit) &&
           float(2 * height) > 3 * capitalHeight;
}

// The height of its line would hide the number.
bool isIconBesideNumber(const WordChunk& word) {
    const auto isSmallNumber = [&](const WordChunk* other) {
        return other && beginsWith(other->schunks, Char::Digit) && other->schunks->next &&
               5 * Box_Height(other->box) <= 2 * Box_Height(word.box);
    };
    return isSmallNumber(word.prev) || isSmallNumber(word.next);
}

// Listings have numbers before their lines, so small that 855 passes for "ass": they are lower than small letters, but
// higher than dashes and wider than bullets.
bool mayBeSmallNumber(const WordChunk& word, float capitalHeight) {
    constexpr float lowest = 0.45F, lowestLetter = 0.66F;
    const int height = Box_Height(word.box);
    return !word.prev && word.next && 5 * Box_Width(word.box) > 6 * height && float(height) > lowest * capitalHeight &&
           float(height) < lowestLetter * capitalHeight;
}

// Looked at in its own size, such a number is clear, and a low word is none. Answers the word, or null.
const WordChunk* settleSmallNumber(const TextLine& line, const LineAlphabet& alphabet) {
    const Row words = plainWordsOf(line);
    if (words.empty()) return nullptr;
    const LineScale ofLine = scaleOf(words);
    const float height = float(Box_Height(words[0]->box));
    if (!mayBeSmallNumber(*words[0], ofLine.capitalHeight) || !isProofreadSize(height)) return nullptr;
    const Row first{words[0]};
    Proof proof(first, first, {height, ofLine.pitch * height / ofLine.capitalHeight}, alphabet);
    if (!proof.showsNumber()) return nullptr;
    proof.settle();
    return line.firstWord;
}

std::vector<Row> rowsOf(const TextLine& line, const WordChunk* settled) {
    Row words = plainWordsOf(line);
    const float capitalHeight = words.empty() ? 0 : scaleOf(words).capitalHeight;
    std::erase_if(words, [=](const WordChunk* word) {
        return word == settled || isTooLarge(*word, capitalHeight) || isIconBesideNumber(*word);
    });
    std::vector<Row> rows;
    for (WordChunk* word : words) {
        if (rows.empty() || rows.back().back() != word->prev || !followsClosely(*word, *word->prev))
            rows.emplace_back();
        rows.back().push_back(word);
    }
    return rows;
}

int countLetters(const Row& row) {
    int letters = 0;
    for (const WordChunk* word : row)
        for (const SChunk& chunk : chunksOf(*word)) letters += beginsWith(&chunk, Char::Letter | Char::Digit);
    return letters;
}

// Specks in a row are read as many lone signs and digits.
bool isOfSpecks(const Row& row) {
    constexpr size_t fewest = 12;
    const auto isSpeck = [](const WordChunk* word) {
        return !word->schunks->next && !beginsWith(word->schunks, Char::Letter);
    };
    return row.size() >= fewest && 4 * size_t(std::ranges::count_if(row, isSpeck)) >= 3 * row.size();
}

// Not "+" and "y", which tell no baseline
bool standsOnBase(const WordChunk* word) { return baseRowOf(*word).has_value(); }

// A few letters show their size badly, and mere signs not even their baseline: the whole line tells it then.
std::vector<Proof> proofsOf(const std::vector<Row>& rows, const LineAlphabet& alphabet) {
    constexpr int enough = 4;
    Row all;
    for (const Row& row : rows) all.insert(all.end(), row.begin(), row.end());
    const FigurePlaces figures(all);
    std::vector<Proof> proofs;
    for (const Row& row : rows) {
        const std::vector<Words> passages = isOfSpecks(row) ? std::vector<Words>() : doubtfulPassages(row);
        if (passages.empty()) continue;
        const int letters = countLetters(row);
        const bool isRaised = row.front()->wordFlags & Word::Raised;
        const bool tellsBase =
            isRaised ? letters || isEndOfTitle(*row.front()) : std::ranges::any_of(row, standsOnBase);
        LineScale scale = scaleOf(letters >= enough ? row : all);
        if (tellsBase && isRaised) {
            const float size = capitalHeightOfRaised(*row.front(), scaleOf(all).capitalHeight) / scale.capitalHeight;
            scale = {size * scale.capitalHeight, size * scale.pitch};
        } else if (const WordChunk& first = *row.front();
                   beginsAsRoman(first) && first.next && isNumberAbove(first, *first.next)) {
            const float size = float(Box_Height(first.box)) / scale.capitalHeight; // else X is an x
            scale = {size * scale.capitalHeight, size * scale.pitch};
        }
        if (!isProofreadSize(scale.capitalHeight)) continue;
        for (const Words passage : passages)
            proofs.emplace_back(passage, tellsBase ? row : all, scale, alphabet, figures);
    }
    return proofs;
}

}

const LineAlphabet& currentAlphabet() {
    static std::optional<LineAlphabet> alphabet;
    static int activation = 0;
    if (std::exchange(activation, Lang_CharActivation()) != Lang_CharActivation() || !alphabet) alphabet.emplace();
    return *alphabet;
}

bool hasSecondReader() {
    constexpr int mostOfSpecks = 50; // so will the next ones be
    return Eng_GetParam(Param::Proofreading) && !Eng_StopRequested() &&
           currentRun().driver.linesOfSpecks < mostOfSpecks;
}

bool isProofread() { return !Eng_GetState(State::ObjectAlone) && hasSecondReader(); }

void Ln_ProofreadLine(TextLine& line) {
    if (!isProofread() || line.groupStats.isRowOfSigns || !line.firstWord) return;
    Lang_SelectRegionCharSet(line.firstWord);
    const LineAlphabet& alphabet = currentAlphabet();
    partRaisedSigns(line, partRaisedStart);
    partRaisedSigns(line, partRaisedEnd);
    const std::vector<Row> rows = rowsOf(line, settleSmallNumber(line, alphabet));
    for (Proof& proof : proofsOf(rows, alphabet)) proof.settle();
    settleSmallNumber(line, alphabet);      // one that has only now parted from its line
    partRaisedSigns(line, partRaisedStart); // a 1 may have passed for a quotation mark
    joinRaisedEnds(line);
    learnThousands(line);
    Ln_SoftenLineEndHyphen(line);
}
