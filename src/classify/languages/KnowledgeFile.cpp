/*
 * Loads shape and language files: checks the header, then hands each lettered section to its
 * reader until the required ones have been read. The section readers store most of their data
 * directly, while lexicons gather in a local LexiconSection that is handed over only after
 * success. A failed shape file therefore releases all language data, and a failed language file
 * drops the table it brought. The engine's flag and code page are set last, when a shape file is
 * complete.
 */
#include "classify/languages/KnowledgeFile.h"

#include "classify/languages/CharTables.h"
#include "classify/languages/LanguageSets.h"
#include "classify/languages/Lexicons.h"
#include "engine/ApiGuard.h"
#include "engine/EngineState.h"

#include <string>

namespace {

int Kf_ReadHeaderItem(KnowledgeReader& reader) { return int(reader.number() & 0xFFFF); }

// The second and third of the items tell what kind of file it is; the first and the fourth are free.
bool isOfKind(KnowledgeReader& reader, int second, int third) {
    // On a match all four items have been read and the code page is next. After a mismatch fewer
    // may have been read, which does not matter as the callers give up.
    Kf_ReadHeaderItem(reader);
    const bool matches = Kf_ReadHeaderItem(reader) == second && Kf_ReadHeaderItem(reader) == third;
    Kf_ReadHeaderItem(reader);
    return matches && !reader.hasEnded();
}

// No reader uses these pairs of character sequences; their bytes have to be passed over.
int Kf_LoadSectionC(KnowledgeReader& reader) {
    reader.number(); // reserved
    const uint32_t count = reader.number();
    reader.word(); // scale of the weights
    // The test of the reader keeps a damaged count, which may be in the billions, from running on
    // after the end of the file.
    for (uint32_t i = 0; i < count && !reader.hasEnded(); ++i) {
        reader.text();
        reader.text();
        reader.word(); // weight
    }
    return reader.hasEnded() ? KnowledgeError::ShortRead : 0;
}

// Reads sections until none that the file must have is missing.
template<class ReadSection>
int readSections(KnowledgeReader& reader, std::string missing, std::string_view accepted, ReadSection readSection) {
    int result = 0;
    // Stops with the last required section, so an optional one is read only if it comes before
    // that.
    while (!missing.empty() && !reader.atEnd()) {
        const int letter = Kf_ReadHeaderItem(reader);
        // The range is tested on the whole number, before it is narrowed to a char: 355 is 0x163
        // and would otherwise pass for 'c', 0x63.
        if (reader.hasEnded() || letter < 'c' || letter > 't') return KnowledgeError::BadFile;
        if (accepted.find(char(letter)) == accepted.npos) return KnowledgeError::BadFile;
        result = readSection(char(letter));
        // Struck off even when it failed. A reader's own error code thus gets through only if no
        // other required section was outstanding; otherwise the answer is BadFile.
        std::erase(missing, char(letter));
        if (result) break;
    }
    return missing.empty() ? result : KnowledgeError::BadFile;
}

int Kf_ReadShapeSections(KnowledgeReader& reader, int codePage, LexiconSection& lexicons) {
    return readSections(reader, "cmnst", "cmnst", [&](char letter) {
        switch (letter) {
        case 'c': return Kf_LoadSectionC(reader);
        case 'm': return Kf_LoadSectionM(true, reader, lexicons);
        case 'n': return Kf_LoadSectionN(reader);
        case 's': return Kf_LoadSectionS(0, codePage, reader);
        // Only 't' gets here, as readSections has turned away letters that are not accepted.
        default: return Kf_LoadSectionT(reader);
        }
    });
}

int Kf_ReadLanguageSections(KnowledgeReader& reader, int language, int codePage, LexiconSection& lexicons) {
    // Section c may be absent from a language file, whereas a shape file must have it.
    return readSections(reader, "fmqs", "cfmqs", [&](char letter) {
        switch (letter) {
        case 'c': return Kf_LoadSectionC(reader);
        case 'f': return Kf_LoadSectionF(language, reader);
        case 'm': return Kf_LoadSectionM(false, reader, lexicons);
        case 'q': return Kf_LoadSectionQ(reader);
        default: return Kf_LoadSectionS(language, codePage, reader);
        }
    });
}

}

int Lang_LoadShapeFile(const IoCallbacks& stream) {
    if (const int refusal = Eng_CheckApi(Api::LoadKnowledge)) return refusal;
    if (Eng_GetState(State::Flags) & Engine::HasLanguages) return KnowledgeError::AlreadyLoaded;
    KnowledgeReader reader(stream);
    if (!isOfKind(reader, 124, 86)) return KnowledgeError::BadFile;
    const int codePage = Kf_ReadHeaderItem(reader);
    const int codePageBefore = Eng_GetState(State::CodePage);
    // A code page of 0, as after Lang_UnloadLanguages, accepts any file.
    if (codePageBefore > 0 && codePageBefore != codePage) return KnowledgeError::OtherCodePage;
    LexiconSection lexicons;
    if (const int failure = Kf_ReadShapeSections(reader, codePage, lexicons)) {
        // Sections read before the failure may have stored their data already, so everything is
        // released.
        Lang_ReleaseLanguageData();
        return failure;
    }
    Lex_AddLexicons(std::move(lexicons));
    Eng_SetState(State::CodePage, codePage);
    Eng_SetFlags(Engine::HasLanguages);
    return 0;
}

int Lang_LoadLanguageFile(const IoCallbacks& stream) {
    if (const int refusal = Eng_CheckApi(Api::LoadKnowledge)) return refusal;
    KnowledgeReader reader(stream);
    if (!isOfKind(reader, 125, 83)) return KnowledgeError::BadFile;
    const int codePage = Kf_ReadHeaderItem(reader);
    const int language = Kf_ReadHeaderItem(reader);
    // 0 is the shape file's number and must not be taken by a language.
    if (language < 1 || language >= LanguageNumber::Count) return KnowledgeError::BadFile;
    // Asked before the sections are read, since section s stores the table. A table from an
    // earlier load must survive a failure here.
    const bool isNew = !Lang_FindCharTable(language);
    LexiconSection lexicons;
    if (const int failure = Kf_ReadLanguageSections(reader, language, codePage, lexicons)) {
        if (isNew) Lang_DropCharTable(language);
        return failure;
    }
    Lex_AddLexicons(std::move(lexicons));
    return language;
}
