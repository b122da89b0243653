#pragma once

// Looks for known words that fit the ink of doubtful ones better than what was read.

#include "lines/search/InkFitting.h"
#include "text/SChunk.h"
#include "text/WordChunk.h"

#include <functional>
#include <string>
#include <vector>

// A word or a part of one, without the marks around it.
struct SearchRequest {
    std::string text;   // as it was read
    OtherHalves halves; // that belong to it, from the lines beside it
};

// An outside partner who knows other words than the lexicons do. He answers with those that it may be, without the
// other halves, and with the very characters when they are a word.
using SearchPartner = std::function<std::vector<std::string>(const SearchRequest&)>;
void Wd_SetSearchPartner(SearchPartner); // an empty one: nobody answers
bool Wd_HasSearchPartner();
std::vector<std::string> Wd_AskSearchPartner(const SearchRequest&); // nothing without one

// True: a part of the word or all of it has other characters now. It must still have all its readings.
bool Wd_SearchWord(WordChunk&, const LetterPictures&);

// Where several known words were read as one, with gaps at least so wide between them: the last chunk of each but the
// last one, from right to left.
std::vector<SChunk*> Wd_SearchBlanks(const WordChunk&, int leastGap);

inline constexpr int mostSearchedChunks = 100;

// Gives the chunks from the first up to `end` the answer's characters. Chunks that it reads as one character are
// joined. False: it doesn't fit, and they stay as they are.
bool Wd_ApplySearchAnswer(SChunk* first, const SChunk* end, const std::string& answer);
