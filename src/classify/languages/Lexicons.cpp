#include "classify/languages/Lexicons.h"

#include "classify/languages/LanguageSets.h"
#include "engine/EngineState.h"
#include "engine/RegionObject.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

struct Lexicon {
    std::unique_ptr<LexiconFile> file;
    LexiconHandle handle;
};

struct Registry {
    std::map<int, Lexicon> lexicons;
    std::vector<std::string> words; // in the order of their bytes
    std::optional<LexiconSet> activeSet;
} registry;

// The word passes check spelling only when a language brought words; numbers alone do not count.
void updateState() {
    const bool hasWords =
        std::ranges::any_of(registry.lexicons, [](const auto& l) { return l.first != LexiconId::Numbers; });
    Eng_SetState(State::HasLexicon, hasWords);
}

// Its number, or a KnowledgeError.
int readLexicon(LexiconSection& section, KnowledgeReader& reader) {
    const int id = int(reader.number() & 0xFFFF);
    std::unique_ptr<LexiconFile> file = Lex_ReadBlockFile(reader);
    if (!file || file->entryRoots.empty()) return KnowledgeError::BadFile;
    section.lexicons[id] = std::move(file);
    return id;
}

long readDecimal(KnowledgeReader& reader) {
    char digits[10]{};
    reader.read(digits, 9);
    return std::strtol(digits, nullptr, 10);
}

// Words that each end with a line feed. False when there are not as many as the file says.
bool Kf_ReadWordList(std::vector<std::string>& words, KnowledgeReader& reader) {
    const long length = readDecimal(reader), count = readDecimal(reader);
    if (reader.hasEnded() || length < 0 || count < 0) return false;
    const FileBytes text = reader.bytes(size_t(length));
    if (reader.hasEnded() || std::ranges::count(text, '\n') < count) return false;
    auto start = text.begin();
    for (long i = 0; i < count; ++i) {
        const auto end = std::find(start, text.end(), '\n');
        words.emplace_back(start, end);
        start = end + 1;
    }
    return true;
}

// Languages that are read together with English have no lexicons of their own.
std::vector<int> lexiconIdsFor(std::vector<int> languages, int mode) {
    if (mode == LexiconMode::NumbersOnly) return {LexiconId::Numbers};
    if (mode != LexiconMode::OfLanguages) return {};
    constexpr struct {
        int mixed, own;
    } shared[] = {{LanguageNumber::PolishAndEnglish, LanguageNumber::Polish},
                  {LanguageNumber::CzechAndEnglish, LanguageNumber::Czech},
                  {LanguageNumber::HungarianAndEnglish, LanguageNumber::Hungarian},
                  {LanguageNumber::RussianAndEnglish, LanguageNumber::Russian},
                  {LanguageNumber::GreekAndEnglish, LanguageNumber::Greek}};
    const bool hadAscii = std::ranges::find(languages, LanguageNumber::AsciiEnglish) != languages.end();
    if (std::ranges::find(languages, LexiconId::Numbers) == languages.end()) languages.push_back(LexiconId::Numbers);
    bool isShared = false;
    for (int& language : languages)
        for (const auto& [mixed, own] : shared)
            if (language == mixed) {
                language = own;
                isShared = true;
            }
    if (isShared && !hadAscii) languages.push_back(LanguageNumber::AsciiEnglish);
    return languages;
}

}

int Kf_LoadSectionM(bool isShapeFile, KnowledgeReader& reader, LexiconSection& section) {
    section = {};
    for (int id = 0; id != LexiconId::Supplement && (!isShapeFile || section.lexicons.empty());) {
        id = readLexicon(section, reader);
        if (id < 0) return id;
    }
    return isShapeFile || Kf_ReadWordList(section.words, reader) ? 0 : KnowledgeError::BadFile;
}

void Lex_AddLexicons(LexiconSection section) {
    registry.activeSet.reset();
    for (auto& [id, file] : section.lexicons) {
        LexiconHandle handle{.id = id};
        Lex_GetEntryCursor(handle.words, 0, *file);
        Lex_GetEntryCursor(handle.otherWords, 1, *file);
        registry.lexicons[id] = {std::move(file), handle};
    }
    registry.words.insert(registry.words.end(), section.words.begin(), section.words.end());
    std::ranges::sort(registry.words);
    updateState();
}

bool Lex_SelectRegionLexicons(int region) {
    registry.activeSet.reset();
    const RegionObject* object = Obj_At(region);
    const CharSetSpec* spec = object ? Lang_FindCharSetSpec(object->charSetSpec) : nullptr;
    std::vector<int> languages;
    if (!spec || Lang_GetZoneLanguages(region, languages) < 0) return false;

    LexiconSet set{.optionBits = 0, .mode = spec->lexiconMode};
    for (const int bits : spec->lexiconOptions) set.optionBits |= bits;
    for (const int id : lexiconIdsFor(languages, set.mode))
        if (const LexiconHandle* lexicon = Lex_FindLexicon(id)) set.lexicons.push_back(*lexicon);
    registry.activeSet = std::move(set);
    return true;
}

const LexiconSet* Lex_ActiveSet() { return registry.activeSet ? &*registry.activeSet : nullptr; }

std::vector<LexCursor> Lex_WordLexicons() {
    std::vector<LexCursor> all;
    if (const LexiconSet* set = Lex_ActiveSet())
        for (const LexiconHandle& lexicon : set->lexicons)
            if (lexicon.id != LexiconId::Numbers) all.push_back(lexicon.words);
    return all;
}

std::vector<LexiconHandle> Lex_AllLexicons() {
    std::vector<LexiconHandle> all;
    for (const auto& [id, lexicon] : registry.lexicons) all.push_back(lexicon.handle);
    return all;
}

const LexiconHandle* Lex_FindLexicon(int id) {
    const auto found = registry.lexicons.find(id);
    return found == registry.lexicons.end() ? nullptr : &found->second.handle;
}

bool Lex_FindInWordList(std::string_view word) { return std::ranges::binary_search(registry.words, word); }

void Lex_ReleaseLexicons() {
    registry = {};
    updateState();
}
