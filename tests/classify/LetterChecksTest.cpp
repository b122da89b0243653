/*
 * Draws letters as text, gives them readings with scores and checks how a later step adds,
 * reorders or lowers those readings. The fixture loads a small character table through the section
 * reader and keeps one chunk: draw() replaces it, read() gives it new guesses, the step under test
 * works on it, and readings() prints the result for comparison. Whatever a step needs besides,
 * such as stroke width or loops, has to be set after draw(), which starts from a new chunk. The
 * last test compares bare profiles and needs no fixture.
 */
#include "KnowledgeWriter.h"
#include "classify/DrawnInk.h"
#include "classify/PoolsForTests.h"

#include "classify/LookalikeChecks.h"
#include "classify/Reclassification.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "classify/networks/CyrillicCheck.h"
#include "classify/referencelines/VerticalPosition.h"
#include "classify/templates/BhCheck.h"
#include "classify/templates/ShapeHandlers.h"
#include "classify/templates/TemplateFeatures.h"
#include "imaging/rects/BoxUnion.h"
#include "text/LineZones.h"
#include "text/MpdRecord.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

namespace {

constexpr int eAcute = 0xE9, eGrave = 0xE8;
constexpr uint8_t iAcute = 0xED;
constexpr int acute = 1, dotOfI = 6, grave = 7; // places in an accent group
using Rows = std::vector<std::string>;

std::vector<CharInfo> characters() {
    std::vector<CharInfo> records;
    const auto add = [&](const char* codes, uint32_t flags, uint32_t shapeClass) {
        for (; *codes; ++codes) {
            // Through uint8_t, since codes such as 0xC8 would be negative where char is signed.
            const int code = uint8_t(*codes);
            records.push_back({.code = code, .flags = flags | Char::Enabled, .shapeClass = shapeClass});
        }
    };
    add("abcehlost", Char::Small, Shape::TopX | Shape::OnBase);
    add("ij", Char::Small, Shape::TopCap | Shape::TopX | Shape::OnBase);
    add("gp", Char::Small, Shape::TopX | Shape::Descends);
    add("CEILS", Char::Capital, Shape::TopCap | Shape::OnBase);
    add("0123456789", Char::Digit, Shape::TopCap | Shape::OnBase);
    add("-:\"|,'", Char::Sign, Shape::TopBelowX | Shape::AboveBase);
    add("(", Char::Sign, Shape::TopCap | Shape::Descends);
    add("\xC8\xCD\xCF\xED\xEF", Char::Letter, Shape::OnBase);
    for (const int code : {eAcute, eGrave}) records.push_back({.code = code, .flags = Char::Small | Char::Enabled});
    const std::pair<char, ShapeHandler> handlers[] = {{'l', ShapeHandler::Stroke}, {'i', ShapeHandler::DottedI},
                                                      {'S', ShapeHandler::S},      {'\'', ShapeHandler::Apostrophe},
                                                      {'c', ShapeHandler::C},      {'e', ShapeHandler::E}};
    for (CharInfo& record : records) {
        for (const auto& [code, handler] : handlers)
            if (record.code == code) record.handler = handler;
        if (record.code == eAcute) record.handler = ShapeHandler::AcuteE;
        if (record.code == 'o') { // an underline may have taken the tail of a g
            record.variantKinds = Variant::CutPieces;
            // Variant 0 is the "g" that SetUp passes as the first string.
            record.variants = {{0, Variant::CutPieces}};
        }
        // The order matters: 0xED passes this test too and gets its 'i' only because the next line
        // comes later.
        if (record.code == 'e' || record.code >= eGrave) record.lookAlikeKey = 'e';
        if (record.code == 'i' || record.code == iAcute) record.lookAlikeKey = 'i';
    }
    return records;
}

// Networks that see the same in every picture: these codes, with outputs of so many hundredths.
struct FixedAnswer {
    uint8_t code, strength;
};
// The 91 weights of each output stay zero, so the picture has no influence and the strengths,
// written as biases, settle the outputs.
Bytes networkOf(const std::vector<FixedAnswer>& answers) {
    constexpr int inputs = 91, scaleOfBiases = 1536;
    Bytes network{1, 0, 0, inputs, uint8_t(answers.size())};
    for (const FixedAnswer& answer : answers) network.push_back(answer.strength);
    network.resize(network.size() + inputs * answers.size());
    network = network + number(scaleOfBiases, 2);
    for (const FixedAnswer& answer : answers) network.push_back(answer.code);
    return network;
}

class LetterChecks : public WithPools {
protected:
    void SetUp() override {
        WithPools::SetUp();
        Lang_Startup();
        // Places in a group count from 1: the first member is the acute letter, the sixth the i
        // with its dot, the seventh the grave one, in step with the constants above.
        const ConfusionEntry ofE{'e', {eAcute, 0, 0, 0, 0, 0, eGrave}}, ofI{'i', {iAcute, 0, 0, 0, 0, 'i'}};
        MemoryStream stream(characterSection(characters(), {"g"}, {ofE, ofI}));
        KnowledgeReader reader(stream);
        ASSERT_EQ(Kf_LoadSectionS(0, 1252, reader), 0);
    }
    void TearDown() override {
        // In reverse of SetUp: the chunk goes back before the language is shut down and the pools
        // are closed.
        Sc_DestroyChain(chunk);
        Lang_Shutdown();
        WithPools::TearDown();
    }

    static void loadNetworks(const std::vector<FixedAnswer>& accents, const std::vector<FixedAnswer>& digits) {
        constexpr int onlyTwoNetworks = 101;
        MemoryStream stream(number(onlyTwoNetworks, 2) + networkOf(accents) + networkOf(digits));
        KnowledgeReader reader(stream);
        ASSERT_EQ(Kf_LoadSectionN(reader), 0);
    }

    // Starts again with a chunk of this ink.
    void draw(const std::vector<Rows>& pieces, int top = 0) {
        // The old chunk is given up, while its fragments stay in ink. The new pieces are stacked
        // without a gap, each starting in the row below the last one.
        Sc_DestroyChain(chunk);
        chunk = Sc_Alloc();
        for (const Rows& piece : pieces) {
            ScanFragment* fragment = ink.fragment(piece, 0, top);
            Sc_AppendComb(chunk, fragment);
            Box_Union(chunk->box, fragment->box);
            top += int(piece.size());
        }
        chunk->pieces = int(pieces.size());
    }
    void read(const std::vector<std::pair<std::string, int>>& readings) {
        Sc_FreeGuesses(chunk);
        for (const auto& [name, score] : readings) {
            Guess* reading = Lex_AllocGuess();
            Lex_SetGuessName(reading, name.c_str());
            reading->score = score;
            Lex_InsertGuessChain(chunk, reading);
        }
    }
    // "name score", best first.
    std::string readings() const {
        std::string text;
        // A reading that was taken away shows as " 0", which the test of heights counts on.
        for (const Guess* reading = chunk->guesses; reading; reading = reading->next)
            text +=
                (text.empty() ? "" : ", ") + std::string(readingText(*reading)) + " " + std::to_string(reading->score);
        return text;
    }

    Ink ink;
    SChunk* chunk = nullptr;
};

TEST_F(LetterChecks, TellsHFromBByTheBottom) {
    // Both letters are 20 rows high and agree in the first 17, so only the last three rows tell
    // them apart.
    const Rows upper(8, "###........."), bow(1, "##########.."), legs(11, "###......###");
    Rows h = upper, b = upper;
    h.insert(h.end(), bow.begin(), bow.end());
    h.insert(h.end(), legs.begin(), legs.end());
    b.insert(b.end(), bow.begin(), bow.end());
    b.insert(b.end(), legs.begin(), legs.end() - 3);
    for (const char* row : {"###.....###.", "##########..", "########...."}) b.emplace_back(row);

    draw({h});
    chunk->strokeWidth = 3;
    read({{"b", 800}});
    Cls_ResolveBh(chunk);
    EXPECT_EQ(readings(), "h 800, b 640");
    draw({b});
    chunk->strokeWidth = 3;
    // The loser ends at 80 percent of the winner's 800, as in the first case, although the h led
    // with it and the b had 700.
    read({{"h", 800}, {"b", 700}});
    Cls_ResolveBh(chunk);
    EXPECT_EQ(readings(), "b 800, h 640");
}

TEST_F(LetterChecks, AStoredLetterImpliesThoseThatLookLikeIt) {
    const Rows stem(12, "###"), ring = {"######", "##..##", "##..##", "######"}, open = {"######", "##....", "######"};
    // Each letter starts at 700. Look-alikes get 640 or the 500 that is passed as the last
    // argument, and one point decides between near equals: l rises to 701, the comma stays at 699.
    // In "' 700, , 699" the lone comma is a reading.
    const struct {
        const char* name;
        std::vector<Rows> ink;
        int loops;
        const char* expected;
    } cases[] = {{"l", {stem}, 0, "l 701, I 701, 1 701"},
                 {"i", {stem}, 0, "i 700, l 640, I 640, 1 640"},
                 {"S", {ring}, 0, "S 700, 5 640, s 500"},
                 {"'", {stem}, 0, "' 700, , 699"},
                 {"c", {ring}, 1, "c 700, e 500"},
                 {"e", {open}, 0, "e 700, c 500, C 500"},
                 {"e", {ring}, 1, "e 700"},
                 {"\xE9", {{"##"}, ring}, 0, "\xE9 700, \xE8 640"},
                 {"\xE9", {ring}, 1, "\xE9 700"}};
    for (const auto& [name, pieces, loops, expected] : cases) {
        draw(pieces);
        // Drawn fragments do not count their loops, so each case names the number.
        chunk->combs->item->loops = loops;
        read({{name, 700}});
        Cls_ShapeHandlers(chunk, chunk->guesses, 700, 500);
        EXPECT_EQ(readings(), expected) << name;
    }
}

TEST_F(LetterChecks, PiecesOfLettersAskForTheRest) {
    // A part of a letter 100 points behind the best asks for its other side; one 150 behind no
    // longer does. Neither becomes a reading itself.
    const struct {
        int code, score; // behind a c of 800, before an s of 600
        uint32_t wish;
    } cases[] = {{CharCode::PieceLeft, 700, Chunk::WantsRight},
                 {CharCode::PieceRight, 700, Chunk::WantsLeft},
                 {CharCode::PieceLeft, 650, 0}};
    for (const auto& [code, score, wish] : cases) {
        draw({Rows(12, "###")});
        // Takes the number of pieces that the table has for c, so that the count cannot speak
        // against it.
        chunk->pieces = Lang_CharPieceCount('c');
        const CandidateList list{
            .candidates = {{.code = 'c', .score = 800}, {.code = code, .score = score}, {.code = 's', .score = 600}}};
        Cls_ApplyCandidates(*chunk, list, {});
        EXPECT_EQ(readings(), "c 800");
        EXPECT_EQ(chunk->flags & (Chunk::WantsLeft | Chunk::WantsRight), wish) << code << ' ' << score;
    }
}

TEST_F(LetterChecks, ALetterFreedFromAStrokeMayHaveLostAPart) {
    for (const bool isFreed : {false, true}) {
        draw({Rows(12, "######")});
        chunk->pieces = Lang_CharPieceCount('o');
        // Only with this flag is the variant of the o brought in; the g then gets one point more
        // than the o.
        if (isFreed) chunk->combs->item->flags |= FragFlag::FreedFromStroke;
        Cls_ApplyCandidates(*chunk, {.candidates = {{.code = 'o', .score = 800}}}, {});
        EXPECT_EQ(readings(), isFreed ? "g 801, o 800" : "o 800");
    }
}

TEST_F(LetterChecks, ALongFootMakesACapital) {
    // The candidate is L both times. At 12 rows high, a width of 4 makes it an l, while a width of
    // 6 leaves it a capital.
    for (const auto& [ink, expected] : {std::pair("####", "l 800"), std::pair("######", "L 800")}) {
        draw({Rows(12, ink)});
        chunk->pieces = Lang_CharPieceCount('l');
        Cls_ApplyCandidates(*chunk, {.candidates = {{.code = 'L', .score = 800}}}, {});
        EXPECT_EQ(readings(), expected);
    }
}

// x line at 20, baseline at 40, cap line at 10, descender line at 48.
TEST_F(LetterChecks, DoubtsReadingsThatStandAtTheWrongHeight) {
    LineZones zones{};
    zones.capLine = {.value = 10, .count = 5};
    zones.xLine = {.value = 20, .count = 5};
    zones.baseline = {.value = 40, .count = 5};
    zones.descender = {.value = 48, .count = 5};
    const TextLine line{};
    // top and bottom are the first and last row of ink. An a from 20 to 40 fits and keeps 800;
    // reaching up to 10 leaves 70 percent, down to 48 half. Ending 8 rows above the baseline also
    // costs half, 11 rows everything, though the reading stays with score 0. The signs at a wrong
    // height are removed.
    const struct {
        const char* name;
        int top, bottom;
        int score; // of 800; -1: the reading is gone
    } cases[] = {{"a", 20, 40, 800}, {"a", 10, 40, 560}, {"a", 20, 48, 400}, {"a", 20, 32, 400}, {"a", 20, 29, 0},
                 {"E", 10, 40, 800}, {"E", 20, 40, 400}, {"g", 20, 48, 800}, {"g", 20, 40, 400}, {"t", 14, 40, 560},
                 {"j", 10, 48, 800}, {"j", 20, 40, 400}, {"-", 28, 31, 800}, {"-", 37, 40, -1},  {"\"", 10, 18, 800},
                 {"\"", 28, 40, -1}, {":", 22, 40, 800}, {":", 10, 40, -1},  {"(", 10, 46, 800}, {"(", 20, 40, -1}};
    for (const auto& [name, top, bottom, score] : cases) {
        draw({Rows(size_t(bottom - top + 1), "###")}, top);
        read({{name, 800}});
        const bool isLeft = Cls_CheckVerticalPosition({zones, false, &line}, chunk);
        EXPECT_EQ(isLeft, score >= 0) << name << ' ' << top;
        EXPECT_EQ(readings(), score < 0 ? " 0" : name + (" " + std::to_string(score))) << name << ' ' << top;
    }
    draw({Rows(21, "###")}, 20);
    read({{"a", 800}, {"E", 700}});
    // With true for a word of capitals, E keeps its 700 at a height that costs it half in the
    // cases above, and the a now loses half.
    Cls_CheckVerticalPosition({zones, true, &line}, chunk);
    EXPECT_EQ(readings(), "E 700, a 400") << "in a word of capitals";
}

TEST_F(LetterChecks, AddsAnIWhereADotStandsFree) {
    LineZones zones{};
    zones.capLine = {.value = 10, .count = 5};
    zones.xLine = {.value = 20, .count = 5};
    zones.baseline = {.value = 39, .count = 5};
    WordChunk word{};
    const auto check = [&](const std::vector<Rows>& pieces, const std::string& reading) {
        // Starts at the cap line; 4 + 3 + 23 rows then end at 39, on the baseline. Dot and stem
        // form one fragment, so the gap shows only in its spans and not in the number of pieces.
        draw(pieces, 10);
        chunk->strokeWidth = 4;
        read({{reading, 700}});
        word.schunks = chunk;
        Cls_FixDottedI(&word, {zones, false, nullptr});
        return readings();
    };
    const Rows dot(4, ".####."), gap(3, "......"), stem(23, ".####.");
    Rows dotted = dot, plain(30, ".####.");
    dotted.insert(dotted.end(), gap.begin(), gap.end());
    dotted.insert(dotted.end(), stem.begin(), stem.end());
    EXPECT_EQ(check({dotted}, "l"), "i 701, l 700");
    EXPECT_EQ(check({dotted}, "t"), "t 700");
    EXPECT_EQ(check({dotted}, ""), " 700") << "a mark that was taken away";
    EXPECT_EQ(check({plain}, "l"), "l 700");
}

TEST_F(LetterChecks, SettlesTheAccentByTheUpperPart) {
    // The grave answer is strong whatever the picture, so the two drawings below differ only in
    // whether there is an upper part to ask about.
    loadNetworks({{0, 0}, {acute, 0}, {grave, 120}}, {{'3', 0}});
    const Rows accent = {"...####", "..####.", "...##..", "...#..."}, body(10, "######.");
    Rows letter = accent;
    letter.insert(letter.end(), body.begin(), body.end());
    draw({letter});
    read({{"\xE9", 700}, {"e", 650}});
    ASSERT_TRUE(Cls_LookalikeCheck(chunk));
    EXPECT_EQ(Cls_ResolveLookalikes(chunk), 702);
    EXPECT_EQ(readings(), "\xE8 702, \xE9 0, e 0");
    EXPECT_FALSE(Cls_LookalikeCheck(chunk)) << "once is enough";

    draw({body});
    read({{"e", 700}, {"\xE9", 650}});
    Cls_ResolveLookalikes(chunk);
    EXPECT_EQ(readings(), "e 700, \xE9 650") << "nothing above a neck";
}

// The network sees next to nothing in so few pixels.
TEST_F(LetterChecks, TellsAnAccentFromTheDotOfAnIByItsLean) {
    // Dot and acute get equal strengths, which leaves the choice to the shape of the mark.
    loadNetworks({{dotOfI, 20}, {acute, 20}, {grave, 0}}, {{'3', 0}});
    // The empty row at the end of each mark parts it from the letter. The slanted dot leans as its
    // stem does and so remains a dot; the accent leans over an upright stem.
    const Rows dot = {".###....", ".####...", ".####...", "..##....", "........"},
               accent = {"...###..", "..###...", ".###....", ".##.....", "........"},
               slantedDot = {"...#####", "...#####", "..#####.", "..#####.", ".#####..", ".#####..", "........"},
               stem(12, "..###..."),
               slantedStem = {"....####", "....####", "....###.", "....###.", "...###..", "...###..",
                              "...###..", "..###...", "..###...", ".###....", ".###....", "###....."};
    const struct {
        const char* what;
        const Rows &mark, &letter;
        const char* best;
    } cases[] = {
        {"dot", dot, stem, "i"}, {"accent", accent, stem, "\xED"}, {"slanted dot", slantedDot, slantedStem, "i"}};
    for (const auto& [what, mark, letter, best] : cases) {
        Rows all = mark;
        all.insert(all.end(), letter.begin(), letter.end());
        draw({all});
        read({{"i", 700}, {"\xED", 700}});
        // Mark and letter are drawn as one fragment, which draw() counts as one piece.
        chunk->pieces = 2;
        Cls_ResolveLookalikes(chunk);
        EXPECT_EQ(nameOf(*chunk->guesses), best) << what;
    }
}

TEST_F(LetterChecks, LetsTheNetworkCorrectAWeakDigit) {
    loadNetworks({{0, 0}}, {{'3', 10}, {'8', 120}});
    draw({{"######", "##..##", "######", "##..##", "######"}});
    // The network prefers 8 both times. It overrules a 3 of 500, ending two points above it, but
    // not one of 900.
    const std::pair<int, const char*> cases[] = {{500, "8 502, 3 500"}, {900, "3 900"}};
    for (const auto& [score, expected] : cases) {
        read({{"3", score}});
        if (Cls_DigitContextCheck(chunk)) Cls_ResolveDigit(chunk);
        EXPECT_EQ(readings(), expected);
    }
}

TEST_F(LetterChecks, TellsCyrillicLettersByTheirMiddleStroke) {
    const Rows i = {"###.....###", "###.....###", "###....####", "###...#####", "###..######", "###.###.###",
                    "######..###", "#####...###", "####....###", "###.....###", "###.....###"},
               sides(4, "###.....###");
    // As high as the other letter, 11 rows, but with a level bar in the middle instead of a rising
    // stroke.
    Rows n = sides;
    n.insert(n.end(), {"###########", "###########", "###########"});
    n.insert(n.end(), sides.begin(), sides.end());
    // In the Cyrillic code page 0xE8 is и and 0xED is н, while 0xCF and 0xCD are the capitals П
    // and Н. The bar turns и and П into н but leaves the capital Н as it is, and an a is not
    // touched.
    const struct {
        const Rows& ink;
        const char *read, *expected;
    } cases[] = {{i, "\xED", "\xE8"}, {n, "\xE8", "\xED"}, {n, "\xCF", "\xED"}, {n, "\xCD", "\xCD"}, {n, "a", "a"}};
    for (const auto& [rows, first, expected] : cases) {
        draw({rows});
        read({{first, 700}});
        EXPECT_EQ(Cls_CheckCyrillic(chunk), 0);
        EXPECT_STREQ(readingText(*chunk->guesses), expected);
    }
}

TEST(TemplateFeatures, CountsWhatProfilesDoNotShare) {
    const std::vector<uint8_t> ones(12, 1), twos(20, 2);
    const Profile2D small{3, 3, ones.data()}, wide{3, 4, ones.data()}, large{5, 4, twos.data()};
    const auto compare = [](const Profile2D& a, const Profile2D& b, bool both) {
        const ProfileDistance distance = Cls_CompareProfiles(a, b, both);
        return std::pair(distance.sum, distance.count);
    };
    EXPECT_EQ(compare(small, wide, false), std::pair(0, 9));
    // Nine shared cells differ by 1 and add 1 each; three more of the large profile add 2 * 2
    // each, which makes 21 over 12 cells. The other way round just the nine count, unless both is
    // set.
    EXPECT_EQ(compare(small, large, false), std::pair(9 + 3 * 4, 12));
    EXPECT_EQ(compare(large, small, false), std::pair(9, 9));
    EXPECT_EQ(compare(large, small, true), std::pair(9 + 3 * 4, 12));
}

}
