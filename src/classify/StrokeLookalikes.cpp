/*
 * Reorders the readings of a single upright stroke by the serifs at its ends. The measured ends
 * are looked up in a table that names the readings to put last and tells what becomes of a capital
 * I. Readings trade places while the scores stay where they were in the list, so the best score
 * survives the reordering; only the later step for the capital can change it.
 */
#include "classify/LookalikeChecks.h"
#include "classify/StrokeEnds.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <string_view>
#include <vector>

namespace {

using enum StrokeEnd;

// What such a stroke means for a capital I.
enum class CapitalI { Possible, Doubtful, Excluded };

struct StrokeLook {
    StrokeEnds ends;
    std::string_view unlike; // readings that come after the others
    CapitalI capital;
};

// The ends in the order top left, top right, bottom left, bottom right. Any other stroke may be each of the readings.
// clang-format off
constexpr StrokeLook looks[] = {
    {{Plain, Plain, Plain, Plain}, "1",   CapitalI::Doubtful},
    {{Serif, Plain, Plain, Plain}, "I",   CapitalI::Excluded},
    {{Serif, Plain, Plain, Serif}, "I1",  CapitalI::Excluded},
    {{Serif, Plain, Serif, Serif}, "I",   CapitalI::Excluded},
    {{Serif, Serif, Serif, Serif}, "l1i", CapitalI::Possible},
    {{Faint, Plain, Serif, Serif}, "I?",  CapitalI::Possible},
    {{Faint, Plain, Serif, Faint}, "I?",  CapitalI::Possible},
    {{Faint, Plain, Faint, Serif}, "I?",  CapitalI::Possible},
    {{Faint, Plain, Faint, Faint}, "I?",  CapitalI::Possible},
};
// clang-format on

bool isStroke(const Guess& guess, bool withDottedI) {
    // The test for an empty name must come first, because strchr also finds the terminating zero.
    if (!guess.name[0] || guess.name[1]) return false;
    return std::strchr("1?Il", guess.name[0]) || (withDottedI && guess.name[0] == 'i');
}

Guess* takeOutCapital(SChunk& chunk) {
    Guess* capital = Lex_FindGuessByName(&chunk, "I");
    if (capital) Sc_DetachGuess(&chunk, capital);
    return capital;
}

// The record moves to another place of the list and takes over the score there.
void putInto(Guess& place, const Guess& record) {
    // The link belongs to the place and not to the record, so the chain stays intact. A record
    // that gains score by the move is marked as substituted.
    Guess moved = record;
    moved.next = place.next;
    if (moved.score < place.score) moved.evidence |= Evidence::Substituted;
    moved.score = place.score;
    place = moved;
}

void reorder(SChunk& chunk, std::string_view unlike) {
    const auto isUnlike = [=](const Guess& reading) { return unlike.find(char(reading.name[0])) != unlike.npos; };
    const bool withDottedI = unlike.find('i') != unlike.npos;
    std::vector<Guess*> places;
    for (Guess& reading : readingsOf(chunk))
        if (isStroke(reading, withDottedI)) places.push_back(&reading);
    std::vector<Guess> records;
    for (const Guess* place : places) records.push_back(*place);
    std::stable_partition(records.begin(), records.end(), std::not_fn(isUnlike));
    for (size_t i = 0; i < places.size(); ++i) putInto(*places[i], records[i]);
}

} // namespace

int Wd_ResolveIl1Shape(SChunk& chunk, bool doubtCapital) {
    const bool isOpen = Lang_CharIsEnabled('l') && Lang_CharIsEnabled('1') && Lang_CharIsEnabled('I');
    if (!chunk.guesses || !isOpen || !isStroke(*chunk.guesses, true)) return bestScore(chunk);
    const std::optional<StrokeEnds> ends = strokeEnds(chunk);
    // Missing ends equal no row of the table, so a stroke that could not be measured leaves here
    // too.
    const auto look = std::ranges::find(looks, ends, &StrokeLook::ends);
    if (look == std::end(looks)) return bestScore(chunk);

    reorder(chunk, look->unlike);
    // An only reading is never removed, or the chunk would be left with none.
    const bool isAlone = !chunk.guesses->next;
    if (look->capital == CapitalI::Excluded && !isAlone) {
        if (Guess* capital = takeOutCapital(chunk)) Lex_FreeGuess(capital);
    } else if (look->capital == CapitalI::Doubtful && doubtCapital) {
        if (Guess* capital = takeOutCapital(chunk)) {
            // A score of 80 becomes 72. The record is out of the list while its score changes and
            // is then inserted again.
            capital->score -= capital->score / 10;
            Lex_InsertGuessRecord(&chunk, capital);
        }
    }
    return bestScore(chunk);
}
