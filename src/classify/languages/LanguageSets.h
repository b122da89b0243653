#pragma once

#include <cstdint>
#include <span>
#include <vector>

struct WordChunk;

// Which characters and languages apply to a zone. A zone's region object names its character-set record
// (charSetSpec); that names a language set and, at will, a filter of characters. Record 1 always exists: the
// shape file's own characters, no language.

// Languages have the numbers from 0 to 89, sets of several ones those from 256 on.
namespace LanguageNumber {
enum {
    Spanish = 4,
    Italian = 5,
    Portuguese = 11,
    Russian = 13,
    Polish = 32,
    Czech = 33,
    Hungarian = 34,
    Greek = 36,
    AsciiEnglish = 47,     // beside another script, Latin letters take that script's shapes
    PolishAndEnglish = 84, // and so on: languages with Latin letters or English words between their own
    CzechAndEnglish = 85,
    HungarianAndEnglish = 86,
    RussianAndEnglish = 87,
    GreekAndEnglish = 88,
    Count = 90,
    FirstMixedSet = 256
};
}

namespace SpecKind {
enum { Unused = 1, CharFilter = 2, LexiconOptions = 3, LanguageSet = 4 };
}

// The lexicons that words are looked up in.
namespace LexiconMode {
enum { NumbersOnly, OfLanguages, None };
}

struct SpecEntry {
    int kind, value;
};
struct CharSetSpec {
    std::vector<int> unused, lexiconOptions, charFilters;
    int languageSet = 0;
    int lexiconMode = LexiconMode::OfLanguages;
};

int Lang_Startup();
void Lang_Shutdown();
void Lang_ReleaseLanguageData();
// Lets go of all shape and language data; -120 when the engine's state forbids it.
int Lang_UnloadLanguages();

// The codes up to the first 0 become a filter; answers its number (above 0).
int Lang_RegisterZoneCharFilter(std::span<const uint8_t> codes);
// The number of the new set; a set of one language has the language's own number, the empty one 0, mixed ones 256 on.
int Lang_RegisterLanguageSet(std::span<const int> languages);
// The number of the new record, or -101 for an unknown kind.
int Lang_RegisterCharSetSpec(std::span<const SpecEntry> entries, int lexiconMode);

// Null: not registered.
const CharSetSpec* Lang_FindCharSetSpec(int spec);
// Entries in the order unused, lexicon options, filters, language set.
std::vector<SpecEntry> Lang_GetSpecEntries(int spec);
// Empty when the region has no filter.
std::vector<uint8_t> Lang_GetZoneCharFilter(int region);
// -320 when the region's record or its set is not registered, else the count of languages.
int Lang_GetZoneLanguages(int region, std::vector<int>& languages);
// Every language that was ever in a set, in the order of its first registration.
const std::vector<int>& Lang_GetAllLanguages();

// Makes the characters and lexicons of the word's region the active ones; nothing to do while the region is the same.
void Lang_SelectRegionCharSet(const WordChunk* word);
void Lang_ResetActiveRegion();
