// Sections s and f of shape and language files: the character table and the letters to try for unread ones.

#include "classify/languages/CharTableDerivation.h"
#include "classify/languages/CharTables.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "engine/Parameters.h"
#include "text/ActiveChars.h"

#include <algorithm>

namespace {

constexpr int yenSign = 165;
// A section that takes the shared strings past 256, or that brings a tenth enabled single-stroke
// character, is refused.
constexpr size_t mostStrings = 256, mostStrokes = 9;

// What a section s brings gathers here and reaches the registry only after the whole section has
// been read, so a damaged one leaves the stored tables and strings as they were.
struct SectionS {
    bool isShapeFile;
    int codePage;
    std::vector<std::string> strings; // all that are shared so far, with those of this section
    std::vector<int> stringIndexes;   // from the section's own numbering to the shared one
    std::unique_ptr<CharTable> table = std::make_unique<CharTable>();
};

// Takes exactly size bytes from the file. The extra byte of the buffer stays 0, so a text that
// fills all of them still ends; a shorter one ends at its first 0.
template<size_t size> std::string fixedText(KnowledgeReader& reader) {
    char text[size + 1]{};
    reader.read(text, size);
    return text;
}

// A language file's string that is shared already is reused and a new one goes to the end, so
// indexes held by earlier tables stay right. With "a" and "b" shared, a section that brings "b"
// and "c" gets the indexes 1 and 2.
bool readStrings(SectionS& section, KnowledgeReader& reader) {
    const int count = reader.byte();
    for (int i = 0; i < count; ++i) {
        const std::string text = fixedText<4>(reader);
        if (reader.hasEnded()) return false;
        // The shape file's strings are appended without a search. That keeps duplicates and makes
        // its own numbering the shared one.
        auto place = section.isShapeFile ? section.strings.end() : std::ranges::find(section.strings, text);
        // Taken before push_back, which may invalidate the iterator. For a new string the distance
        // equals the size of the list, the index it is about to get.
        section.stringIndexes.push_back(int(place - section.strings.begin()));
        if (place == section.strings.end()) section.strings.push_back(text);
    }
    return section.strings.size() <= mostStrings;
}

std::vector<ConfusionEntry> readAccentGroups(KnowledgeReader& reader) {
    std::vector<ConfusionEntry> groups(reader.byte());
    for (ConfusionEntry& group : groups) {
        group.key = reader.byte();
        reader.read(group.members, sizeof group.members);
    }
    return groups;
}

// The record's place within its group, counted from 1: a code that is the group's second member
// gives 2. The answer is 0 when the record has no key, no group has that key, or the group lacks
// the code.
uint8_t accentOf(const CharInfo& record, const std::vector<ConfusionEntry>& groups) {
    if (!record.lookAlikeKey) return 0;
    const auto group = std::ranges::find(groups, record.lookAlikeKey, &ConfusionEntry::key);
    if (group == groups.end()) return 0;
    const auto place = std::ranges::find(group->members, record.code);
    return place == std::end(group->members) ? 0 : uint8_t(place - group->members + 1);
}

// The file holds all text numbers of a record first and all flags after them, hence the two loops.
// The second also turns the section's numbers into shared indexes.
bool readVariants(CharInfo& record, const SectionS& section, KnowledgeReader& reader) {
    record.variants.resize(reader.byte());
    for (CharVariant& variant : record.variants) variant.text = reader.byte();
    for (CharVariant& variant : record.variants) {
        // The file's Disabled bit is dropped, because it depends on which characters are enabled;
        // updateVariants settles that when the table is complete.
        variant.flags = reader.word() & ~uint32_t(Variant::Disabled);
        if (variant.text >= int(section.stringIndexes.size())) return false;
        variant.text = section.stringIndexes[variant.text];
    }
    return true;
}

std::unique_ptr<CharInfo> readRecord(const SectionS& section, KnowledgeReader& reader) {
    auto record = std::make_unique<CharInfo>();
    record->code = reader.word();
    reader.word(); // two words without a reader
    reader.word();
    record->otherCase = reader.byte();
    record->storedAs[0] = reader.byte();
    record->storedAs[1] = reader.byte();
    record->lookAlikeKey = reader.byte();
    record->name = fixedText<15>(reader);
    record->attributes = reader.word();
    record->metrics = reader.word();
    record->shapeClass = reader.word();
    record->variantKinds = reader.word();
    record->flags = reader.number();
    const bool isSound = readVariants(*record, section, reader);
    record->handler = ShapeHandler(reader.byte());
    record->caselessCode = reader.byte();
    record->pieces = reader.byte();
    // The code indexes the arrays of the table, so one out of range must not get as far as
    // addRecord.
    if (!isSound || reader.hasEnded() || record->code >= CharCode::Count) return nullptr;
    return record;
}

bool isEnabledByFile(const CharInfo& record, int codePage) {
    // With the Western code page the parameter alone decides about this sign, whatever the
    // record's flag says.
    if (record.code == yenSign && codePage == WindowsPage::Western) return Eng_GetParam(Param::ReadYen);
    return record.flags & Char::Enabled;
}

// True also means that the shape file's table exists, so the callers use Lang_FindCharTable(0)
// without a test of their own.
bool usesScriptShapes(const CharTable& table, int codePage) {
    return table.id == LanguageNumber::AsciiEnglish &&
           (codePage == WindowsPage::Cyrillic || codePage == WindowsPage::Greek) && Lang_FindCharTable(0);
}

bool addRecord(SectionS& section, std::unique_ptr<CharInfo> record, const std::vector<ConfusionEntry>& groups) {
    CharTable& table = *section.table;
    const int code = record->code;
    record->groupPosition = accentOf(*record, groups);
    if (isEnabledByFile(*record, section.codePage)) {
        table.baseEnabled[code] = true;
        noteAccent(table, *record);
        if (usesScriptShapes(table, section.codePage)) {
            const CharInfo* shape = Lang_FindCharTable(0)->records[code].get();
            if (shape && shape->storedAs[0]) record->storedAs[0] = shape->storedAs[0];
        }
        if (record->attributes & Look::SingleStroke) table.specials.push_back(uint8_t(code));
    }
    table.records[code] = std::move(record);
    return table.specials.size() <= mostStrokes;
}

// Turns two-character variants into pairs: a variant "rn" of 'm' would give 'r', 'n', 'm'. The
// record's variantKinds only spares a look at the others; the variant's own flag and a text of
// exactly two characters decide.
void collectSplitPairs(CharTable& table, const std::vector<std::string>& strings) {
    for (int code = 6; code < CharCode::FirstLigature; ++code) {
        const CharInfo* record = table.records[code].get();
        if (!record || !(record->variantKinds & Variant::TwoCharacters)) continue;
        for (const CharVariant& variant : record->variants) {
            const std::string& text = strings[variant.text];
            if (variant.flags & Variant::TwoCharacters && text.size() == 2)
                table.pairs.push_back({uint8_t(text[0]), uint8_t(text[1]), uint8_t(code)});
        }
    }
}

// False when the file is damaged.
bool readSection(SectionS& section, KnowledgeReader& reader) {
    constexpr int version = 2;
    if (reader.byte() != version || !readStrings(section, reader)) return false;
    // Read even when the shape file's groups are used instead, since the records follow these
    // bytes. With the shape file's groups, accent positions count the same way in each language.
    const std::vector<ConfusionEntry> own = readAccentGroups(reader);
    const CharTable* shapes = Lang_FindCharTable(0);
    if (section.isShapeFile) section.table->groups = own;
    const std::vector<ConfusionEntry> groups = section.isShapeFile || !shapes ? own : shapes->groups;

    for (int count = reader.word(); count > 0; --count) {
        std::unique_ptr<CharInfo> record = readRecord(section, reader);
        if (!record || !addRecord(section, std::move(record), groups)) return false;
    }
    return !reader.hasEnded();
}

}

int Kf_LoadSectionS(int language, int codePage, KnowledgeReader& reader) {
    // The code page passed in counts for the shape file alone; a language file is read under the
    // one that the shape file set.
    SectionS section{.isShapeFile = language == 0, .codePage = language == 0 ? codePage : Lang_CodePage()};
    if (!section.isShapeFile) section.strings = Lang_VariantStrings();
    section.table->id = language;
    if (!readSection(section, reader)) return KnowledgeError::BadFile;
    // Tested only now, so that the reader stands behind the section. The table and strings just
    // read are thrown away and the earlier ones stay.
    if (Lang_FindCharTable(language)) return 0; // two languages may share a file

    CharTable& table = *section.table;
    // Enabled whether or not the file has records for them.
    table.baseEnabled[CharCode::WordFiller] = table.baseEnabled[CharCode::NotRead] = true;
    updateKnown(table);
    if (usesScriptShapes(table, section.codePage)) Lang_CopyMissingCharInfos(table, *Lang_FindCharTable(0));
    if (section.isShapeFile) {
        collectSplitPairs(table, section.strings);
        Lang_SetCodePage(codePage);
    }
    // Has to run before the strings are moved away, as collectSplitPairs does.
    updateVariants(table, section.strings);
    // For a language file the new list begins with the old one, so the variants of tables loaded
    // before keep their texts.
    Lang_SetVariantStrings(std::move(section.strings));
    Lang_ActivateCharTable(&Lang_StoreCharTable(std::move(section.table)));
    return 0;
}

// Stores the letters in the language's table, so a new language's section s has to come first;
// without a table the answer is BadFile. The letters end at the first 0 or fill the whole length,
// from 1 to 126.
int Kf_LoadSectionF(int language, KnowledgeReader& reader) {
    constexpr int longest = 126;
    const int length = reader.byte();
    const FileBytes characters = reader.bytes(length);
    CharTable* table = Lang_FindCharTable(language);
    if (reader.hasEnded() || length < 1 || length > longest || !table) return KnowledgeError::BadFile;
    table->substitutes.assign(characters.begin(), std::ranges::find(characters, 0));
    Lang_ActivateCharTable(table);
    return 0;
}
