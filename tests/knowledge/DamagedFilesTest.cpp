// The built files, cut short or with a byte changed: they load or are refused, and what loads can be used.

#include "bridge/module/ByteStreams.h"
#include "classify/ClassifierDecision.h"
#include "classify/DrawnInk.h"
#include "classify/PoolsForTests.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "classify/languages/Lexicons.h"
#include "text/WordChunk.h"

#include <fstream>
#include <random>

namespace {

using LoadFile = int (*)(const IoCallbacks&);

// Gives each test the pools and a started language engine, which come up in this order and go down
// in the reverse one.
class DamagedFiles : public WithPools {
protected:
    void SetUp() override {
        WithPools::SetUp();
        Lang_Startup();
    }
    void TearDown() override {
        Lang_Shutdown();
        WithPools::TearDown();
    }

    // Unloads first, so that what is used afterwards can only come from this content and not from
    // the load before it. The stream ends with this call, so a loader must be done with it when it
    // returns.
    static int load(LoadFile loadFile, const std::string& content) {
        Lang_UnloadLanguages();
        CIoBufferObj stream(content);
        return loadFile(*stream.callbacks());
    }
    // The score of a letter e, 0 without shapes.
    int useWhatIsLoaded() {
        for (const LexiconHandle& lexicon : Lex_AllLexicons())
            for (const char* text : {"recognition", "1,984.50", "(well-known).",
                                     "\xFC"
                                     "ber"}) {
                // A copy, so that each text starts at the beginning of the lexicon again. The
                // categories are asked for wherever the text stopped, even in the middle of a
                // word.
                LexCursor cursor = lexicon.words;
                while (*text && Lex_StepChar(uint8_t(*text), cursor)) ++text;
                Lex_WordCategories(cursor);
            }
        WordChunk word{};
        // The word has this one chunk, which is destroyed by hand once the score is taken.
        word.schunks = Sc_NewFromFragment(letter);
        const int score = Cls_ClassifySChunk(&word, word.schunks, Visit::First, ChunkReading::Again);
        Sc_Destroy(word.schunks);
        return score;
    }

    Ink ink;
    ScanFragment* letter =
        ink.fragment({"...########...", "..##########..", ".###......###.", "###........###", "###........###",
                      "##############", "##############", "###...........", "###...........", "###...........",
                      "####.......###", ".####.....###.", "..##########..", "....######...."});
};

TEST_F(DamagedFiles, AreRefusedOrCanBeUsed) {
    constexpr int timesForEachFile = 400;
    // The fixed seed gives the same damage in each run, so a failure can be repeated.
    std::mt19937 random(11);
    for (const auto& [name, loadFile] :
         {std::pair<const char*, LoadFile>{"latin1.shp", Lang_LoadShapeFile}, {"english.lng", Lang_LoadLanguageFile}}) {
        std::ifstream file(std::string(KNOWLEDGE_DIR) + "/" + name, std::ios::binary);
        const std::string content(std::istreambuf_iterator<char>(file), {});
        // Also keeps the modulus below from being zero and the first 4000 bytes within the file.
        ASSERT_GT(content.size(), 100000u) << name;
        for (int i = 0; i < timesForEachFile; ++i) {
            std::string damaged = content;
            // Few bytes are numbers that other bytes depend on, and most of those come first.
            const size_t place = random() % (i % 4 < 2 ? content.size() : 4000);
            // Even rounds cut and odd ones change a byte: of four rounds, 0 cuts and 1 changes
            // anywhere, 2 cuts and 3 changes within the first 4000.
            if (i % 2)
                damaged[place] = char(random());
            else
                damaged.resize(place);
            // A cut file lacks at least its last byte and must be refused. A changed one may load,
            // and the new byte may even equal the old.
            const int result = load(loadFile, damaged);
            EXPECT_TRUE(i % 2 != 0 || result < 0) << name << " cut at " << place;
            useWhatIsLoaded();
        }
        // After all the damage the whole file must still load.
        EXPECT_GE(load(loadFile, content), 0) << name;
        EXPECT_EQ(useWhatIsLoaded() > 0, loadFile == Lang_LoadShapeFile) << name;
    }
}

}
