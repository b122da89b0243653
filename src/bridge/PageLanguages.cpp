/*
 * Turns the languages a page enables into engine state. Setup compares the page's wishes with what
 * was last loaded; when they differ it unloads, picks one script for the whole page, loads that
 * script's shapes and then the language files, and registers the result as a character set. That
 * set waits in shared state until setLanguagesOfZones puts it on the default object, so setup has
 * to run first.
 */
#include "bridge/PageLanguages.h"

#include "bridge/LanguageTable.h"
#include "bridge/module/BridgeLog.h"
#include "bridge/module/ByteStreams.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "control/EngineApi.h"
#include "engine/ObjectTable.h"
#include "host/HostSettings.h"
#include "host/LanguageNames.h"
#include "host/WordChecker.h"

#include <algorithm>
#include <optional>
#include <vector>

using namespace hostara;

namespace {

// The key for reuse: a change in either setting alone forces a new load, even when the languages
// stay the same.
struct LoadedLanguages {
    std::array<uint32_t, languageCount> enabled;
    bool spelling, yen;
    bool operator==(const LoadedLanguages&) const = default;
};
std::optional<LoadedLanguages> loaded; // none: the next page sets up its languages
PageLanguages current;
UnreadKnowledge unread;

// How much a language counts: once when the page enables it, and once for each unknown one that it stands in for.
struct Demand {
    // A page that enables one known language and an unknown one that maps to it gives 1 + 1, so
    // of() returns 2.
    std::array<int, languageCount> enabled{}, recommended{};
    int of(int language) const { return enabled[size_t(language)] + recommended[size_t(language)]; }
};

Demand demandOf(const Page& page) {
    Demand demand;
    std::array<bool, languageCount> isKnown{};
    for (const LanguageRow& row : languageTable()) {
        isKnown[size_t(row.hostLanguage)] = true;
        demand.enabled[size_t(row.hostLanguage)] = page.languages[size_t(row.hostLanguage)] == 1;
    }
    // Runs after the table loop because isKnown must be complete. The clamp keeps the
    // recommendation a valid index: an answer of -1 counts for language 0.
    for (int language = 0; language < languageCount; ++language)
        if (page.languages[size_t(language)] == 1 && !isKnown[size_t(language)])
            ++demand.recommended[size_t(std::clamp(recommendLanguage(language), 0, languageCount - 1))];
    return demand;
}

// The last script that any language of the page is written in.
int scriptOf(const Demand& demand) {
    // Stays 0 when no row is wanted. With wanted rows of scripts 0 and 2 the page gets 2.
    int script = 0;
    for (const LanguageRow& row : languageTable())
        if (demand.of(row.hostLanguage) > 0) script = std::max(script, row.script);
    return script;
}

bool openKnowledge(CIoFileObj& file, const char* name) {
    return file.Open(dataDirectory() + '/' + name, FileMode::Read);
}

// Their numbers. Nothing when a file is missing or damaged.
std::optional<std::vector<int>> loadLanguageFiles(const Demand& demand, int script) {
    const auto isWanted = [&](const LanguageRow& row) { return demand.of(row.hostLanguage) > 0; };
    // With no wanted row the list still holds one number, the first row's, and no file is opened.
    if (std::ranges::none_of(languageTable(), isWanted)) return std::vector{languageTable().front().engineLanguage};
    std::vector<int> numbers;
    // Holds just the last file loaded, so rows that share one must follow each other among the
    // rows loaded here.
    std::string_view loadedBefore; // two rows may share a file
    for (const LanguageRow& row : languageTable()) {
        if (!isWanted(row)) continue;
        const bool onlyRecommended = demand.enabled[size_t(row.hostLanguage)] == 0;
        if (!row.file || onlyRecommended) {
            numbers.push_back(row.engineLanguage);
            continue;
        }
        if (row.file == loadedBefore || !isReadIn(script, row)) continue; // its words would get other letters
        loadedBefore = row.file;
        // Compares addresses, so row has to stay a reference into the table; a copy would never
        // match.
        const bool isEnglishOnOtherScript = &row == &languageTable().front() && script != 0;
        const char* name = isEnglishOnOtherScript ? "asciieng.lng" : row.file;
        // Set before the attempt, so that both failing returns below leave the right name behind.
        unread = {name, row.hostLanguage};
        CIoFileObj file;
        if (!openKnowledge(file, name)) return std::nullopt;
        const int number = Lang_LoadLanguageFile(*file.callbacks());
        // Here a positive number means success, whereas the shape loader reports it with 0.
        if (number <= 0) {
            LogMessage2(LogContext("QVX_SetUpLanguages", "Quorvex"),
                        formatted("%s does not load: %d", name, number).c_str());
            return std::nullopt;
        }
        numbers.push_back(number);
    }
    return numbers;
}

int RegisterLanguageList(std::span<const int> languages) { return Lang_RegisterLanguageSet(languages); }

}

const PageLanguages& pageLanguages() { return current; }
const UnreadKnowledge& unreadKnowledge() { return unread; }
// Unloads nothing itself: the next setup finds no match and does so.
void forgetLanguages() { loaded.reset(); }

void setLanguagesOfZones() {
    const AttrEntry letters{.id = ObjectAttribute::CharSetSpec, .value = current.charSetSpec};
    D_CreateRegion(defaultObject, {&letters, 1}, nullptr);
}

std::optional<std::pair<int, int>> languagesApart(const Page& page) {
    const Demand demand = demandOf(page);
    const int script = scriptOf(demand);
    std::optional<int> ofScript, ofAnother;
    for (const LanguageRow& row : languageTable()) {
        if (demand.of(row.hostLanguage) == 0) continue;
        if (row.script == script) ofScript = row.hostLanguage;
        if (!isReadIn(script, row)) ofAnother = row.hostLanguage;
    }
    // When ofAnother is set, ofScript is too, because scriptOf took its script from one of the
    // wanted rows.
    return ofAnother ? std::optional(std::pair(*ofAnother, *ofScript)) : std::nullopt;
}

bool QVX_SetUpLanguages(const Page& page) {
    const LoadedLanguages wanted{page.languages, settingInt("spelling", 1) != 0,
                                 settingInt("Kernel.Ocr.QVR.RecognizeYen", 1) != 0};
    if (loaded == wanted) return true;
    // Cleared before anything can fail, so that an early return can't pass for a finished load.
    loaded.reset();
    Lang_UnloadLanguages();

    const Demand demand = demandOf(page);
    const int script = scriptOf(demand);
    current.codePage = scripts()[size_t(script)].codePage;
    // Resets the language to 0 as well; the loop below then leaves the last wanted row of this
    // script, which the log message needs.
    unread = {.file = scripts()[size_t(script)].shapeFile};
    for (const LanguageRow& row : languageTable())
        if (row.script == script && demand.of(row.hostLanguage) > 0) unread.language = row.hostLanguage;
    for (const LanguageRow& row : languageTable())
        if (demand.of(row.hostLanguage) > 0 && !isReadIn(script, row))
            LogMessage2(LogContext("QVX_SetUpLanguages", "Quorvex"),
                        (languageName(row.hostLanguage) + " is read without its own letters beside " +
                         languageName(unread.language))
                            .c_str());
    CIoFileObj shapes;
    if (!openKnowledge(shapes, unread.file) || Lang_LoadShapeFile(*shapes.callbacks()) != 0) return false;

    std::vector<int> languages;
    // With spelling off the list stays empty, and the languages count only through the script they
    // select.
    if (wanted.spelling) {
        auto files = loadLanguageFiles(demand, script);
        if (!files) return false;
        languages = std::move(*files);
    }
    const SpecEntry languageSet{SpecKind::LanguageSet, RegisterLanguageList(languages)};
    current.charSetSpec = Lang_RegisterCharSetSpec({&languageSet, 1}, LexiconMode::OfLanguages);
    // Recorded last, once the shapes, files and character set are all in place.
    loaded = wanted;
    return true;
}
