#pragma once

// How well text fits the ink of a word, when its letters look as they do elsewhere on the page.

#include "classify/languages/LexiconFile.h"
#include "lines/search/LetterPictures.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The letters of a word that stand in other lines.
struct OtherHalves {
    std::string before, after;
};

class InkFitting {
public:
    // The pictures and the ink must outlive it. The chunks are those of the ink: their readings stand in for letters
    // of which the page has shown no picture yet.
    InkFitting(const LetterPictures&, const InkColumns&, const SChunk* first, const SChunk* end);

    int ink() const { return inkBefore.back(); }
    // The pixels that differ; nothing when a letter is not known at all.
    std::optional<int> misfitOf(std::string_view text);

    struct Found {
        std::string text; // empty: none
        int misfit;
    };
    // The word of the lexicon that fits best, with fewer pixels that differ than the limit; without its other halves.
    // All but the first letter are small, or all are capitals.
    Found findWord(const LexCursor& lexicon, const OtherHalves&, bool inCapitals, int limit);

private:
    // A letter at its place in the word.
    struct Placed {
        int end, misfit;
    };
    struct OwnReading {
        uint8_t code;
        int start, end, misfit;
    };
    struct Picture {
        const LetterPicture* letter;
        std::vector<int> misfits; // by start; -1: not measured yet
    };
    // The start of a word, up to some column.
    struct Beginning {
        LexCursor cursor;
        int misfit, letters;
        uint8_t code;          // of its last letter
        int before, beforeEnd; // the beginning without that letter, and where that one ends
    };

    void findPlaces(uint8_t code, int from);
    int missed(int end) const { return inkBefore.back() - inkBefore[size_t(end)]; }
    static void keep(const Beginning&, std::vector<Beginning>&); // among the best
    void extend(uint8_t code, int end, int limit);
    std::string spelt(int end, int index) const;

    const InkColumns& word;
    std::vector<int> inkBefore; // by column, beyond the last one, too
    std::vector<Placed> places; // of the last letter for which they were looked for
    std::vector<int> placeAt;   // by the end of a letter, while its places are looked for; -1: none yet
    std::array<std::vector<Picture>, 256> pictures;
    std::vector<OwnReading> ownReadings;
    std::vector<uint8_t> letters; // codes of all letters that can be placed
    std::vector<std::vector<Beginning>> beginnings;
};
