// The style and size of words, as they reach the host.

#include "bridge/Quorvex.h"
#include "host/HostSettings.h"
#include "host/Utf8.h"
#include "pages/SampleText.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <memory>
#include <random>
#include <sstream>
#include <vector>

using namespace hostara;

namespace {

// A font file is the path followed by one of the styles. In their index, 1 stands for italic and 2
// for bold, so 3 is both. A face without italics names its upright file twice.
struct Typeface {
    const char* name;
    std::string path;
    const char* styles[4]; // upright, italic, bold, both
    unsigned kind;
};

constexpr unsigned serif = LetterStyle::Serif | LetterStyle::Variable, sans = LetterStyle::Sans | LetterStyle::Variable,
                   // These are neither plainly serif nor sans.
    typewriter = LetterStyle::FixedPitch;
// Some tests take the first three by their index, as a serif face, a sans one and a typewriter, so
// these have to keep their places.
const Typeface typefaces[] = {
    {"Liberation Serif",
     "/usr/share/fonts/truetype/liberation2/LiberationSerif-",
     {"Regular.ttf", "Italic.ttf", "Bold.ttf", "BoldItalic.ttf"},
     serif},
    {"Liberation Sans",
     "/usr/share/fonts/truetype/liberation2/LiberationSans-",
     {"Regular.ttf", "Italic.ttf", "Bold.ttf", "BoldItalic.ttf"},
     sans},
    {"Liberation Mono",
     "/usr/share/fonts/truetype/liberation2/LiberationMono-",
     {"Regular.ttf", "Italic.ttf", "Bold.ttf", "BoldItalic.ttf"},
     typewriter},
    {"PT Serif", "/usr/share/fonts/truetype/paratype/PTF", {"55F.ttf", "56F.ttf", "75F.ttf", "76F.ttf"}, serif},
    {"PT Sans", "/usr/share/fonts/truetype/paratype/PTS", {"55F.ttf", "56F.ttf", "75F.ttf", "76F.ttf"}, sans},
    {"PT Mono", "/usr/share/fonts/truetype/paratype/PTM", {"55F.ttf", "55F.ttf", "75F.ttf", "75F.ttf"}, typewriter},
    {"Caladea",
     "/usr/share/fonts/truetype/crosextra/Caladea-",
     {"Regular.ttf", "Italic.ttf", "Bold.ttf", "BoldItalic.ttf"},
     serif},
    {"Cabin",
     "/usr/share/fonts/opentype/cabin/Cabin-",
     {"Regular.otf", "Italic.otf", "Bold.otf", "BoldItalic.otf"},
     sans},
};

// The base holds what the printer needs and the box it gives back. Face and style are what the
// letters read from that box are judged by.
struct StyledWord : WordToPrint {
    const Typeface* face;
    unsigned style;
};

// Text in paragraphs of a typeface and size each, with a few words now and then in another style.
class Typesetter {
public:
    // mixesFaces: the typeface, too, changes inside lines.
    Typesetter(unsigned seed, bool mixesFaces) : random(seed), mixesFaces(mixesFaces) {}

    std::vector<StyledWord> text() {
        std::istringstream source(sampleText);
        std::vector<StyledWord> words;
        for (std::string word; source >> word;) {
            // Both counters start at 0, so the first word begins a paragraph and a style. The word
            // that starts a run isn't counted, so with leftInParagraph set to 20 a paragraph has
            // 21 words.
            if (leftInParagraph-- == 0) startParagraph();
            if (leftInStyle-- == 0) changeStyle();
            // Where the italic file is the upright one, as in PT Mono, the print is upright, and
            // so is the style to expect.
            const bool italic = style & 1 && face->styles[1] != face->styles[0], bold = style & 2;
            words.push_back({{word, face->path + face->styles[style], points, isFirst},
                             face,
                             face->kind | (italic ? LetterStyle::Italic : LetterStyle::Upright) |
                                 (bold ? LetterStyle::Bold : LetterStyle::Regular)});
            isFirst = false;
        }
        return words;
    }

private:
    std::mt19937 random;
    bool mixesFaces;
    const Typeface* face = nullptr;
    double points = 0;
    int style = 0, leftInParagraph = 0, leftInStyle = 0;
    bool isFirst = false;

    int below(int end) { return int(random() % unsigned(end)); }
    // A zero in leftInStyle makes text call changeStyle for the same word. As the style is then 1,
    // it goes to 0, so each paragraph begins upright and regular.
    void startParagraph() {
        constexpr double sizes[] = {8, 9, 10, 11, 12, 14, 18};
        face = &typefaces[below(std::size(typefaces))];
        points = sizes[below(std::size(sizes))];
        leftInParagraph = 20 + below(60);
        leftInStyle = 0;
        style = 1; // and change
        isFirst = true;
    }
    // Any special style goes back to plain, and plain goes to one of the three others. Plain runs
    // are 6 to 20 words long and the others 2 to 6, unless the paragraph ends first.
    void changeStyle() {
        style = style ? 0 : 1 + below(3);
        // The new face is drawn from all of them, so it may be the old one again.
        if (mixesFaces && below(2)) face = &typefaces[below(std::size(typefaces))];
        leftInStyle = style ? 1 + below(5) : 5 + below(15);
    }
};

// Words judged, and how many of them were right in each respect. Serifs have a count of their own,
// since typewriter faces aren't judged by them.
struct Score {
    int words = 0, slant = 0, weight = 0, serifs = 0, judgedSerifs = 0, pitch = 0, size = 0;
};

// What most letters of the word say.
template<class Value> Value commonest(std::span<const Letter> letters, const PixelRect& box, Value Letter::*member) {
    // A letter belongs to the box that its middle lies in, so one that reaches over the edge
    // counts only once. Of equally common values the smallest is taken, and without letters the
    // result is zero.
    std::map<Value, int> counts;
    for (const Letter& letter : letters)
        if (box.contains(letter.left + letter.width / 2, letter.top + letter.height / 2)) ++counts[letter.*member];
    const auto most = std::max_element(counts.begin(), counts.end(),
                                       [](const auto& a, const auto& b) { return a.second < b.second; });
    return most == counts.end() ? Value{} : most->first;
}

void judge(const StyledWord& word, std::span<const Letter> letters, Score& score) {
    const unsigned style = commonest(letters, word.box, &Letter::style);
    const int size = commonest(letters, word.box, &Letter::size);
    // Words without any letter in their box don't count at all, neither as right nor as wrong.
    // This judges the style, not how much was read.
    if (!style) return; // not read
    // All the named bits must agree. A word that is marked neither upright nor italic is thus
    // wrong in its slant.
    const auto agree = [&](unsigned bits) { return (style & bits) == (word.style & bits); };
    ++score.words;
    score.slant += agree(LetterStyle::Upright | LetterStyle::Italic);
    score.weight += agree(LetterStyle::Regular | LetterStyle::Bold);
    score.pitch += agree(LetterStyle::FixedPitch);
    if (word.face->kind != typewriter) {
        ++score.judgedSerifs;
        score.serifs += agree(LetterStyle::Serif | LetterStyle::Sans);
    }
    // The height of capitals in pixels, taken as 0.7 of the type size at 300 dots per inch, which
    // must be what the page was printed with. 12 points are 50 pixels, so capitals have 35, and
    // heights from 31 to 39 pass.
    const double capitals = word.points * 300 / 72 * 0.7;
    score.size += std::abs(size - capitals) < 0.12 * capitals;
}

// Prints twenty pages of mixed styles, reads them and compares each word with what was printed. At
// least nine in ten must be right in each respect over all pages together, so a single bad page
// needn't fail the test.
void expectNineInTen(bool mixesFaces) {
    setDataDirectory(KNOWLEDGE_DIR);
    std::map<std::string, Score> scores;
    for (unsigned seed = 0; seed < 20; ++seed) {
        const std::vector<StyledWord> words = Typesetter(seed, mixesFaces).text();
        // Only the WordToPrint part of each word is copied. The printer notes the boxes in these
        // copies, so they are fetched back by index below.
        std::vector<WordToPrint> printed(words.begin(), words.end());
        const BitImage image = printWords(printed, {}).image;
        const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
        page->languages[0] = 1;
        // One zone covers the whole page, so the layout is left to the engine.
        page->zones.emplace_back().box = {0, 0, image.width, image.height};
        LetterContainer letters;
        ASSERT_EQ(QuorvexRec(page.get(), nullptr, nullptr, nullptr, &letters, 0, 0), HostResult::Ok);
        for (size_t i = 0; i < words.size(); ++i) {
            StyledWord word = words[i];
            word.box = printed[i].box;
            const std::string style = std::string(word.style & LetterStyle::Italic ? "italic" : "upright") +
                                      (word.style & LetterStyle::Bold ? " bold" : "");
            // Each word counts in four groups: all, its typeface, its style and its size. Only the
            // first has to pass; the others are printed to show where the mistakes lie.
            for (const std::string& kind : {std::string("all"), std::string(word.face->name), style,
                                            std::to_string(int(word.points)) + " points"})
                judge(word, letters.letters(), scores[kind]);
        }
    }
    QuorvexQuit();
    std::printf("%-17s  words  slant weight serifs  pitch   size\n", "");
    for (const auto& [kind, score] : scores) {
        // A group without judged words shows 100, as typewriter faces do for serifs.
        const auto percent = [](int right, int of) { return of ? 100.0 * right / of : 100; };
        std::printf("%-17s %6d %6.1f %6.1f %6.1f %6.1f %6.1f\n", kind.c_str(), score.words,
                    percent(score.slant, score.words), percent(score.weight, score.words),
                    percent(score.serifs, score.judgedSerifs), percent(score.pitch, score.words),
                    percent(score.size, score.words));
    }
    const Score& all = scores["all"];
    for (const int right : {all.slant, all.weight, all.pitch, all.size}) EXPECT_GE(right, all.words * 0.9);
    EXPECT_GE(all.serifs, all.judgedSerifs * 0.9);
}

}

TEST(FontStyle, IsRightForNineWordsInTen) { expectNineInTen(false); }
TEST(FontStyle, IsRightAlsoWhereTypefacesChangeInsideLines) { expectNineInTen(true); }

namespace {

// Reads a whole page as one zone. The caller has to set the data directory first and call
// QuorvexQuit after the last page.
LetterContainer lettersOf(const BitImage& image) {
    const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
    page->languages[0] = 1;
    page->zones.emplace_back().box = {0, 0, image.width, image.height};
    LetterContainer letters;
    EXPECT_EQ(QuorvexRec(page.get(), nullptr, nullptr, nullptr, &letters, 0, 0), HostResult::Ok);
    return letters;
}

// Of most letters
unsigned styleOf(const BitImage& image) {
    // The container lives to the end of this expression, long enough for commonest to go through
    // its letters.
    return commonest(lettersOf(image).letters(), {0, 0, image.width, image.height}, &Letter::style);
}

// Of any letter
unsigned stylesIn(const BitImage& image) {
    unsigned styles = 0;
    // The container needs a name here. In a loop over lettersOf(image).letters() it could be gone
    // before the first letter is looked at.
    const LetterContainer read = lettersOf(image);
    for (const Letter& letter : read.letters()) styles |= letter.style;
    return styles;
}

// Each stroke is so many pixels wider.
void letInkRun(BitImage& image, int pixels) {
    // Each pass lays the image over itself one pixel to the right, with the last bit of a byte
    // carried into the next. It runs from the end so that each byte still sees its neighbour
    // unchanged: 10000000 becomes 11000000, not a longer run.
    for (; pixels > 0; --pixels)
        for (size_t i = image.rows.size() - 1; i > 0; --i)
            image.rows[i] |= uint8_t(image.rows[i] >> 1 | image.rows[i - 1] << 7);
}

}

TEST(FontStyle, ANoticeMayBeBoldThroughout) {
    setDataDirectory(KNOWLEDGE_DIR);
    // The same words are printed regular and bold. With one weight on the page there is nothing to
    // compare it with, so the strokes themselves must tell.
    for (const Typeface& face : typefaces)
        for (const int style : {0, 2})
            EXPECT_EQ(
                bool(
                    styleOf(printPage("A notice in one weight alone", {.font = face.path + face.styles[style]}).image) &
                    LetterStyle::Bold),
                style == 2)
                << face.name;
    QuorvexQuit();
}

TEST(FontStyle, InkThatHasRunMakesNoTextBold) {
    setDataDirectory(KNOWLEDGE_DIR);
    BitImage image = printPage(sampleText, {.font = typefaces[0].path + typefaces[0].styles[0]}).image;
    // All strokes get thicker by the same two pixels, so none stands out from the rest.
    letInkRun(image, 2);
    EXPECT_FALSE(styleOf(image) & LetterStyle::Bold);
    QuorvexQuit();
}

TEST(FontStyle, EvenlyPlacedLettersMakeNoTypewriter) {
    setDataDirectory(KNOWLEDGE_DIR);
    const BitImage image = printPage("Go into the fold", {.font = typefaces[0].path + typefaces[0].styles[0]}).image;
    // No letter at all may be marked so, not only most of them.
    EXPECT_FALSE(stylesIn(image) & LetterStyle::FixedPitch);
    QuorvexQuit();
}

// As in a listing: none of its lines shows that alone.
TEST(FontStyle, ShortLinesShowTogetherWhetherTheyAreTyped) {
    setDataDirectory(KNOWLEDGE_DIR);
    for (const Typeface& face : typefaces) {
        const BitImage image = printPage("GOTO 40\nNEXT I\nLET A = B + 1\nIF X > 3 THEN 200\nFOR I = 1 TO 10\n"
                                         "PRINT AGAIN\nRETURN\nLET MORE = 17\nIF MORE < 12 THEN 40\nEND OF ALL",
                                         {.font = face.path + face.styles[0]})
                                   .image;
        // Works both ways: typewriter faces must show the fixed pitch, and all others must not.
        EXPECT_EQ(styleOf(image) & LetterStyle::FixedPitch, face.kind & LetterStyle::FixedPitch) << face.name;
    }
    QuorvexQuit();
}

// Short words are thick by chance, and so are thin capitals; an upright s drifts, and heavy typescript hides its pitch.
TEST(FontStyle, PlainTextHasOneStyleThroughout) {
    setDataDirectory(KNOWLEDGE_DIR);
    // The sentence in front brings the hard cases: many short words with an s, and capitals such
    // as VIII and XIV.
    const std::string text =
        std::string("As it is so, she sees it as easy access for every user: HENRY VIII, LOUIS XIV. ") + sampleText;
    // Font file, dots per inch, pixels the ink has run, and the pitch that no letter may show. The
    // third is a typewriter at 200 dots whose strokes are 2 pixels wider; none of its letters may
    // be called variable.
    const std::tuple<const char*, int, int, unsigned> prints[] = {
        {"truetype/cmu/cmunrm.ttf", 300, 0, LetterStyle::FixedPitch},
        {"opentype/ebgaramond/EBGaramond12-Regular.otf", 300, 0, LetterStyle::FixedPitch},
        {"truetype/gnutypewriter/GNUTypewriter.ttf", 200, 2, LetterStyle::Variable},
        {"opentype/urw-base35/NimbusMonoPS-Regular.otf", 300, 0, LetterStyle::Variable}};
    for (const auto& [font, dpi, run, otherPitch] : prints) {
        BitImage image =
            printPage(text,
                      {.font = std::string("/usr/share/fonts/") + font, .points = 10, .dpi = dpi, .widthInches = 2})
                .image;
        letInkRun(image, run);
        // The styles of all letters are put together, so a single italic or bold one is enough to
        // fail.
        EXPECT_EQ(stylesIn(image) & (LetterStyle::Italic | LetterStyle::Bold | otherPitch), 0u) << font;
    }
    QuorvexQuit();
}

// Below a bold heading, too
TEST(FontStyle, ShortWordsLookLikeTheTextAroundThem) {
    setDataDirectory(KNOWLEDGE_DIR);
    const Typeface& sansSerif = typefaces[1];
    // A heading of three bold words, of which only the first starts a paragraph.
    std::vector<WordToPrint> words{{"Accounts", sansSerif.path + sansSerif.styles[2], 12, true},
                                   {"of", sansSerif.path + sansSerif.styles[2], 12, false},
                                   {"May", sansSerif.path + sansSerif.styles[2], 12, false}};
    // The index of the first word below the heading. The loop below uses it to start the second
    // paragraph there, and the check to leave out the heading.
    const size_t heading = words.size();
    std::istringstream source(std::string("She asked for a new answer now, on a Monday. ") + sampleText);
    for (std::string word; source >> word;)
        words.push_back({word, sansSerif.path + sansSerif.styles[0], 12, words.size() == heading});
    const LetterContainer read = lettersOf(printWords(words, {}).image);
    // Each word is judged by its own letters, so a single short word taken for bold is found and
    // named.
    for (size_t i = heading; i < words.size(); ++i)
        EXPECT_FALSE(commonest(read.letters(), words[i].box, &Letter::style) &
                     (LetterStyle::Bold | LetterStyle::Serif | LetterStyle::FixedPitch))
            << words[i].text;
    QuorvexQuit();
}

// Most letters are typed there, and a typewriter would have but one style.
TEST(FontStyle, WordsStandOutBetweenTheListingsOfAManual) {
    setDataDirectory(KNOWLEDGE_DIR);
    for (const Typeface& face : typefaces) {
        if (face.kind == typewriter) continue;
        std::vector<WordToPrint> words;
        // No word is marked as the start of a paragraph, so the explanation and the listing run on
        // in the same lines.
        const auto add = [&words](const std::string& text, const std::string& font) {
            std::istringstream source(text);
            for (std::string word; source >> word;) words.push_back({word, font, 10});
        };
        add("The function counts all lines of the file. It returns", face.path + face.styles[0]);
        add("nothing", face.path + face.styles[1]);
        add("when the file is empty, and it", face.path + face.styles[0]);
        add("never", face.path + face.styles[2]);
        add("closes the file behind itself.", face.path + face.styles[0]);
        // The listing is far longer than the explanation and always in the third typeface,
        // whichever face the words before it have.
        add(sampleText, typefaces[2].path + typefaces[2].styles[0]);
        const LetterContainer read = lettersOf(printWords(words, {}).image);
        for (const auto& [text, style] : {std::pair("nothing", LetterStyle::Italic), {"never", LetterStyle::Bold}}) {
            // Finds the first word with this text. That is the one in the explanation, even if the
            // listing has the same word, because the listing was added after it.
            const auto word = std::ranges::find(words, text, &WordToPrint::text);
            EXPECT_TRUE(commonest(read.letters(), word->box, &Letter::style) & style) << face.name << ": " << text;
        }
    }
    QuorvexQuit();
}

// The first words of the page are such labels, and nearly as many letters are bold as aren't.
TEST(FontStyle, ShortBoldLabelsStandOutFromTheWordsBesideThem) {
    setDataDirectory(KNOWLEDGE_DIR);
    for (const Typeface& face : typefaces) {
        if (face.kind == typewriter) continue; // which may have struck a few words harder
        std::vector<WordToPrint> words;
        for (const char* line : {"Summary", "Date: Monday", "Place: Westfield", "Subject: Bridge", "Terms: monthly",
                                 "Name: Harris", "Remarks", "Total: seventeen", "Owner: Fletcher"}) {
            std::istringstream source(line);
            for (std::string word; source >> word;) {
                // "Summary" and "Remarks" have no colon, so the first is known by being the first
                // word on the page and the other by name.
                const bool isLabel = words.empty() || word.back() == ':' || word == "Remarks";
                // A label also starts a paragraph, so each begins a new line. The check below
                // reads this flag again as the mark of a word that was printed bold.
                words.push_back({word, face.path + face.styles[isLabel ? 2 : 0], 10, isLabel});
            }
        }
        const LetterContainer read = lettersOf(printWords(words, {}).image);
        // The words beside the labels are checked as well. Calling the whole page bold would fail
        // just as missing the labels would.
        for (const WordToPrint& word : words)
            EXPECT_EQ(bool(commonest(read.letters(), word.box, &Letter::style) & LetterStyle::Bold),
                      word.startsParagraph)
                << face.name << ": " << word.text;
    }
    QuorvexQuit();
}
