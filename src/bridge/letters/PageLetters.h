#pragma once

// What a host gets of a page that the engine has read: its letters.

#include "bridge/PagePreparation.h"
#include "host/HostPage.h"
#include "host/LetterContainer.h"
#include "host/WordChecker.h"

#include <span>
#include <string_view>

// Adds the letters of the page that the engine holds, at their places on the original, and marks the words that
// `words` knows (null: all). Goes by std::ref into PageReading::takeText, which then needs no memory.
struct LetterTaker {
    hostara::LetterContainer& letters;
    hostara::Page* original;
    hostara::WordChecker* words;

    bool operator()(hostara::Page& prepared, const PagePreparation&) const;
};

// Turns the tagged page text of a page into the host's letters. codePage is the host's number of the code page of the
// text. False when the page is none; then nothing is added.
bool ParseTAVO(std::string_view text, int codePage, hostara::Page* hostPage, hostara::LetterContainer& letters);

// Looks up the words of a page in the host's dictionaries and marks their letters with the result. Without a checker
// every word counts as confirmed; one that throws leaves the rest unconfirmed.
void checkWords(const hostara::Page& page, hostara::WordChecker* checker, std::span<hostara::Letter> letters);
