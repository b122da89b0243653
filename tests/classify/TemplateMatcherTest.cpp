/*
 * Builds knowledge sections byte by byte in memory, loads them and checks what the template
 * matcher and the lookup of networks make of them. Shapes are drawn as text, packed into
 * templates, gathered into tables and a section, and read by a loader through a memory stream;
 * match then turns a drawing into a chunk and lists the candidates with their scores. Loaded
 * sections stay in place between calls, so the fixture frees the templates after each test, and
 * the tests that load networks free those themselves.
 */
#include "classify/templates/TemplateMatcher.h"
#include "classify/DrawnInk.h"
#include "classify/KnowledgeWriter.h"
#include "classify/PoolsForTests.h"
#include "classify/RasterText.h"
#include "classify/languages/CharLookups.h"
#include "classify/languages/CharTables.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/networks/ShapeNetworks.h"
#include "classify/templates/ShapeTemplates.h"
#include "engine/Parameters.h"
#include "fragments/PageLimitSetup.h"

#include <random>

namespace {

// The loaders return this for a tree that names an absent template and for a network with the
// wrong number of inputs.
constexpr int shortFile = -360;

using Rows = std::vector<std::string>;
const Rows ring = {"...######...", ".##########.", ".###....###.", "###......###", "###......###", "###......###",
                   "###......###", "###......###", "###......###", ".###....###.", ".##########.", "...######..."};
const Rows bar(12, "############");
const Rows cross = {"###......###", ".###....###.", ".####..####.", "..########..", "...######...", "....####....",
                    "....####....", "...######...", "..########..", ".####..####.", ".###....###.", "###......###"};

// An entry is the code, the nine tiles of the pattern, then one byte each for allowance and
// aspect, so these two must fit in eight bits.
Bytes templateBytes(int code, const Rows& rows, int allowance, int aspect) {
    Bytes bytes = number(uint32_t(code), 2);
    for (uint16_t tile : patternOf(drawn(rows)).tiles) bytes = bytes + number(tile, 2);
    return bytes + Bytes{uint8_t(allowance), uint8_t(aspect)};
}

// The first byte after the index says whether a tree follows; an empty tree adds no bytes, and the
// count of templates comes at once.
Bytes table(int index, const std::vector<Bytes>& templates, const Bytes& tree = {}) {
    Bytes bytes =
        number(uint32_t(index), 4) + Bytes{uint8_t(!tree.empty()), 0} + tree + number(uint32_t(templates.size()), 2);
    for (const Bytes& entry : templates) bytes = bytes + entry;
    return bytes;
}

Bytes section(const std::vector<Bytes>& tables) {
    Bytes bytes = number(6, 4) + Bytes{12, 12} + number(uint32_t(tables.size()), 4);
    for (const Bytes& entry : tables) bytes = bytes + entry;
    return bytes;
}

// Both loaders have the same signature, so one helper serves templates and networks. Zero means
// loaded, a negative number refused.
int load(int (*loader)(KnowledgeReader&), const Bytes& bytes) {
    MemoryStream stream(bytes);
    KnowledgeReader reader(stream.callbacks);
    return loader(reader);
}

// Each pixel becomes a block of two by two. Scaled back to twelve by twelve, a target pixel is
// covered wholly or not at all, so the drawn pattern returns exactly and an equal template scores
// 1000.
Rows twice(const Rows& rows) {
    Rows large;
    for (const std::string& row : rows) {
        std::string wide;
        for (char c : row) wide += std::string(2, c);
        large.push_back(wide);
        large.push_back(wide);
    }
    return large;
}

}

class Templates : public WithPools {
protected:
    Ink ink;
    void SetUp() override {
        WithPools::SetUp();
        Eng_SetParamDefaults();
        Ln_GroupingPageLimits(200, 200);
        Lang_ActivateCharTable(nullptr);
        // The entries are opened by hand, as no character table is active; the matcher leaves out
        // a character whose known is unset.
        for (ActiveChar& entry : activeChars) entry.enabled = entry.known = true;
        for (int code = 'a'; code <= 'z'; ++code) activeChars[code].flags = Char::Small;
    }
    void TearDown() override {
        Kf_FreeSectionT();
        Lang_ActivateCharTable(nullptr);
        WithPools::TearDown();
    }
    // "o 1000, x 300"
    std::string match(const Rows& rows, int pieces = 1) {
        // The number of pieces is set by the caller, so a test can claim a separate dot without
        // drawing one.
        SChunk* chunk = Sc_NewFromFragment(ink.fragment(rows));
        chunk->pieces = pieces;
        CandidateList list;
        const int best = Cls_MatchTemplates(list, chunk, nullptr, Visit::First);
        std::string text;
        for (const MatchCandidate& c : list.candidates)
            text += (text.empty() ? "" : ", ") + std::string(1, char(c.code)) + " " + std::to_string(c.score);
        // The returned score has to be that of the first candidate, or 0 for an empty list.
        EXPECT_EQ(best, list.candidates.empty() ? 0 : list.candidates[0].score);
        Sc_Destroy(chunk);
        return text;
    }
};

TEST_F(Templates, NearestOfEachCharacterWins) {
    // Two templates share the code o and differ in one pixel. Both are near enough to match, but o
    // may come up only once, with the score of the nearer one.
    Rows worn = ring;
    worn[0][5] = '.';
    const Bytes letters = table(0, {templateBytes('o' | 0x4000, ring, 40, 8), templateBytes('o', worn, 40, 8),
                                    templateBytes('x', cross, 40, 8), templateBytes('n', bar, 40, 8)});
    ASSERT_EQ(load(Kf_LoadSectionT, section({letters})), 0);
    EXPECT_EQ(match(twice(ring)), "o 1000");
    EXPECT_EQ(match(twice(cross)), "x 1000");
    EXPECT_EQ(match(twice(worn)), "o 1000");
    // Four touching pixels of a corner weigh 8.
    Rows cut = cross;
    // Three pixels go, with two touching pairs among them, so the distance is 3 + 2 = 5. The score
    // loses 5 * 760 / 40 = 95, where 40 is the template's allowance, and 905 is left.
    cut[0][0] = cut[0][1] = cut[1][1] = '.';
    EXPECT_EQ(match(twice(cut)), "x " + std::to_string(1000 - 5 * 760 / 40));

    activeChars['o'].known = false;
    EXPECT_EQ(match(twice(ring)), "");
    // A later table of the same number replaces the first.
    ASSERT_EQ(load(Kf_LoadSectionT, section({table(0, {templateBytes('q', ring, 40, 8)})})), 0);
    EXPECT_EQ(match(twice(ring)), "q 1000");
    // Too wide to be a character.
    EXPECT_EQ(match({std::string(40, '#'), std::string(40, '#')}), "");
}

TEST_F(Templates, AStemUnderADotIsNoOne) {
    // Both templates have the same pattern, so only the number of pieces can tell them apart: with
    // two, the 1 drops out.
    Rows dotted = bar;
    dotted[2] = "............";
    ASSERT_EQ(load(Kf_LoadSectionT,
                   section({table(0, {templateBytes('1', dotted, 60, 8), templateBytes('i', dotted, 60, 8)})})),
              0);
    EXPECT_EQ(match(twice(dotted), 1), "1 1000, i 1000");
    EXPECT_EQ(match(twice(dotted), 2), "i 1000");
}

TEST_F(Templates, TheLowIsASign) {
    // Solid drawings all scale to the full bar, so every template fits and only size and aspect
    // decide. Ten by three leaves just the template with aspect 15; among the squares, * joins at
    // five pixels and l at eight.
    ASSERT_EQ(
        load(Kf_LoadSectionT, section({table(1, {templateBytes('.', bar, 40, 8), templateBytes('l', bar, 40, 8),
                                                 templateBytes('-', bar, 40, 15), templateBytes('*', bar, 40, 8)})})),
        0);
    EXPECT_EQ(match({"###", "###", "###"}), ". 1000");
    EXPECT_EQ(match({"##########", "##########", "##########"}), "- 1000");
    EXPECT_EQ(match(Rows(5, "#####")), ". 1000, * 1000");
    EXPECT_EQ(match(Rows(8, "########")), ". 1000, l 1000, * 1000");
}

TEST_F(Templates, TreeLeadsToTheSameTemplate) {
    // Asks for the middle pixels: a ring has none.
    Bytes weights(144, 127);
    // The cross has ink in all sixteen pixels of rows and columns 4 to 7, so the answers for the
    // two shapes lie far apart.
    for (int y : {4, 5, 6, 7})
        for (int x : {4, 5, 6, 7}) weights[size_t(y) * 12 + size_t(x)] = 0;
    // A node starts with its kind: 0 is a question with its weights, 1 a leaf, here for one
    // template whose index is added below.
    const Bytes question = Bytes{0} + weights + number(uint32_t(-500), 4), leaf = Bytes{1} + number(1, 2);
    // Three nodes: the question, the leaf for template 0 and the leaf for template 1.
    const Bytes tree = Bytes{12, 12, 0} + number(3, 2) + question + leaf + number(0, 2) + leaf + number(1, 2);
    const std::vector<Bytes> templates = {templateBytes('o', ring, 40, 8), templateBytes('x', cross, 40, 8)};
    ASSERT_EQ(load(Kf_LoadSectionT, section({table(0, templates, tree)})), 0);
    EXPECT_EQ(match(twice(ring)), "o 1000");
    EXPECT_EQ(match(twice(cross)), "x 1000");

    Bytes foreign = tree;
    foreign.back() = 2; // names a template that is not there
    EXPECT_EQ(load(Kf_LoadSectionT, section({table(0, templates, foreign)})), shortFile);
}

TEST_F(Templates, ScanFindsWhatShowsTheCharacter) {
    ASSERT_EQ(
        load(Kf_LoadSectionT, section({table(0, {templateBytes('o', ring, 6, 8), templateBytes('x', cross, 6, 8)})})),
        0);
    // With O as the other case of o, a search for O may be answered by the template of o.
    activeChars['o'].variantKinds = Variant::OtherCase;
    activeChars['o'].otherCase = 'O';
    SChunk* chunk = Sc_NewFromFragment(ink.fragment(twice(ring)));
    CandidateList list;
    // The last argument narrows the scan to templates that can stand for that text, and null lifts
    // the limit. The ring is too far from the cross, so x gives 0.
    EXPECT_EQ(Tm_ScanAllTemplates(list, chunk, nullptr, Visit::First, "O"), 1000);
    EXPECT_EQ(Tm_ScanAllTemplates(list, chunk, nullptr, Visit::First, "x"), 0);
    EXPECT_EQ(Tm_ScanAllTemplates(list, chunk, nullptr, Visit::First, nullptr), 1000);
    Sc_Destroy(chunk);
}

// 100 is the mark of two-byte codes.
static Bytes network(int inputs, int outputs, int firstCode) {
    // After the head come a byte for each output, a byte for each pair of input and output, the
    // scale, and the output codes counted up from firstCode.
    Bytes bytes = Bytes{100, 1, 0, 0, uint8_t(inputs), uint8_t(outputs)} + Bytes(size_t(outputs), 1) +
                  Bytes(size_t(inputs) * size_t(outputs), 2) + number(700, 2);
    for (int i = 0; i < outputs; ++i) bytes = bytes + number(uint32_t(firstCode + i), 2);
    return bytes;
}

// classInputs sizes only the last network, so a test can spoil that one alone: 91 loads, 90 is
// refused.
static Bytes networkSection(int classInputs, const Bytes& className = {0}) {
    return number(3, 2) + number(0, 4) + number(1, 2) + number(1, 2) + network(91, 12, 0) + network(91, 10, '0') +
           network(61, 1, 1) + network(61, 1, 1) + Bytes{0} + network(91, 5, 'a') + className +
           network(classInputs, 3, 0x8000 | 'o');
}

TEST(NetworkSection, FindsTheNetworkOfACharacter) {
    ASSERT_EQ(load(Kf_LoadSectionN, networkSection(91)), 0);
    int representative = 0;
    // p is the second code of the class o, p, q, and representative receives the first. The bit
    // 0x8000 that the file adds is gone from the codes kept.
    ASSERT_TRUE(Nn_NetForCode('p', false, representative));
    EXPECT_EQ(representative, 'o');
    EXPECT_EQ(Nn_NetForCode('p', false, representative)->codes, (std::vector<uint16_t>{'o', 'p', 'q'}));
    // No class holds z: without the flag the answer is null, with it the network for small chunks
    // steps in.
    EXPECT_FALSE(Nn_NetForCode('z', false, representative));
    EXPECT_EQ(Nn_NetForCode('z', true, representative), Nn_ShapeNetwork(ShapeNetwork::SmallChunks));
    EXPECT_EQ(Nn_ShapeNetwork(ShapeNetwork::Digits)->layers[0].scale, 700);
    Nn_FreeSectionN();
    EXPECT_FALSE(Nn_ShapeNetwork(ShapeNetwork::Digits));
    EXPECT_EQ(load(Kf_LoadSectionN, networkSection(90)), shortFile);

    const Bytes named = Bytes{1} + Bytes{5} + text("round", 5) + Bytes{0} + number(2, 2) + number(7, 2) + number(8, 2);
    ASSERT_EQ(load(Kf_LoadSectionN, networkSection(91, named)), 0);
    EXPECT_FALSE(Nn_NetForCode('p', false, representative)) << "a class with a name is of no character";
    Nn_FreeSectionN();
}

TEST_F(Templates, DamagedSectionsAreRefusedOrRead) {
    const Bytes tree = Bytes{12, 12, 0} + number(3, 2) + Bytes{4} + Bytes(144, 9) + number(7, 4) + number(9, 4) +
                       Bytes{1} + number(1, 2) + number(0, 2) + Bytes{1} + number(0, 2);
    const Bytes templates =
        section({table(0, {templateBytes('o', ring, 40, 8)}, tree), table(1, {templateBytes('x', cross, 40, 8)})});
    std::mt19937 random(4);
    for (const auto& [loader, whole] :
         {std::pair{&Kf_LoadSectionT, templates}, std::pair{&Kf_LoadSectionN, networkSection(91)}}) {
        ASSERT_EQ(load(loader, whole), 0);
        for (int i = 0; i < 200; ++i) {
            Nn_FreeSectionN();
            // The length is at least one byte short of the whole, so each cut has to be refused,
            // the empty one included.
            const Bytes cut(whole.begin(), whole.begin() + ptrdiff_t(random() % whole.size()));
            EXPECT_LT(load(loader, cut), 0);
            Bytes changed = whole;
            // The new byte may equal the old one or still make a valid section, so the result is
            // not checked; the match afterwards only has to get through with whatever is loaded.
            changed[random() % changed.size()] = uint8_t(random());
            load(loader, changed);
            match(twice(ring));
        }
    }
    Nn_FreeSectionN();
}
