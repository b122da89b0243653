// How many letters the engine reads right, alone and without their line, from fonts that it has not learnt from.
// Prints a table; `test_letters` can be run by itself.

#include "FontList.h"
#include "LetterPress.h"
#include "Pictures.h"
#include "classify/ClassifierDecision.h"
#include "classify/DrawnInk.h"
#include "classify/Reclassification.h"
#include "classify/WithKnowledge.h"
#include "classify/languages/CharLookups.h"
#include "classify/templates/TemplateMatcher.h"
#include "text/ReadingList.h"
#include "text/WordChunk.h"

#include <cstdio>
#include <map>

namespace {

using maker::Script;

// One kind of print to measure. Each copy of a letter draws its own size between the two point
// limits, and the two floors are the least shares that let the test pass.
struct Print {
    int dpi;
    double fewestPoints, mostPoints;
    double floorOfTemplates, floor; // percent right by templates alone, and by all that the engine asks
};

// 84 characters, so three copies make at most 252 prints per font and kind.
constexpr std::string_view letters =
    "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789!\"#$%&'()*+,-./:;=?@[]";

class HeldOutLetters : public WithKnowledge {
protected:
    // Hangs all connected pieces of the raster into one chunk. The raster must hold ink, since the
    // first piece starts the chunk. The pieces stay owned by ink, which therefore has to outlive
    // the chunk.
    static SChunk* chunkOf(const ByteRaster& raster, Ink& ink) {
        const std::vector<ScanFragment*> pieces = ink.pieces(raster);
        SChunk* chunk = Sc_NewFromFragment(pieces[0]);
        for (size_t i = 1; i < pieces.size(); ++i) Sc_AppendComb(chunk, pieces[i]);
        chunk->pieces = int(pieces.size());
        chunk->box = wholeOf(raster);
        return chunk;
    }

    // As a word of one letter is read: once, and with more effort when that gives nothing.
    char32_t read(const ByteRaster& raster) {
        constexpr int readable = 180;
        Ink ink;
        SChunk* chunk = chunkOf(raster, ink);
        // Only the first piece is named here; the others hang on it through the next pointers that
        // Ink::pieces sets.
        WordChunk word{.box = chunk->box, .fragments = chunk->combs->item};
        if (Cls_ClassifySChunk(&word, chunk, Visit::First, ChunkReading::Again) < readable)
            Cls_ClassifySChunk(&word, chunk, Visit::Again, ChunkReading::Again);
        // No guess, or a guess of several characters, comes back as 0, which the list of mistakes
        // shows as "not at all".
        const Guess* best = chunk->guesses;
        const char32_t seen = best && Lex_IsSingleChar(best) ? maker::unicodeOf(Script::Western, best->name[0]) : 0;
        // best points into the chunk, so seen is worked out before this.
        Sc_Destroy(chunk);
        return seen;
    }

    static char32_t bestTemplate(ByteRaster raster, int pieces) {
        SChunk chunk{};
        chunk.box = wholeOf(raster);
        chunk.raster = &raster;
        chunk.pieces = pieces;
        CandidateList list;
        // The first candidate may be looked at only after a match; codes from FirstLigature on are
        // no single letter and give 0.
        const bool isSingle =
            Tm_MatchTwice(list, &chunk, nullptr, Visit::First) && list.candidates[0].code < CharCode::FirstLigature;
        return isSingle ? maker::unicodeOf(Script::Western, uint8_t(list.candidates[0].code)) : 0;
    }

    struct Percentages {
        double byTemplates, byAll;
    };
    // o, O and 0 count as one, as do all that only size and place tell apart.
    Percentages measure(const std::vector<maker::FontEntry>& fonts, const Print& kind) {
        std::map<std::pair<char32_t, char32_t>, int> mistakes;
        int printed = 0, right = 0, rightTemplates = 0;
        for (size_t font = 0; font < fonts.size(); ++font) {
            maker::LetterPress press(fonts[font]);
            // Seeded with the font's place in the list, so that a run can be repeated. Size and
            // wear come from the same stream: another letter or copy changes the later prints of
            // that font.
            maker::RandomNumbers wear(font);
            for (const char letter : letters)
                for (int copy = 0; copy < 3; ++copy) {
                    const double points = wear.between(kind.fewestPoints, kind.mostPoints);
                    const auto print =
                        press.print(std::u32string(1, letter), maker::officePrint(points, kind.dpi, wear), wear);
                    // A letter that yields no print is left out of the count and does not weigh on
                    // the percentages.
                    if (!print) continue;
                    const char32_t seen = read(print->raster);
                    const char32_t picture = pictureOf(Script::Western, letter);
                    const bool isRight = pictureOf(Script::Western, seen) == picture;
                    rightTemplates += pictureOf(Script::Western, bestTemplate(print->raster, print->pieces)) == picture;
                    ++printed;
                    right += isRight;
                    if (!isRight) ++mistakes[{letter, seen}];
                }
        }
        const Percentages percentages{100.0 * rightTemplates / printed, 100.0 * right / printed};
        std::printf("%d dpi, %2g to %2g points: %.1f %% of %d right, %.1f %% by templates alone. Most often wrong:",
                    kind.dpi, kind.fewestPoints, kind.mostPoints, percentages.byAll, printed, percentages.byTemplates);
        printMistakes(mistakes);
        return percentages;
    }

private:
    static void printMistakes(const std::map<std::pair<char32_t, char32_t>, int>& mistakes) {
        // Turned round to sort by count, largest first. A multimap, because several pairs may have
        // been confused equally often.
        std::multimap<int, std::pair<char32_t, char32_t>, std::greater<>> byCount;
        for (const auto& [pair, count] : mistakes) byCount.insert({count, pair});
        int listed = 0;
        for (const auto& [count, pair] : byCount) {
            if (++listed > 8) break;
            const auto& [letter, seen] = pair;
            if (seen > ' ' && seen < 127)
                std::printf(" %c as %c,", char(letter), char(seen));
            else
                std::printf(seen ? " %c as U+%04X," : " %c not at all,", char(letter), unsigned(seen));
        }
        std::puts("");
    }
};

TEST_F(HeldOutLetters, AreReadRight) {
    const std::vector<maker::FontEntry> fonts =
        fontsFor(maker::readFontList(KNOWLEDGE_SOURCES "/fonts.txt"), maker::FontUse::HeldOut);
    // The size in pixels is points times dpi over 72: 8 points at 200 dpi make about 22, 6 points
    // at 300 make 25. These two smallest kinds have the lowest floors, 95 and 96.5 percent.
    for (const Print& kind :
         {Print{300, 8, 14, 97, 98}, {300, 14, 28, 97.5, 98.5}, {300, 6, 8, 95, 96.5}, {200, 8, 14, 95, 96.5}}) {
        choosePage(kind.dpi);
        const Percentages right = measure(fonts, kind);
        EXPECT_GE(right.byTemplates, kind.floorOfTemplates);
        EXPECT_GE(right.byAll, kind.floor);
    }
}

// A word may call for a certain letter where none was read.
TEST_F(HeldOutLetters, AreTriedAsOneLetterOnly) {
    constexpr int goodMatch = 160;
    maker::LetterPress press(
        fontsFor(maker::readFontList(KNOWLEDGE_SOURCES "/fonts.txt"), maker::FontUse::HeldOut).front());
    maker::RandomNumbers wear(1);
    for (const char letter : std::string_view("aegmt")) {
        const auto print = press.print(std::u32string(1, letter), maker::officePrint(12, 300, wear), wear);
        // Each of the 25 pairs gets a new chunk, so no guess of an earlier trial remains. The five
        // with equal letters must reach 160, the other twenty must stay below.
        for (const char tried : std::string_view("aegmt")) {
            Ink ink;
            SChunk* chunk = chunkOf(print->raster, ink);
            WordChunk word{.box = chunk->box, .fragments = chunk->combs->item};
            const int match = Cls_RematchSChunk(chunk, &word, Visit::Last, std::string(1, tried).c_str());
            EXPECT_EQ(match >= goodMatch, tried == letter) << letter << " as " << tried << ": " << match;
            // Even a poor match may leave guesses, but only for the letter asked for.
            for (const Guess* guess = chunk->guesses; guess; guess = guess->next)
                EXPECT_EQ(readingText(*guess)[0], tried);
            Sc_Destroy(chunk);
        }
    }
}

}
