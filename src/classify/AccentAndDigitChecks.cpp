#include "classify/LookalikeChecks.h"
#include "classify/languages/CharLookups.h"
#include "classify/networks/NetworkScore.h"
#include "classify/networks/ShapeNetworks.h"
#include "classify/templates/CharFeatures.h"
#include "text/ChunkRaster.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr int bestPossible = 1000;

// Places in an accent group. The base letter has place 0.
namespace Accent {
enum {
    None,
    Acute,
    DoubleAcute,
    Breve,
    Caron,
    Cedilla,
    DotOfI,
    Grave,
    Circumflex,
    Ring,
    Ogonek,
    Tilde,
    DotAbove,
    Greek,
    Macron,
    Diaeresis,
    Count
};
}
using AccentScores = std::array<int, Accent::Count>;

bool isBelowLetter(int accent) { return accent == Accent::Cedilla || accent == Accent::Ogonek; }

// With an accent above the letter.
bool hasOtherNativeForm(const ConfusionEntry& group, uint8_t code) {
    for (int accent = Accent::Acute; accent < Accent::Count; ++accent) {
        const uint8_t member = group.members[accent - 1];
        if (member != code && !isBelowLetter(accent) && Lang_CharIsEnabled(member) && !Lang_CharIsConfusable(member))
            return true;
    }
    return false;
}

struct AccentedReading {
    Guess* reading;
    int baseLetter, accent;
};

std::vector<AccentedReading> accentedReadings(const SChunk& chunk) {
    std::vector<AccentedReading> found;
    for (Guess& reading : readingsOf(chunk)) {
        const uint8_t code = reading.name[0];
        const int baseLetter = Lex_IsSingleChar(&reading) ? Lang_CharLookAlikeKey(code) : 0;
        if (baseLetter) found.push_back({&reading, baseLetter, Lang_CharGroupPosition(code)});
    }
    return found;
}

// Accents that the language does not have lend their scores to those that look like them.
void Cls_MergeGroupScores(int baseLetter, AccentScores& scores) {
    const auto lend = [&](int from, int to) { scores[to] = std::max(scores[to], scores[from]); };
    if (Lang_GroupPositionInUse(Accent::Greek)) {
        const bool isOwnI = baseLetter == 'i' && Lang_CharIsEnabled('i') && !Lang_CharIsConfusable('i');
        if (!isOwnI) lend(Accent::DotOfI, Accent::Greek);
        lend(Accent::Acute, Accent::Greek);
    } else {
        lend(Accent::Greek, Accent::DotOfI);
    }
    if (!Lang_GroupPositionInUse(Accent::DoubleAcute)) lend(Accent::DoubleAcute, Accent::Diaeresis);
    if (Lang_GroupPositionInUse(Accent::Breve)) scores[Accent::Breve] = scores[Accent::Caron]; // one to the network
    if (!Lang_GroupPositionInUse(Accent::Ring)) lend(Accent::Ring, Accent::DotAbove);
}

// How the ink of some rows spreads.
struct Spread {
    double across = 0, down = 0, both = 0; // both: below 0 where it runs from the lower left to the upper right

    Spread(const ByteRaster& raster, int firstRow) {
        double ink = 0, x = 0, y = 0;
        for (int row = firstRow; row < raster.height; ++row)
            for (int column = 0; column < raster.width; ++column) {
                if (!raster.row(row)[column]) continue;
                ++ink, x += column, y += row;
                across += column * column, down += row * row, both += column * row;
            }
        across = ink * across - x * x, down = ink * down - y * y, both = ink * both - x * y;
    }
};

// From -1, as an acute accent, to 1, as a grave one. Slanted print leans by itself, as the lower half of the i shows,
// but its accents less than its dots.
double leanOf(const ByteRaster& mark, const ByteRaster& letter) {
    const Spread stem(letter, letter.height / 2), ink(mark, 0);
    const double slant = stem.down > 0 ? stem.both / stem.down / 2 : 0;
    const double across = ink.across - 2 * slant * ink.both + slant * slant * ink.down;
    return across > 0 && ink.down > 0 ? (ink.both - slant * ink.down) / std::sqrt(across * ink.down) : 0;
}

// What is above an i has too few pixels for the network to tell a dot from an accent, but only accents lean.
void judgeByLean(double lean, AccentScores& scores) {
    constexpr double leans = 0.36; // dots of worn print reach 0.25, accents 0.45
    constexpr int sure = 500, alike[] = {Accent::DotOfI, Accent::Acute, Accent::Grave};
    int best = 0;
    for (int accent : alike) best = std::max(best, scores[accent]);
    for (int accent = Accent::Acute; accent < Accent::Count; ++accent)
        if (Lang_GroupPositionInUse(accent) && scores[accent] > best) return;
    const int seen = lean < -leans ? Accent::Acute : lean > leans ? Accent::Grave : Accent::DotOfI;
    for (int accent : alike) scores[accent] = accent == seen ? std::max(best, sure) : 0;
}

AccentScores accentScores(const Network& network, int baseLetter) {
    AccentScores scores{};
    for (size_t i = 0; i < network.results.size(); ++i)
        if (network.codes[i] < Accent::Count) scores[network.codes[i]] = Cls_NetScoreToScore(network.results[i]);
    Cls_MergeGroupScores(baseLetter, scores);
    return scores;
}

// Plain letters are far more frequent, so that an accent must be seen clearly. To i its dot is plain.
int bestAccent(const AccentScores& scores, int baseLetter) {
    constexpr int clearLead = 200;
    const int plain = baseLetter == 'i' ? Accent::DotOfI : Accent::None;
    int best = plain;
    for (int accent = Accent::Acute; accent < Accent::Count; ++accent)
        if (Lang_GroupPositionInUse(accent) && scores[accent] > std::max(scores[best], scores[plain] + clearLead))
            best = accent;
    return best;
}

// Raises the readings with the accent that was seen and drops those with quite another one.
void rescoreAccented(SChunk& chunk, const std::vector<AccentedReading>& readings, const AccentScores& scores,
                     int seen) {
    constexpr int unlikely = 100, farBelow = 250;
    const int baseLetter = readings.front().baseLetter, firstScore = readings.front().reading->score;
    bool isRead = false;
    for (const auto& [reading, ownBase, accent] : readings) {
        const int ofAccent = scores[accent];
        int score = reading->score;
        if (ofAccent < unlikely || (seen != Accent::DotOfI && ofAccent < scores[seen] - farBelow)) {
            score = 0;
        } else if (accent == seen && ownBase == baseLetter) {
            score = firstScore + firstScore * ofAccent / 6000;
            isRead = true;
        } else if (accent == seen) {
            score += score * ofAccent / 10000;
        }
        Lex_SetGuessScore(reading, std::min(score, bestPossible), Evidence::Accent);
    }
    const CodePair pair = chunk.guesses->codePair;
    Sc_SortGuesses(&chunk);
    const ConfusionEntry* group = Lang_FindConfusionEntry(baseLetter);
    if (isRead || !group || !group->members[seen - 1]) return;
    const char name[] = {char(group->members[seen - 1]), 0};
    Lex_InsertGuess(&chunk, name, &pair, std::min(firstScore + 2, bestPossible), Evidence::Accent);
}

bool isDigit(const Guess& reading) {
    return Lex_IsSingleChar(&reading) && reading.name[0] >= '0' && reading.name[0] <= '9';
}

struct Vote {
    uint8_t code;
    int score, lead; // over the next best
};
Vote strongestVote(const Network& network) {
    Vote best{0, -1, 0};
    int second = 0;
    for (size_t i = 0; i < network.results.size(); ++i) {
        const int score = Cls_NetScoreToScore(network.results[i]);
        if (score > best.score) {
            second = std::max(best.score, 0);
            best = {uint8_t(network.codes[i]), score, 0};
        } else {
            second = std::max(second, score);
        }
    }
    best.lead = best.score - second;
    return best;
}

}

bool Cls_LookalikeCheck(const SChunk* chunk) {
    constexpr int farthestBelowBest = 300;
    const Guess* first = chunk->guesses;
    if (!first || !Lang_GetLookAlikeSwitch() || !Nn_ShapeNetwork(ShapeNetwork::Accents)) return false;
    if (Lex_IsSingleChar(first) && Lang_CharHasFlags(first->name[0], Char::Sign)) return false;

    int lastAccent = Accent::None;
    for (const Guess& reading : readingsOf(*chunk)) {
        const uint8_t code = reading.name[0];
        if (!Lex_IsSingleChar(&reading) || reading.evidence & Evidence::Accent) continue;
        if (chunk->pieces == 1 && code == 'i') continue;
        if (chunk->pieces == 1 && code == '/') return false;
        const int baseLetter = Lang_CharLookAlikeKey(code);
        const ConfusionEntry* group = baseLetter ? Lang_FindConfusionEntry(baseLetter) : nullptr;
        if (!group) continue;
        if (const int accent = Lang_CharGroupPosition(code)) lastAccent = accent;
        // The part above the neck says nothing about marks below the letter.
        if (!isBelowLetter(lastAccent) && hasOtherNativeForm(*group, code))
            return first->score - reading.score <= farthestBelowBest;
    }
    return false;
}

int Cls_ResolveLookalikes(SChunk* chunk) {
    constexpr int weakest = 200;
    Network* network = Nn_ShapeNetwork(ShapeNetwork::Accents);
    const std::vector<AccentedReading> readings = accentedReadings(*chunk);
    if (!network || readings.empty()) return bestScore(*chunk);
    ByteRaster scratch{};
    const ByteRaster& letter = rasterOf(*chunk, scratch);
    const std::optional<ByteRaster> accentPart = Cls_TrimCharRaster(letter);
    if (!accentPart || !Nn_JudgePicture(*network, *accentPart)) return bestScore(*chunk);

    const int baseLetter = readings.front().baseLetter;
    AccentScores scores = accentScores(*network, baseLetter);
    if (baseLetter == 'i') judgeByLean(leanOf(*accentPart, letter), scores);
    int seen = bestAccent(scores, baseLetter);
    if (seen == Accent::None || scores[seen] < weakest) return bestScore(*chunk);
    if (baseLetter == 'i' && seen == Accent::DotAbove) {
        scores[Accent::DotOfI] = scores[Accent::DotAbove];
        seen = Accent::DotOfI;
    }
    rescoreAccented(*chunk, readings, scores, seen);
    return bestScore(*chunk);
}

bool Cls_DigitContextCheck(const SChunk* chunk) {
    constexpr int sure = 700;
    const Guess* first = chunk->guesses;
    if (!first || !isDigit(*first) || first->score > sure || !Nn_ShapeNetwork(ShapeNetwork::Digits)) return false;
    for (const Guess* other = first->next; other; other = other->next)
        if (Lang_CharHasFlags2(other->name[0], Variant::LikeDigit)) return false;
    return true;
}

int Cls_ResolveDigit(SChunk* chunk) {
    constexpr int weakest = 300, clearLead = 200, clearLeadOverSeven = 300;
    Network* network = Nn_ShapeNetwork(ShapeNetwork::Digits);
    ByteRaster scratch{};
    if (!network || !chunk->guesses || !Nn_JudgePicture(*network, rasterOf(*chunk, scratch))) return bestScore(*chunk);

    const Guess& first = *chunk->guesses;
    const Vote digit = strongestVote(*network);
    const int neededLead = first.name[0] == '7' ? clearLeadOverSeven : clearLead;
    if (digit.code == first.name[0] || digit.score < weakest || digit.lead < neededLead) return first.score;
    if (!Lang_CharIsEnabled(digit.code)) return first.score;

    const int score = std::min(first.score + 2, bestPossible);
    const CodePair pair = first.codePair;
    const char name[] = {char(digit.code), 0};
    if (Guess* known = Lex_FindGuessByName(chunk, name))
        Lex_SetGuessScore(known, score, Evidence::Network);
    else
        Lex_InsertGuess(chunk, name, &pair, score, Evidence::Network);
    Sc_SortGuesses(chunk);
    return score;
}
