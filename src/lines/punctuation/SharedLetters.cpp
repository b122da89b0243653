/*
 * Chooses between Latin and the page's own alphabet for runs of letters that look the same in
 * both. Ln_SettleSharedLetters gathers the runs of the line and its two neighbours, which serve as
 * evidence only, and rewrites those of the line. alphabetOf asks in turn whether just one spelling
 * is possible, whether the run looks like a Roman number or abbreviation, what the lexicons know,
 * and which alphabet the nearest settled runs have.
 */
#include "classify/languages/CharTables.h"
#include "classify/languages/Lexicons.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <span>
#include <vector>

namespace {

enum class Alphabet { Latin, Own };

bool isLatin(char letter) { return uint8_t(letter) < 0x80; }

// What looks the same in Latin letters and in the page's own; m, n and u do where they slant, or are worn.
class SharedLetters {
public:
    SharedLetters() {
        const bool isGreek = Lang_CodePage() == WindowsPage::Greek;
        const std::u16string_view latin = isGreek ? u"ABEZHIKMNOPTYXov" : u"ABCEHKMOPTXYaceopxymnu",
                                  own = isGreek ? u"ΑΒΕΖΗΙΚΜΝΟΡΤΥΧον" : u"АВСЕНКМОРТХУасеорхутпи";
        // Filled both ways, so one table serves either direction. Where a letter has no twin the
        // entry stays 0, by which inAlphabet sees that a spelling is impossible.
        for (size_t i = 0; i < latin.size(); ++i) {
            const uint8_t code = Lang_CodeOf(own[i]);
            twins[size_t(latin[i])] = char(code);
            twins[code] = char(latin[i]);
        }
    }

    // Empty: the alphabet lacks a letter.
    std::string inAlphabet(Alphabet alphabet, std::string_view text) const {
        std::string letters;
        for (const char letter : text)
            letters += isLatin(letter) == (alphabet == Alphabet::Latin) ? letter : twins[uint8_t(letter)];
        return letters.find('\0') == letters.npos ? letters : std::string();
    }

private:
    std::array<char, 256> twins{};
};
constexpr std::string_view nearlyShared = "mnu";

// The order matters: alphabetOf takes the spelling with the greater value.
enum class Known { No, AsBeginning, AsWord };

Known knowledgeOf(std::string_view text) {
    constexpr size_t shortestBeginning = 3;
    Known known = Known::No;
    for (LexCursor cursor : Lex_WordLexicons()) {
        if (!Lex_StepText(text, cursor)) continue;
        if (Lex_WordCategories(cursor)) return Known::AsWord;
        if (text.size() >= shortestBeginning) known = Known::AsBeginning;
    }
    return known;
}

// Letters side by side, of which "IP-адрес" has two runs, and how both alphabets spell them; empty: they lack one.
struct LetterRun {
    std::vector<SChunk*> chunks;
    std::string latin, own;

    bool isSettled() const { return latin.empty() || own.empty(); }
};

void addRuns(std::vector<LetterRun>& runs, const TextLine* line, const SharedLetters& shared) {
    for (WordChunk* word = line ? line->firstWord : nullptr; word; word = word->next) {
        std::string text;
        for (SChunk& chunk : chunksOf(*word)) {
            if (!beginsWith(&chunk, Char::Letter)) continue;
            if (text.empty()) runs.emplace_back();
            LetterRun& run = runs.back();
            run.chunks.push_back(&chunk);
            text += nameOf(*chunk.guesses);
            if (beginsWith(chunk.next, Char::Letter)) continue;
            run.latin = shared.inAlphabet(Alphabet::Latin, text);
            run.own = shared.inAlphabet(Alphabet::Own, text);
            std::string& other = text == run.latin ? run.own : run.latin;
            const bool looksTheSame = run.latin.find_first_of(nearlyShared) == std::string::npos;
            // With m, n or u the spelling that was not read needs a lexicon to have it as a whole
            // word. Cyrillic "тип" would be "mun" in Latin; if that is no word, it is cleared and
            // the run is settled as Cyrillic.
            if (!looksTheSame && knowledgeOf(other) != Known::AsWord) other.clear();
            text.clear();
        }
    }
}

// Roman numbers, and most abbreviations that no list has.
bool isLatinSign(const LetterRun& run) {
    const auto isCapital = [](char letter) { return Lang_CharHasFlags(uint8_t(letter), Char::Capital); };
    // For such letters the first character as it was read decides. If it isn't Latin, the run is
    // not forced into the other alphabet but goes on to the lexicons.
    if (run.latin.find_first_not_of("IXCM") == std::string::npos) return isLatin(char(firstCharacter(run.chunks[0])));
    return std::ranges::count_if(run.latin, isCapital) > 1 && knowledgeOf(run.latin) == Known::No &&
           knowledgeOf(run.own) == Known::No;
}

// How many of the nearest settled runs are Latin; below 0: not all.
template<class Runs> int countLatin(const Runs& runs, int most) {
    int latin = 0;
    for (const LetterRun& run : runs) {
        if (!run.isSettled()) continue;
        // A single settled run without a Latin spelling outweighs those counted before it;
        // unsettled ones are passed over.
        if (run.latin.empty()) return -most;
        if (++latin == most) break;
    }
    return latin;
}

Alphabet alphabetOf(std::span<const LetterRun> runs, size_t place) {
    const LetterRun& run = runs[place];
    if (run.isSettled()) return run.own.empty() ? Alphabet::Latin : Alphabet::Own;
    if (isLatinSign(run)) return Alphabet::Latin;
    const Known latin = knowledgeOf(run.latin), own = knowledgeOf(run.own);
    if (latin != own) return latin > own ? Alphabet::Latin : Alphabet::Own;
    const int asked = beginsWith(run.chunks[0], Char::Capital) ? 2 : 1; // behind "Το" may stand a name
    const int before = countLatin(std::views::reverse(runs.first(place)), 1),
              behind = countLatin(runs.subspan(place + 1), asked);
    // Latin needs at least one Latin neighbour and none against it on either side. With 1 before
    // and 0 behind it is Latin; with 1 and -2, or with no settled neighbours at all, it is the
    // page's own.
    const bool isLatin = before + behind > 0 && before >= 0 && behind >= 0;
    return isLatin ? Alphabet::Latin : Alphabet::Own;
}

} // namespace

void Ln_SettleSharedLetters(TextLine& line) {
    if (Lang_IsLatinScript() || Lex_WordLexicons().size() < 2) return;
    const SharedLetters shared;
    std::vector<LetterRun> runs;
    // The runs must stand in reading order, since alphabetOf looks backwards and forwards from a
    // place, across the ends of the line. A line that is null adds none.
    addRuns(runs, line.prev, shared);
    const size_t first = runs.size();
    addRuns(runs, &line, shared);
    const size_t end = runs.size();
    addRuns(runs, line.next, shared);
    for (size_t place = first; place < end; ++place) {
        const Alphabet alphabet = alphabetOf(runs, place);
        for (SChunk* chunk : runs[place].chunks)
            if (const std::string name = shared.inAlphabet(alphabet, nameOf(*chunk->guesses)); !name.empty())
                Lex_SetGuessName(chunk->guesses, name.c_str());
    }
}
