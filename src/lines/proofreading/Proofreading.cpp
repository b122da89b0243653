#include "lines/proofreading/Proofreading.h"

#include "classify/languages/LanguageSets.h"
#include "engine/EngineState.h"
#include "engine/Parameters.h"
#include "imaging/rects/BoxSize.h"
#include "lines/confidence/WordConfidence.h"
#include "lines/proofreading/Doubts.h"
#include "lines/proofreading/Proof.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ActiveChars.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

using Row = std::vector<WordChunk*>;

// Leaders, lines to write on, bullets and drop capitals are told by what lies beyond a strip.
bool isPlainText(const WordChunk& word) {
    return word.schunks && !(word.wordFlags & Word::Leader) && !isUnderscoreLine(word) &&
           (word.schunks->next || firstCharacter(word.schunks) != Sign::Bullet) &&
           !(word.passFlags & (Pass::DropCapital | Pass::JoinedToCapital));
}

bool followsClosely(const WordChunk& word, const WordChunk& before) {
    const int height = std::max(Box_Height(word.box), Box_Height(before.box));
    return before.box.right < word.box.right && 2 * (word.box.left - before.box.right) <= 5 * height;
}

std::vector<Row> rowsOf(const TextLine& line) {
    std::vector<Row> rows;
    for (WordChunk& word : wordsOf(line)) {
        if (!isPlainText(word)) continue;
        if (!word.prev || !isPlainText(*word.prev) || !followsClosely(word, *word.prev)) rows.emplace_back();
        rows.back().push_back(&word);
    }
    return rows;
}

// A few letters show their size badly: the whole line tells it then.
LineScale scaleOfRow(const Row& row, const std::vector<Row>& rows) {
    constexpr int enough = 4;
    ptrdiff_t chunks = 0;
    for (const WordChunk* word : row) chunks += std::ranges::distance(chunksOf(*word));
    if (chunks >= enough) return scaleOf(row);
    Row all;
    for (const Row& other : rows) all.insert(all.end(), other.begin(), other.end());
    return scaleOf(all);
}

const LineAlphabet& currentAlphabet() {
    static std::optional<LineAlphabet> alphabet;
    static int activation = 0;
    if (std::exchange(activation, Lang_CharActivation()) != Lang_CharActivation() || !alphabet) alphabet.emplace();
    return *alphabet;
}

std::vector<Proof> proofsOf(const std::vector<Row>& rows, const LineAlphabet& alphabet) {
    constexpr float lowestPrint = 8, highestPrint = 600; // pixels
    std::vector<Proof> proofs;
    for (const Row& row : rows) {
        const std::vector<Words> passages = doubtfulPassages(row);
        if (passages.empty()) continue;
        const LineScale scale = scaleOfRow(row, rows);
        if (scale.capitalHeight < lowestPrint || scale.capitalHeight > highestPrint) continue;
        for (const Words passage : passages) proofs.emplace_back(passage, row, scale, alphabet);
    }
    return proofs;
}

}

void Ln_ProofreadLine(TextLine& line) {
    const bool isTrial = Eng_GetState(State::ObjectAlone); // whether a region holds text at all
    if (!Eng_GetParam(Param::Proofreading) || isTrial || Eng_StopRequested() || line.groupStats.isRowOfSigns) return;
    if (!line.firstWord) return;
    Lang_SelectRegionCharSet(line.firstWord);
    const LineAlphabet& alphabet = currentAlphabet();
    const std::vector<Row> rows = rowsOf(line);
    for (const Proof& proof : proofsOf(rows, alphabet)) proof.settle();
    Ln_SoftenLineEndHyphen(line);
}
