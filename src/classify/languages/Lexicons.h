#pragma once

#include "classify/languages/LexiconFile.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// The lexicons that shape and language files brought, and the ones that the current region uses.

namespace LexiconId {
enum { Supplement = 12, Numbers = 48 };
}

// What one file brings.
struct LexiconSection {
    std::map<int, std::unique_ptr<LexiconFile>> lexicons;
    std::vector<std::string> words;
};
// 0 or a KnowledgeError. A shape file has one lexicon and no word list.
int Kf_LoadSectionM(bool isShapeFile, KnowledgeReader& reader, LexiconSection& section);
// Lexicons take the place of those with the same number.
void Lex_AddLexicons(LexiconSection section);

struct LexiconHandle {
    int id;
    LexCursor words;      // the root of its words
    LexCursor otherWords; // without a file when it has no second part
};

// The lexicons of a region, in the order in which they are searched.
struct LexiconSet {
    int optionBits, mode;
    std::vector<LexiconHandle> lexicons;
};

// False when the region has no usable character-set record; no set is active then.
bool Lex_SelectRegionLexicons(int region);
const LexiconSet* Lex_ActiveSet();
// The roots of the active set but for that of numbers: nearly any digits are one.
std::vector<LexCursor> Lex_WordLexicons();
// In the order of their numbers.
std::vector<LexiconHandle> Lex_AllLexicons();
// Null when there is none.
const LexiconHandle* Lex_FindLexicon(int id);
bool Lex_FindInWordList(std::string_view word);
void Lex_ReleaseLexicons();
