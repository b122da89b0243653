#include "lines/search/WordSearch.h"

#include "classify/languages/Lexicons.h"
#include "classify/languages/WordCategories.h"
#include "engine/EngineState.h"
#include "engine/Interaction.h"
#include "imaging/rects/BoxSize.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/TextLine.h"

#include <algorithm>
#include <optional>
#include <string_view>
#include <utility>

namespace {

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

// Chunks from the first up to the end.
struct Part {
    SChunk *first, *end;
};

int countChunks(const Part& part) {
    int count = 0;
    for (const SChunk* chunk = part.first; chunk != part.end; chunk = chunk->next) ++count;
    return count;
}

// The numbers of footnotes are marks, too.
bool isMark(const SChunk& chunk) {
    return !chunk.guesses || chunk.guesses->marks & Mark::Raised ||
           !startsWith(*chunk.guesses, Char::Letter | Char::Digit);
}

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

bool isCapital(char letter) { return Lang_CharHasFlags(uint8_t(letter), Char::Capital); }

// An i is a word only as a capital.
bool isKnown(const std::string& text) {
    return std::ranges::any_of(Lex_WordLexicons(), [&](LexCursor cursor) {
        const uint32_t categories = Lex_StepText(text, cursor) ? Lex_WordCategories(cursor) : 0;
        return categories && (!(categories & Category::Name) || std::ranges::any_of(text, isCapital));
    });
}

bool isKnownToAnybody(const Part& part) {
    const std::string text = Wd_BuildWordString(part);
    if (isKnown(text)) return true;
    const std::vector<std::string> answers = Wd_AskSearchPartner({text, {}});
    return std::ranges::find(answers, text) != answers.end();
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
constexpr Demand ofTyped{90, 36}; // the letters of typewriters stand higher and lower, and wear unevenly

// How few pixels may differ from another word; nothing when the ink fits what was read.
std::optional<int> mostMisfit(InkFitting& fitting, const std::string& text, bool isKnown, bool isTyped) {
    const Demand demand = isKnown ? ofKnown : text.size() < 3 ? ofShort : isTyped ? ofTyped : ofUnknown;
    const int ofInk = fitting.ink() * demand.ofInk / 100;
    const std::optional<int> misfit = fitting.misfitOf(text);
    if (isKnown && (!misfit || 10 * *misfit < fitting.ink())) return std::nullopt;
    return misfit ? std::min(ofInk, *misfit * demand.ofMisfit / 100) : ofInk;
}

bool isInCapitals(const std::string& text) { return 2 * size_t(std::ranges::count_if(text, isCapital)) > text.size(); }

// The known word whose letters, as this page prints them, fit the ink clearly better than what was read.
std::string betterWord(const Part& part, const WordChunk& word, const LetterPictures& pictures) {
    const SearchRequest request{Wd_BuildWordString(part), halvesOf(word)};
    const auto& [text, halves] = request;
    const bool isListed = isKnown(halves.before + text + halves.after), isRead = isClear(part);
    if (isListed && isRead) return {};
    const std::vector<std::string> answers = Wd_AskSearchPartner(request);
    const bool wasKnown = isListed || std::ranges::find(answers, text) != answers.end();

    const InkColumns ink = inkOf(word, part.first, part.end);
    InkFitting fitting(pictures, ink, part.first, part.end);
    // What is clear to read may well be a name, or a word of another language.
    const bool isTyped = word.line && word.line->metrics.grid;
    const std::optional<int> limit = mostMisfit(fitting, text, wasKnown || isRead, isTyped);
    InkFitting::Found best{{}, limit.value_or(0)};
    for (const std::string& answer : answers)
        if (const std::optional<int> misfit = fitting.misfitOf(answer); misfit && *misfit < best.misfit)
            best = {answer, *misfit};
    for (const LexCursor& lexicon : Lex_WordLexicons())
        if (auto found = fitting.findWord(lexicon, halves, isInCapitals(text), best.misfit); !found.text.empty())
            best = std::move(found);
    return isOtherCase(best.text, text) ? std::string() : best.text;
}

bool Wd_SearchPass(const Part& part, const WordChunk& word, const LetterPictures& pictures) {
    constexpr int fewest = 2;
    const int chunks = countChunks(part);
    if (chunks < fewest || chunks > mostSearchedChunks) return false;
    const std::string better = betterWord(part, word, pictures);
    return !better.empty() && Wd_ApplySearchAnswer(part.first, part.end, better);
}

// Slanted letters lean away from a mark at their foot, and over each other.
int gapBehind(const SChunk& chunk, const WordChunk& word) {
    const int gap = chunk.next->box.left - chunk.box.right;
    return isSlanted(word) && isOneOf(".,", firstCharacter(&chunk)) ? gap - Box_Height(chunk.next->box) / 5 : gap;
}

} // namespace

void Wd_SetSearchPartner(SearchPartner next) { partner() = std::move(next); }
bool Wd_HasSearchPartner() { return bool(partner()); }

std::vector<std::string> Wd_AskSearchPartner(const SearchRequest& request) {
    return partner() ? partner()(request) : std::vector<std::string>();
}

std::vector<SChunk*> Wd_SearchBlanks(const WordChunk& word, int leastGap) {
    // The fewest known words up to a gap
    struct Way {
        SChunk* last; // before the gap
        int words = 0;
        size_t before = 0; // the way without its last word
    };
    std::vector<Way> ways{{nullptr}};
    for (SChunk& chunk : chunksOf(word)) {
        if (chunk.next && gapBehind(chunk, word) <= leastGap) continue;
        Way best{&chunk};
        for (size_t i = 0; i < ways.size(); ++i) {
            SChunk* first = i ? ways[i].last->next : word.schunks;
            if ((!best.words || ways[i].words + 1 < best.words) && isKnownToAnybody({first, chunk.next}))
                best = {&chunk, ways[i].words + 1, i};
        }
        if (best.words) ways.push_back(best);
    }
    std::vector<SChunk*> ends;
    const bool isSpelt = ways.size() > 1 && !ways.back().last->next;
    for (size_t i = isSpelt ? ways.back().before : 0; i; i = ways[i].before) ends.push_back(ways[i].last);
    return ends;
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
