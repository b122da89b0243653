/*
 * Registers language sets, character filters and the specs that combine them, and switches the
 * engine to the right ones as words come from different regions. A region names a spec, and the
 * spec names a set and filters, each by number. Lang_SelectRegionCharSet follows the region of the
 * word and has the character table and the lexicons selected anew when the regions differ in their
 * set. Lang_Startup must run before other registrations, because it clears the registries and
 * takes the first spec number for language 0.
 */
#include "classify/languages/LanguageSets.h"

#include "classify/languages/CharTables.h"
#include "classify/languages/CharsetTableFile.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/Lexicons.h"
#include "engine/ApiGuard.h"
#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <array>
#include <map>

namespace {

constexpr int noRegion = 65535;
constexpr int unknownKind = -101, noSet = -320;

// Entries are only added until startup or shutdown clears everything, so a number once given out
// stays valid.
struct Registries {
    std::vector<std::vector<uint8_t>> charFilters; // number 1 first
    std::vector<CharSetSpec> specs;
    std::map<int, std::vector<int>> languageSets;
    int nextMixedSet = LanguageNumber::FirstMixedSet;
    std::vector<int> allLanguages;
    int activeRegion = noRegion;
} registries;

void registerLanguages(int set, std::span<const int> languages) {
    registries.languageSets[set].assign(languages.begin(), languages.end());
    // Keeps the languages in the order of their first registration, without duplicates.
    for (const int language : languages)
        if (std::ranges::find(registries.allLanguages, language) == registries.allLanguages.end())
            registries.allLanguages.push_back(language);
}

// 0 is no spec's number, so a lookup with it finds nothing.
int charSetSpecOf(int region) {
    const RegionObject* object = Obj_At(region);
    return object ? object->charSetSpec : 0;
}

// A text zone may head a chain of others; then the one around the word counts.
int regionAround(const WordChunk& word) {
    const RegionObject* head = Obj_At(word.region);
    // Only the head of a chain with at least one further zone is looked into. If none of the zones
    // contains the word's box, the word's own region counts.
    if (!head || !Obj_IsTextType(word.region) || head->chainHead > 0 || head->chainNext < 1) return word.region;
    const int linked = Obj_FindChainedContaining(word.region, word.box);
    return linked > 0 ? linked : word.region;
}

}

int Lang_Startup() {
    registries = {};
    Lang_RegisterLanguageSet(std::array{0});
    Lang_RegisterCharSetSpec(std::array{SpecEntry{SpecKind::LanguageSet, 0}}, LexiconMode::OfLanguages);
    return 0;
}

// The registries are left alone, so sets, filters and specs keep their numbers when other files
// are loaded.
void Lang_ReleaseLanguageData() {
    Lex_ReleaseLexicons();
    Kf_FreeSectionT();
    Lang_FreeCharTables();
    Nn_FreeSectionN();
}

int Lang_UnloadLanguages() {
    if (const int refusal = Eng_CheckApi(Api::UnloadLanguages)) return refusal;
    Lang_ReleaseLanguageData();
    // With the code page at 0 and the flag cleared, Lang_LoadShapeFile accepts a file for another
    // script.
    Eng_SetState(State::CodePage, 0);
    Eng_ClearFlags(Engine::HasLanguages);
    return 0;
}

void Lang_Shutdown() {
    Lang_ReleaseLanguageData();
    Lang_FreeCharsetTable();
    registries = {};
}

// The codes end at the first 0, if there is one. Equal filters are not recognised; each call gives
// a new number, from 1 up.
int Lang_RegisterZoneCharFilter(std::span<const uint8_t> codes) {
    registries.charFilters.emplace_back(codes.begin(), std::ranges::find(codes, 0));
    return int(registries.charFilters.size());
}

// A single language is its own set number, so {3} gives 3 however often it is registered, and no
// language at all gives 0. Several languages get a new number from FirstMixedSet up with each
// call, even for the same list.
int Lang_RegisterLanguageSet(std::span<const int> languages) {
    if (languages.size() > 1) {
        registerLanguages(registries.nextMixedSet, languages);
        return registries.nextMixedSet++;
    }
    const int language = languages.empty() ? 0 : languages[0];
    registerLanguages(language, std::array{language});
    return language;
}

int Lang_RegisterCharSetSpec(std::span<const SpecEntry> entries, int lexiconMode) {
    CharSetSpec spec{.lexiconMode = lexiconMode};
    for (const SpecEntry& entry : entries) {
        switch (entry.kind) {
        case SpecKind::Unused: spec.unused.push_back(entry.value); break;
        case SpecKind::CharFilter: spec.charFilters.push_back(entry.value); break;
        case SpecKind::LexiconOptions: spec.lexiconOptions.push_back(entry.value); break;
        // A later entry replaces the set, while the other kinds collect all their values.
        case SpecKind::LanguageSet: spec.languageSet = entry.value; break;
        // Returns before the spec is stored, so no number is used up.
        default: return unknownKind;
        }
    }
    registries.specs.push_back(std::move(spec));
    return int(registries.specs.size());
}

// Numbers start at 1. The pointer leads into a vector and may dangle once another spec is
// registered.
const CharSetSpec* Lang_FindCharSetSpec(int spec) {
    if (spec < 1 || spec > int(registries.specs.size())) return nullptr;
    return &registries.specs[spec - 1];
}

std::vector<SpecEntry> Lang_GetSpecEntries(int number) {
    const CharSetSpec* spec = Lang_FindCharSetSpec(number);
    if (!spec) return {};
    std::vector<SpecEntry> entries;
    const auto add = [&](int kind, const std::vector<int>& values) {
        for (const int value : values) entries.push_back({kind, value});
    };
    // The entries come back grouped by kind, not in the order they were registered: filter 2, set
    // 5, option 1 are returned as option 1, filter 2, set 5. A set is listed even if none was
    // given.
    add(SpecKind::Unused, spec->unused);
    add(SpecKind::LexiconOptions, spec->lexiconOptions);
    add(SpecKind::CharFilter, spec->charFilters);
    add(SpecKind::LanguageSet, {spec->languageSet});
    return entries;
}

std::vector<uint8_t> Lang_GetZoneCharFilter(int region) {
    const CharSetSpec* spec = Lang_FindCharSetSpec(charSetSpecOf(region));
    if (!spec || spec->charFilters.empty()) return {};
    // Of several filters the last one counts. An unknown number gives an empty list, which
    // Lang_BuildRegionCharTable takes as no filter.
    const int filter = spec->charFilters.back();
    if (filter < 1 || filter > int(registries.charFilters.size())) return {};
    return registries.charFilters[filter - 1];
}

// Failure gives a negative number and leaves the list untouched, so callers test for more than 0.
int Lang_GetZoneLanguages(int region, std::vector<int>& languages) {
    const CharSetSpec* spec = Lang_FindCharSetSpec(charSetSpecOf(region));
    if (!spec) return noSet;
    const auto set = registries.languageSets.find(spec->languageSet);
    if (set == registries.languageSets.end()) return noSet;
    languages = set->second;
    return int(languages.size());
}

const std::vector<int>& Lang_GetAllLanguages() { return registries.allLanguages; }

// Makes the next word go through the selection again.
void Lang_ResetActiveRegion() { registries.activeRegion = noRegion; }

void Lang_SelectRegionCharSet(const WordChunk* word) {
    if (!word || word->region == registries.activeRegion) return;
    const int region = regionAround(*word);
    // Compared before the active region is overwritten. The new region is noted even if its set is
    // the same, in which case the table and lexicons stay as they are.
    const bool usesOtherSet = Obj_Attr5Differs(registries.activeRegion, region) != 0;
    registries.activeRegion = region;
    if (!usesOtherSet) return;
    Lang_BuildRegionCharTable(region);
    Lex_SelectRegionLexicons(region);
}
