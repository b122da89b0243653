/*
 * Checks which characters are known, enabled or confusable for a region. A small shape file made
 * in memory goes through the KnowledgeReader, and charset tables given as text add the letters of
 * languages. The languages and the filter of a region then choose among these characters, and the
 * tests compare what remains. The tables are shared by the whole program, so the fixture sets them
 * up and shuts them down around each of its tests.
 */
#include "KnowledgeWriter.h"

#include "classify/languages/CharLookups.h"
#include "classify/languages/CharTableDerivation.h"
#include "classify/languages/CharTables.h"
#include "classify/languages/CharsetTableFile.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "text/WordChunk.h"

#include <gtest/gtest.h>

#include <array>

namespace {

// Codes as in the Windows code pages, where 0x92 is the curved apostrophe.
constexpr int aAcute = 0xE1, aBreve = 0xE3, quoteMark = 0x92;

// Letters a, e, o, two accented ones, two digits, two apostrophes and a ligature.
Bytes shapes() {
    // The variants below name these strings by their index: 1 is the pair that looks like an m,
    // and 3 spells the ligature.
    const std::vector<std::string> strings{"0", "rn", "'", "ae"};
    std::vector<CharInfo> records;
    const auto add = [&](CharInfo record) {
        // Each record is enabled here, so that the choice of languages and filters alone decides
        // what is left out.
        record.flags |= Char::Enabled;
        records.push_back(std::move(record));
    };
    add({.code = 'a', .flags = Char::Small, .attributes = 0, .shapeClass = Shape::TopX | Shape::OnBase});
    add({.code = 'e', .flags = Char::Small});
    add({.code = 'm',
         .flags = Char::Small,
         .variantKinds = Variant::TwoCharacters,
         .variants = {{1, Variant::TwoCharacters}}});
    add({.code = 'o',
         .flags = Char::Small,
         .variantKinds = Variant::SamePicture,
         .variants = {{0, Variant::SamePicture}}});
    add({.code = 'g', .flags = Char::Small, .shapeClass = Shape::TopX | Shape::Descends});
    add({.code = aAcute, .lookAlikeKey = 'a', .flags = Char::Small});
    add({.code = aBreve, .lookAlikeKey = 'a', .flags = Char::Small});
    // The zero is stored under the o, so the o has to stay known when only digits are allowed.
    add({.code = '0', .storedAs = {'o', 0}, .flags = Char::Digit});
    // Its single stroke is what makes it the answer when variants of bare strokes are asked for.
    add({.code = '1', .flags = Char::Digit, .attributes = Look::SingleStroke});
    add({.code = '\'', .flags = Char::Sign});
    add({.code = quoteMark,
         .flags = Char::Sign,
         .variantKinds = Variant::ForLexicon,
         .variants = {{2, Variant::ForLexicon}}});
    // The code lies beyond one byte, so this character cannot appear in the string that enabled()
    // returns.
    add({.code = 256, .name = "ae", .flags = Char::Small, .variants = {{3, Variant::SamePicture}}});
    // The empty place in the group counts: positions start at 1, so the last member is at 3.
    return characterSection(records, strings, {{'a', {aAcute, 0, aBreve}}});
}

class CharTables : public testing::Test {
protected:
    void SetUp() override {
        Lang_Startup();
        Obj_CreateTable();
        MemoryStream stream(shapes());
        KnowledgeReader reader(stream);
        ASSERT_EQ(Kf_LoadSectionS(0, 1252, reader), 0);
    }
    void TearDown() override {
        Lang_Shutdown();
        // With the flag left set, the next test might not read a table of its own.
        Eng_ClearFlags(Engine::HasCharsets);
    }

    static void readCharsets(const std::string& records) {
        // The header ends with an open quotation mark, so the records passed in begin with a name
        // and its closing mark.
        const std::string file = "type=Sets\ntable= \"" + records;
        ASSERT_EQ(Lang_ReadCharsetTable(MemoryStream(Bytes(file.begin(), file.end()))), 0);
    }
    // Makes the languages and the filter those of the active region.
    static void select(const std::vector<int>& languages, const std::string& filter = "") {
        std::vector<SpecEntry> entries{{SpecKind::LanguageSet, Lang_RegisterLanguageSet(languages)}};
        const Bytes codes(filter.begin(), filter.end());
        // An empty filter adds no entry, which means no restriction and not that nothing is
        // allowed.
        if (!filter.empty()) entries.push_back({SpecKind::CharFilter, Lang_RegisterZoneCharFilter(codes)});
        Lang_BuildCharTables();
        WordChunk word{};
        // The word carries only the handle of its region; the character set hangs on that object
        // as an attribute.
        word.region = Obj_SetAttr(Select::NewHandle, ObjectAttribute::CharSetSpec,
                                  Lang_RegisterCharSetSpec(entries, LexiconMode::OfLanguages));
        Lang_SelectRegionCharSet(&word);
    }
    static std::string enabled() {
        std::string codes;
        // The codes come in rising order, so expected strings have to be sorted by byte value,
        // with the straight apostrophe first.
        for (int code = 6; code < 256; ++code)
            if (Lang_CharIsEnabled(code)) codes += char(code);
        return codes;
    }
};

TEST_F(CharTables, AnswersFromTheShapeFile) {
    EXPECT_EQ(Lang_CharGroupPosition(aBreve), 3);
    EXPECT_EQ(Lang_FindConfusionEntry('a')->members[0], aAcute);
    EXPECT_TRUE(Lang_GetTableSwitch());
    EXPECT_EQ(Lang_CharFirstVariantChar(quoteMark), '\'');
    // The pair is made from the two-character variant of the m: its two parts, then the letter
    // they resemble.
    ASSERT_EQ(Lang_GetSplitPairs().size(), 1u);
    EXPECT_EQ(Lang_GetSplitPairs()[0], (std::array<uint8_t, 3>{'r', 'n', 'm'}));
    // One descending letter is enough to make the whole string descend.
    EXPECT_EQ(Wd_HeightClassOfString("aga"), Shape::Descends);
    EXPECT_EQ(Wd_HeightClassOfString(""), Shape::AboveBase);
    // Only what all letters share is left: the a has TopX and OnBase, the g has TopX and Descends.
    EXPECT_EQ(Wd_ShapeClassOfString("ag"), Shape::TopX);
    // A code without a record and codes outside the table must answer no, even when any flag would
    // do.
    for (const int code : {-1, int('z'), 277, 100000}) EXPECT_FALSE(Lang_CharHasFlags(code, ~0u)) << code;
}

TEST_F(CharTables, GoesThroughVariantsOnce) {
    std::string text;
    int pieces = 0;
    VariantCursor cursor;
    EXPECT_TRUE(Lang_NextCharVariant('o', Variant::SamePicture, text, pieces, cursor));
    EXPECT_EQ(text, "0");
    EXPECT_FALSE(Lang_NextCharVariant('o', Variant::SamePicture, text, pieces, cursor));
    // The cursor remembers how far the search has come, so a new question needs a fresh one.
    cursor = {};
    EXPECT_TRUE(Lang_NextCharVariant(0, Variant::Strokes, text, pieces, cursor));
    EXPECT_EQ(text, "1");
}

TEST_F(CharTables, ALanguageWithoutAFileTakesItsLettersFromTheCharsetTable) {
    readCharsets(
        "Plain\"\n0,\n3,\n0,\n61, \xE6 without e\n6F,\n\" \"\nE1, loan words\n\"Named\"\n1,\n4,\n0,\n61,\n\" \"\n\"");
    // The second number of a record is its language. Letters follow as hexadecimal codes, and
    // those behind the blank string are allowed but confusable, like E1. Words behind a comma are
    // ignored.
    select({3});
    // Digits and signs are there without being listed, while the e has a shape but is missing from
    // the language.
    EXPECT_EQ(enabled(), "'01ao\x92\xE1");
    EXPECT_TRUE(Lang_CharIsConfusable(aAcute));
    EXPECT_TRUE(Lang_GetLookAlikeSwitch());
    EXPECT_FALSE(Lang_GetTableSwitch());
    EXPECT_TRUE(Lang_GetCharsetLists(4).letters.empty());
}

TEST(CharTable, TakesTheCharactersThatItLacksFromAnother) {
    const auto own = std::make_unique<CharTable>(), shapes = std::make_unique<CharTable>();
    const auto add = [](CharTable& table, int code, uint32_t flags) {
        table.records[code] = std::make_unique<CharInfo>(CharInfo{.code = code, .flags = flags});
    };
    // Only known characters can be filled in: the a has a record already, the b gets a copy, and
    // the c is in neither table.
    for (const int code : {'a', 'b', 'c'}) own->known[code] = true;
    add(*own, 'a', Char::Capital);
    for (const int code : {'a', 'b', 'd'}) add(*shapes, code, Char::Small);
    Lang_CopyMissingCharInfos(*own, *shapes);
    EXPECT_EQ(own->records['a']->flags, uint32_t(Char::Capital));
    // Both must still have the record, as it is copied and not moved.
    ASSERT_TRUE(own->records['b'] && shapes->records['b']);
    EXPECT_EQ(own->records['b']->flags, uint32_t(Char::Small));
    EXPECT_FALSE(own->known['c']); // nobody knows its shape
    // The other table has this one, but it was not known here and so is not taken over.
    EXPECT_FALSE(own->records['d']);
}

TEST_F(CharTables, AMixedSetHasTheLettersOfAllItsLanguages) {
    readCharsets("One\"\n0,\n3,\n0,\n61,\n\" \"\nE1,\n\"Two\"\n0,\n4,\n0,\n65,\nE1,\n\" \"\n\"");
    select({3, 4});
    EXPECT_EQ(enabled(), "'01ae\x92\xE1");
    // The accented letter is merely tolerated in the first language but a regular letter of the
    // second, and that wins in the mixture.
    EXPECT_FALSE(Lang_CharIsConfusable(aAcute));
    select({3});
    // With the first language alone it is doubtful again, so nothing of the mixture may linger.
    EXPECT_TRUE(Lang_CharIsConfusable(aAcute));
}

TEST_F(CharTables, CharacterSetRecordsGiveBackTheirEntriesByKind) {
    const std::vector<SpecEntry> given{{SpecKind::LanguageSet, 3},
                                       {SpecKind::CharFilter, 2},
                                       {SpecKind::CharFilter, 1},
                                       {SpecKind::LexiconOptions, 9}};
    std::vector<std::pair<int, int>> entries;
    for (const auto& [kind, value] : Lang_GetSpecEntries(Lang_RegisterCharSetSpec(given, LexiconMode::None)))
        entries.emplace_back(kind, value);
    // The kinds come in an order of their own, whatever order they were given in, but the two
    // filters keep theirs, 2 before 1.
    EXPECT_EQ(entries, (std::vector<std::pair<int, int>>{{SpecKind::LexiconOptions, 9},
                                                         {SpecKind::CharFilter, 2},
                                                         {SpecKind::CharFilter, 1},
                                                         {SpecKind::LanguageSet, 3}}));
    EXPECT_TRUE(Lang_GetSpecEntries(99).empty());
}

TEST_F(CharTables, AFilterLeavesOnlyItsOwnCharactersUntilItGoes) {
    select({}, "01x");
    // The x is in the filter but has no shape, so it cannot be enabled.
    EXPECT_EQ(enabled(), "01");
    EXPECT_TRUE(Lang_CharIsKnown('o')); // zeros are stored under it
    EXPECT_FALSE(Lang_CharIsKnown('a'));
    EXPECT_FALSE(Lang_GetLookAlikeSwitch());
    std::string text;
    int pieces = 0;
    VariantCursor cursor;
    // The filter took away the m, and its variants go with it.
    EXPECT_FALSE(Lang_NextCharVariant('m', Variant::TwoCharacters, text, pieces, cursor));
    select({});
    EXPECT_TRUE(Lang_CharIsEnabled('a'));
}

TEST_F(CharTables, SubstitutionsLetInOtherFormsOfTheSameSign) {
    Lang_EnableSubstitutions(true);
    select({}, "0'ae");
    // The curved apostrophe comes in because its variant is the straight one, and the ligature
    // because both letters that spell it are in the filter.
    EXPECT_EQ(enabled(), "'0ae\x92");
    EXPECT_TRUE(Lang_CharIsEnabled(CharCode::FirstLigature));
    Lang_EnableSubstitutions(false);
}

TEST(CharsetTable, RefusesOtherFilesAndSurvivesDamage) {
    const std::string good = "type=Sets\ntable= \"One\"\n0,\n3,\n0,\n61,\n\" \"\nE1,\n\"";
    const auto read = [](const std::string& file) {
        const int result = Lang_ReadCharsetTable(MemoryStream(Bytes(file.begin(), file.end())));
        // Without this a later call could take the table for read already.
        Eng_ClearFlags(Engine::HasCharsets);
        Lang_GetCharsetLists(0); // only now are the lists looked at
        return result;
    };
    EXPECT_EQ(read(""), -1100);
    EXPECT_EQ(read("type=Other"), -1100);
    // Each byte in turn is replaced by 200, and the file is cut at each length, the empty one
    // included. The results do not matter, as damage may or may not be noticed.
    for (size_t length = 0; length < good.size(); ++length) {
        std::string damaged = good;
        damaged[length] = char(200);
        read(damaged);
        read(good.substr(0, length));
    }
    // What the damaged files left behind must go before the good one is read.
    Lang_FreeCharsetTable();
    EXPECT_EQ(read(good), 0);
    // Only the regular letter is in this list; E1 stands behind the blank string.
    EXPECT_EQ(Lang_GetCharsetLists(3).letters, Bytes{0x61});
    Lang_FreeCharsetTable();
}

}
