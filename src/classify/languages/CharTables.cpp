/*
 * Keeps the character tables by number, together with the strings and the code page they share,
 * and derives the tables that no file brought. A language with letter lists gets a cut-down copy
 * of the shape file's table, and a mixed set gets a merger of its languages' tables, built when a
 * region first asks for it. For a region, the table is found or built, then filtered, its variants
 * are updated, and it becomes the active one. The shape file has to be loaded before
 * Lang_BuildCharTables can do anything.
 */
#include "classify/languages/CharTables.h"

#include "classify/languages/CharTableDerivation.h"
#include "classify/languages/CharsetTableFile.h"
#include "classify/languages/LanguageSets.h"
#include "engine/RegionObject.h"
#include "host/CodePages.h"

#include <algorithm>
#include <map>

namespace {

// The map owns the tables through pointers, so a table stays at its address while others are added
// or dropped.
struct Tables {
    std::map<int, std::unique_ptr<CharTable>> byId;
    std::vector<std::string> variantStrings;
    int codePage = 0;
} tables;

// Outlives the tables: the host sets it for the page.
bool substitutionsEnabled = false;

// Languages without a table add nothing. Null when none has one.
CharTable* buildMixedTable(int set, const std::vector<int>& languages) {
    // The first language that has a table is copied and later ones only fill its gaps, so the
    // order of the languages matters. If the first of three has no table, the second is copied and
    // the third merged into it.
    std::unique_ptr<CharTable> mixed;
    for (const int language : languages) {
        const CharTable* table = Lang_FindCharTable(language);
        if (!table) continue;
        if (mixed)
            Lang_MergeCharTable(*mixed, *table);
        else
            mixed = Lang_CopyCharTable(*table);
    }
    if (!mixed) return nullptr;
    // Lang_StoreCharTable files a table under its id, so the set's number has to be in place
    // before the call.
    mixed->id = set;
    return &Lang_StoreCharTable(std::move(mixed));
}

}

CharTable* Lang_FindCharTable(int id) {
    const auto found = tables.byId.find(id);
    return found == tables.byId.end() ? nullptr : found->second.get();
}

// An earlier table of the same number is destroyed here, and pointers to it with it.
CharTable& Lang_StoreCharTable(std::unique_ptr<CharTable> table) {
    std::unique_ptr<CharTable>& place = tables.byId[table->id];
    place = std::move(table);
    return *place;
}

const ConfusionEntry* Lang_FindAccentGroup(int baseLetter) {
    const CharTable* shapes = Lang_FindCharTable(0);
    if (!shapes) return nullptr;
    const auto found = std::ranges::find(shapes->groups, baseLetter, &ConfusionEntry::key);
    return found == shapes->groups.end() ? nullptr : &*found;
}

// The index is not checked; it has to be one that the section reader has mapped to the shared
// list.
const std::string& Lang_VariantString(int index) { return tables.variantStrings[index]; }
const std::vector<std::string>& Lang_VariantStrings() { return tables.variantStrings; }
void Lang_SetVariantStrings(std::vector<std::string> strings) { tables.variantStrings = std::move(strings); }

int Lang_CodePage() { return tables.codePage; }
void Lang_SetCodePage(int codePage) { tables.codePage = codePage; }

uint8_t Lang_CodeOf(char16_t character) {
    uint8_t code = 0;
    hostara::fromUnicode(character, hostara::codePageOfWindows(tables.codePage), code);
    return code;
}

void Lang_EnableSubstitutions(bool enable) { substitutionsEnabled = enable; }

void Lang_BuildCharTables() {
    const CharTable* shapes = Lang_FindCharTable(0);
    if (!shapes) return;
    for (const int language : Lang_GetAllLanguages()) {
        // A table that exists is left alone, so a file's own table wins over the lists and a
        // second call builds only what is new. This also passes over language 0.
        if (Lang_FindCharTable(language)) continue;
        const CharsetLists lists = Lang_GetCharsetLists(language);
        if (lists.letters.empty()) continue;
        std::unique_ptr<CharTable> table = Lang_CopyCharTable(*shapes);
        table->id = language;
        restrictToLetters(*table, lists, tables.codePage);
        updateVariants(*table, tables.variantStrings);
        Lang_StoreCharTable(std::move(table));
    }
}

void Lang_BuildRegionCharTable(int region) {
    const RegionObject* object = Obj_At(region);
    const CharSetSpec* spec = object ? Lang_FindCharSetSpec(object->charSetSpec) : nullptr;
    if (!spec) return;
    CharTable* table = Lang_FindCharTable(spec->languageSet);
    std::vector<int> languages;
    // A mixed table is built once and found by its number afterwards. A single language without a
    // table gets none here, and the active table stays.
    if (!table && spec->languageSet >= LanguageNumber::FirstMixedSet && Lang_GetZoneLanguages(region, languages) > 0)
        table = buildMixedTable(spec->languageSet, languages);
    if (!table) return;

    const std::vector<uint8_t> filter = Lang_GetZoneCharFilter(region);
    // Regions with the same set share one table, so the filter of the region before has to be
    // taken off or replaced.
    if (filter.empty()) {
        removeFilter(*table);
    } else {
        filterCharacters(*table, filter);
        if (substitutionsEnabled) addSubstitutions(*table, tables.variantStrings);
    }
    updateVariants(*table, tables.variantStrings);
    Lang_ActivateCharTable(table);
}

// Activates the shape file's table whenever something was dropped, or none if that table is gone
// too.
void Lang_DropCharTable(int id) {
    if (!tables.byId.erase(id)) return;
    Lang_ActivateCharTable(Lang_FindCharTable(0));
}

void Lang_FreeCharTables() {
    // The active table is given up before the registry destroys it.
    Lang_ActivateCharTable(nullptr);
    tables = {};
}
