#include "lines/proofreading/Proof.h"

#include "lines/flow/RecognitionRun.h"
#include "lines/proofreading/LikelyTexts.h"
#include "lines/proofreading/Rewriting.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <cmath>

namespace {

struct Choice {
    std::string text;
    float ofInk, cost; // by the network alone, and by all
};

Spelling spellingFor(Words words, const LineAlphabet& alphabet) {
    const WordChunk* next = words.back()->next;
    Spelling spelling(currentRun().pageWords, next && beginsWith(next->schunks, Char::Small));
    for (WordChunk* word : words)
        if (isKnownWord(*word)) spelling.alsoKnow(FirstReading(Words(&word, 1), alphabet).text);
    return spelling;
}

Choice cheapestText(const FirstReading& first, Frames frames, const Spelling& spelling, float ofFirstInk) {
    Choice best{first.text, ofFirstInk, ofFirstInk + spelling.costOf(first.text, true)};
    for (const std::string& text : likelyTexts(frames, spelling)) {
        const float ofInk = costOfText(text, frames), ofWords = ofInk + spelling.costOf(text, true);
        if (ofWords >= best.cost) continue;
        if (const float cost = ofWords + first.changesTo(text).cost; cost < best.cost) best = {text, ofInk, cost};
    }
    return best;
}

// Where the network hesitates over any letter, all of them are less sure: it may be no text at all.
int confidenceOf(float chance, const Choice& choice) {
    constexpr float highest = 900;
    return std::max(1, int(highest * chance * std::exp(-4 * choice.ofInk / float(choice.text.size()))));
}

// Two readers that agree are surer than one.
void confirm(Words words, int confidence, const Passage& passage) {
    for (WordChunk* word : words) {
        for (SChunk& chunk : chunksOf(*word)) {
            if (chunk.guesses) chunk.guesses->score = std::max(chunk.guesses->score, confidence);
            passage.markShift(chunk);
        }
        word->confidence = std::max(word->confidence, confidence);
    }
}

}

Proof::Proof(Words words, Words row, const LineScale& scale, const LineAlphabet& alphabet)
    : words(words), passage(words, row, scale), alphabet(alphabet) {
    for (const FrameAnswer& answer : Nn_ReadStrip(passage.strip(), alphabet.script))
        frames.emplace_back(answer, alphabet);
}

// Between blanks on which both readers agree, words are settled by themselves.
void Proof::settle() const {
    size_t firstWord = 0, firstFrame = 0;
    for (size_t end = 1; end <= words.size(); ++end) {
        const std::optional<size_t> blank =
            end < words.size() ? frameOfBlank(*words[end - 1], *words[end]) : frames.size();
        if (!blank || *blank <= firstFrame) continue;
        settleWords(words.subspan(firstWord, end - firstWord), firstFrame, *blank);
        firstWord = end;
        firstFrame = *blank + 1;
    }
}

std::optional<size_t> Proof::frameOfBlank(const WordChunk& before, const WordChunk& behind) const {
    constexpr float likely = 0.6F;
    const size_t end = std::min(size_t(passage.frameAt(behind.box.left)) + 2, frames.size());
    std::optional<size_t> best;
    float sum = 0;
    for (size_t frame = size_t(std::max(passage.frameAt(before.box.right) - 1, 0)); frame < end; ++frame) {
        sum += frames[frame].chanceOf(' ');
        if (!best || frames[frame].chanceOf(' ') > frames[*best].chanceOf(' ')) best = frame;
    }
    return sum > likely ? best : std::nullopt;
}

void Proof::settleWords(Words some, size_t firstFrame, size_t endFrame) const {
    constexpr size_t longestWord = 400; // frames or letters: what goes on and on without a blank is a pattern
    constexpr float agreed = 0.1F;
    const Frames own = Frames(frames).subspan(firstFrame, endFrame - firstFrame);
    const FirstReading first(some, alphabet);
    if (first.text.empty() || std::max(own.size(), first.text.size()) > longestWord || first.isBeyondNetwork) return;

    const float ofInk = costOfText(first.text, own);
    const Choice best =
        ofInk < agreed ? Choice{first.text, ofInk} : cheapestText(first, own, spellingFor(some, alphabet), ofInk);
    if (best.text == first.text) return confirm(some, confidenceOf(std::exp(-ofInk), best), passage);

    const std::vector<int> origins = first.changesTo(best.text).origins;
    const std::vector<PlacedCharacter> places = placesOf(best.text, own);
    std::vector<NewLetter> letters;
    for (size_t i = 0; i < places.size(); ++i)
        letters.push_back({uint8_t(best.text[i]), origins[i], passage.columnOf(float(firstFrame) + places[i].frame),
                           confidenceOf(places[i].chance, best)});
    Wd_RewriteWords(some, first, letters, passage);
}
