#pragma once

// How much speaks against a text by the words in it that nobody knows, and by marks that are rare.

#include "classify/languages/LexiconFile.h"
#include "lines/search/PageWords.h"

#include <string>
#include <string_view>
#include <vector>

// What follows behind a text and a blank, or on the next line. End: its line is short, as the last one of a paragraph.
enum class Sequel { Small, Capital, End, Other };

// "3Q", "3Q13", "Q3"
bool isQuarter(std::string_view word);

// Of French: "XIXe", "Ier"
bool isRomanOrdinal(std::string_view word);

class Spelling {
public:
    // And the active lexicons.
    Spelling(const PageWords&, Sequel);

    // Words that the first reading took for known ones: the host may know them, or they go on from the line above.
    void alsoKnow(std::string_view text);

    // And the search partner's words that look like those of the texts. He isn't asked where the first one, which is
    // the likeliest, has a known word. False: he has no more.
    bool askPartner(const std::vector<std::string>& texts);

    // The text has an l by itself, rather than an I or a 1.
    void expectLitre();

    // `isWhole`: the last word does not go on. Costs are those of FrameChances.h.
    float costOf(std::string_view text, bool isWhole) const;

    // Whether such a word is known; or, unless `isWhole`, one that begins so.
    bool knows(std::string_view word, bool isWhole) const;

private:
    std::vector<LexCursor> lexicons;
    const PageWords& shown;
    const Sequel sequel;
    std::vector<std::string> others;
    bool expectsLitre = false;

    bool isKnownWithCapital(std::string_view word, bool isWhole) const;
    float costOfParts(std::string_view word) const;
    float costOfMarks(std::string_view word, std::string_view marks) const;
};
