// Pages in every language that has a word list but English and German, in fonts that no letter was learnt from.
// `./test languages` makes the knowledge files that they need.

#include "bridge/Quorvex.h"
#include "host/HostSettings.h"
#include "host/LanguageNames.h"
#include "host/Utf8.h"
#include "tools/PrintedPage.h"
#include "tools/TextDistance.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <ranges>

using namespace hostara;

namespace {

// Order matters here: the next list copies from this one, and the two are built from top to
// bottom.
const std::vector<std::string> serif{"/usr/share/fonts/truetype/vollkorn/Vollkorn-Regular.ttf",
                                     "/usr/share/fonts/truetype/fonts-oldstandard/OldStandard-Regular.ttf"};
// The tests below rely on the order: front() has to stay a serif font and back() the sans one.
const std::vector<std::string> sansAndSerif{serif[0], serif[1], "/usr/share/fonts/truetype/paratype/PTF55F.ttf",
                                            "/usr/share/fonts/truetype/paratype/PTS55F.ttf"};

struct PrintSize {
    double points;
    int dpi;
};
// Both sizes give letters of nearly equal height in pixels: 9 points at 300 dpi is 9 / 72 * 300 =
// 37.5 pixels, 12 points at 200 dpi about 33.3.
constexpr PrintSize sizes[] = {{9, 300}, {12, 200}};

// One blank between words, and the plain form of quotation marks and dashes.
std::u16string plainText(std::u16string_view text) {
    // The two strings go together by position, so a new mark needs its plain form at the same
    // index. A line break counts as a mark and becomes a blank.
    constexpr std::u16string_view marks = u"’‘“”–—\n", plain = u"''\"\"-- ";
    std::u16string result;
    for (char16_t c : text) {
        if (const size_t place = marks.find(c); place != marks.npos) c = plain[place];
        // A blank is dropped at the start and after another blank. As line breaks have turned into
        // blanks by now, " a \n b" becomes "a b". One blank at the end stays.
        if (c != u' ' || (!result.empty() && result.back() != u' ')) result += c;
    }
    return result;
}

// Reads the whole image as one zone with the given language, and on request with English, which
// has index 0 in the page's languages.
std::u16string read(const BitImage& image, int language, bool withEnglish = false) {
    const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
    page->languages[size_t(language)] = 1;
    if (withEnglish) page->languages[0] = 1;
    Zone whole;
    whole.box = {0, 0, image.width, image.height};
    page->zones.push_back(whole);
    LetterContainer letters;
    // An ASSERT would not compile in a function that returns a value. After a failure the test
    // goes on with whatever letters there are, and the comparison in the caller is likely to fail
    // too.
    EXPECT_EQ(QuorvexRec(page.get(), nullptr, nullptr, nullptr, &letters, 0, 0), HostResult::Ok);
    return letters.text();
}

// The path is relative, so the tests have to run in the directory that holds the texts. A file
// that can't be opened gives an empty string.
std::string textIn(const std::string& language) {
    std::ifstream file(language + ".txt");
    return {std::istreambuf_iterator<char>(file), {}};
}

// The name does three jobs: it finds the text file, gives the language number and ends the name of
// the test.
struct LanguageCase {
    const char* name;
    double floor; // percent of the characters
    // Only a reference is kept, also in the copies that the test framework makes, so it must be
    // bound to a list that lives as long as the program, like the two above.
    const std::vector<std::string>& fonts = sansAndSerif;
};

// Each test sets the data directory and shuts the engine down afterwards, even when an ASSERT has
// ended the test early.
class LanguagePages : public testing::TestWithParam<LanguageCase> {
protected:
    void SetUp() override { setDataDirectory(KNOWLEDGE_DIR); }
    void TearDown() override { QuorvexQuit(); }
};

// Characters and faults are summed over all fonts and sizes before the percentage is taken, so a
// weak page can be made up for by better ones. Four fonts in two sizes make eight pages.
TEST_P(LanguagePages, AreRead) {
    const auto& [name, floor, fonts] = GetParam();
    const std::string text = textIn(name);
    // Without any text there would be no characters, and the percentage below would be 0 / 0.
    ASSERT_FALSE(text.empty());
    size_t characters = 0, faults = 0;
    for (const std::string& font : fonts)
        for (const auto& [points, dpi] : sizes) {
            const PrintedPage printed = printPage(text, {.font = font, .points = points, .dpi = dpi});
            // The page says itself what was printed on it, and both sides go through plainText, so
            // the kind of quotation mark or dash and the place of line breaks don't count as
            // faults.
            const std::u16string expected = plainText(fromUtf8(printed.text));
            characters += expected.size();
            faults += size_t(textDistance(expected, plainText(read(printed.image, languageNumber(name).value()))));
        }
    // For example, 10 faults in 2000 characters give 99.5, enough for a floor of 99.4 but not for
    // 99.7.
    const double right = 100.0 - 100.0 * double(faults) / double(characters);
    std::printf("%6.2f %%  %s\n", right, name);
    EXPECT_GE(right, floor);
}

// English has other letters under the same codes, and no accents on its i.
TEST_P(LanguagePages, AreReadAsWellBesideEnglish) {
    const auto& [name, floor, fonts] = GetParam();
    const PrintedPage printed = printPage(textIn(name), {.font = fonts.back()});
    // Both calls read the same image, so English is the only difference between the two counts.
    const auto faults = [&](bool withEnglish) {
        return textDistance(plainText(fromUtf8(printed.text)),
                            plainText(read(printed.image, languageNumber(name).value(), withEnglish)));
    };
    // The margin is one fault for the page, not a percentage: with 7 faults alone, 8 beside
    // English pass and 9 fail.
    EXPECT_LE(faults(true), faults(false) + 1);
}

// Greek alone replaces the fonts, so it is measured on four pages instead of eight, and its page
// beside English is in the last font of the serif list.
const LanguageCase cases[] = {
    {"french", 99.4}, {"spanish", 99},   {"italian", 99},     {"portuguese", 99}, {"dutch", 99.4},
    {"danish", 99.1}, {"swedish", 99.3}, {"norwegian", 99.1}, {"finnish", 99.1},  {"polish", 99.1},
    {"czech", 98.9},  {"turkish", 99.7}, {"hungarian", 99.3}, {"russian", 99.8},  {"greek", 99.7, serif},
};
// The framework accepts only letters, digits and underscores in these names, and no name twice.
INSTANTIATE_TEST_SUITE_P(All, LanguagePages, testing::ValuesIn(cases), [](const auto& one) { return one.param.name; });

using LanguageWords = LanguagePages;

// Letters of both alphabets look the same. On this page, the last "о" look most like those of the English words.
TEST_F(LanguageWords, AreOfOneAlphabetBesideEnglish) {
    constexpr std::string_view russian = "Все люди равны перед законом и имеют право на равную защиту закона от "
                                         "какой бы то ни было дискриминации, нарушающей настоящую Декларацию.",
                               english = "All are equal before the law and are entitled without any discrimination to "
                                         "equal protection of the law, and everyone has the right to an effective "
                                         "remedy for acts that take away a right which is part of a constitution.";
    const std::string &sans = sansAndSerif.back(), &roman = sansAndSerif.front();
    // The last paragraph repeats the Russian text in the font of the English one, so there the
    // font no longer tells the alphabets apart.
    const struct {
        std::string_view text;
        const std::string& font;
    } paragraphs[] = {{russian, roman}, {english, sans}, {russian, sans}};
    std::vector<WordToPrint> words;
    for (const auto& [text, font] : paragraphs)
        for (const auto word : std::views::split(text, ' '))
            words.push_back({std::string(word.begin(), word.end()), font, 10, word.begin() == text.begin()});
    const PrintedPage printed = printWords(words, {});
    // Converted to UTF-8 so that a failure shows readable text.
    EXPECT_EQ(toUtf8(plainText(read(printed.image, languageNumber("russian").value(), true))),
              toUtf8(plainText(fromUtf8(printed.text))));
}

TEST_F(LanguageWords, TakeTheAlphabetOfTheirLanguageOrNeighbours) {
    constexpr const char *sans = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf",
                         *roman = "/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf";
    // Words of both alphabets stand side by side within a line, and some, like "МТС" or "а",
    // consist wholly of letters with a Latin twin. A twin from the wrong alphabet has another code
    // and fails the test.
    const struct {
        const char *language, *text;
    } pages[] = {
        {"russian", "Сервер BOOTP дал адрес, а PC его взял. В сети HTTP и PPPoE, у нас ТВ, МТС и ОАО.\n"
                    "You can copy a file to a PC, or a page to a server.\nОн сам, а не она, со мной.\n"},
        {"greek", "Το σύστημα BOOTP και το PPP είναι εδώ. Το GRUB δεν είναι.\n"
                  "You can copy a file to a PC, or a page to a server.\n"},
    };
    for (const auto& [language, text] : pages)
        for (const char* font : {sans, roman}) {
            const PrintedPage printed = printPage(text, {.font = font});
            EXPECT_EQ(toUtf8(plainText(read(printed.image, languageNumber(language).value(), true))),
                      toUtf8(plainText(fromUtf8(printed.text))));
        }
}

// Unlike the tests above, this one compares without plainText, so quotation marks, blanks and the
// final line break must match exactly. The Danish line, with “ before one word and ” before the
// other, would lose that difference in plainText.
TEST_F(LanguageWords, AreReadAsPrinted) {
    constexpr const char *sans = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf",
                         *palatine = "/usr/share/fonts/opentype/urw-base35/P052-Roman.otf";
    // English is off for these lines, so the Latin numerals in Russian and Greek ones have to be
    // read without its help. Signs that look alike, such as º and ° in the Portuguese line, have
    // to stay apart.
    const struct {
        const char *language, *font, *text;
    } lines[] = {
        {"french", sans, "Le roi Henri II est venu. Il a vu le port et les bateaux.\n"},
        {"french", sans, "Le XVIIIe siècle, la IIe République et François Ier, la Ville et l’Ile.\n"},
        {"italian", sans, "Il signor Cantù ha mangiato il tiramisù.\n"},
        {"italian", sans, "«Vieni qui!» gridò il vecchio.\n"},
        {"french", "/usr/share/fonts/opentype/urw-base35/C059-Roman.otf", "« Je ne sais pas où il est. »\n"},
        {"czech", "/usr/share/fonts/truetype/vollkorn/Vollkorn-Regular.ttf", "Obraťte se na nás, a buď zdráv.\n"},
        {"czech", "/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf",
         "Má dobrou chuť. Teď choďte dál, ta loď, síť a paměť.\n"},
        {"swedish", "/usr/share/fonts/opentype/linux-libertine/LinLibertine_R.otf",
         "Öppna dörren. Örebro och Åland. Ängel är här.\n"},
        {"russian", sans, "ЭТО БЫЛО ПРИ НЕМ\n"},
        {"russian", sans, "В то время Пётр I правил страной.\n"},
        {"russian", sans, "В XX веке М. Х. Попов видел канал НТВ.\n"},
        {"russian", sans, "Москва, 3 марта, дом 3а, 3-й этаж. Это А. З. Манфред и З. И. Попов.\n"},
        {"russian", "/usr/share/fonts/truetype/paratype/PTS55F.ttf", "См. закон № 45 от 5 мая 2021 г. и приказ №12.\n"},
        {"turkish", sans, "Islak ısı, ısınma, ısırmak, ılık ırmak. Isı ve ışık.\n"},
        {"russian", "/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf",
         "В 1998 г. было мало, в 2004 г. больше, а в 2010 г. и в 2012 г. много.\n"},
        {"russian", "/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf",
         "Закон № 45 от 5 мая, приказ №12 и 35 ‰ соли.\n"},
        {"polish", sans, "Dodaj ½ litra mleka i 1½ łyżki. Dom ma 850 m².\n"},
        {"polish", "/usr/share/fonts/truetype/lato/Lato-Regular.ttf", "Gotuj 1½ godziny, potem 1¼ godziny.\n"},
        {"russian", "/usr/share/fonts/truetype/lato/Lato-Regular.ttf", "Давайте жить дружно. Доброе утро!\n"},
        {"hungarian", "/usr/share/fonts/truetype/vollkorn/Vollkorn-Regular.ttf",
         "Olaj, só és ecet az „Ízek” boltban kapható.\n"},
        {"hungarian", "/usr/share/fonts/truetype/crosextra/Carlito-Bold.ttf",
         "Így kell. Írja be a nevét, és így tovább. Így is jó.\n"},
        {"portuguese", "/usr/share/fonts/truetype/vollkorn/Vollkorn-Regular.ttf",
         "Abra o ecrã e toque no ecrã com os dedos.\n"},
        {"spanish", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", "Calle Mayor, 12, 3º izquierda, 1ª planta.\n"},
        {"portuguese", sans, "O 1.º andar, a 2.ª feira, a carta n.º 47 e o 3º lugar, a 40° N.\n"},
        {"swedish", sans, "Var och en har rätt till liv och rätten att vara fri.\n"},
        {"french", "/usr/share/fonts/truetype/cmu/cmunrm.ttf", "La petite île est loin. Une île, deux bateaux.\n"},
        {"danish", palatine, "Hun sagde “kritisk” og han skrev ”rolig” i bogen.\n"},
        {"greek", sans, "Ο κύριος Ε. Τ. Παππάς μένει εδώ από τον XIX αιώνα.\n"},
        {"greek", "/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf", "Ή τώρα ή ποτέ. Ώρα μία.\n"},
        {"greek", sans, "Τον 19ο αιώνα ήταν 190 μέτρα, στον 20ο όχι.\n"},
        {"greek", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
         "Αγόρασε ψωμί· γύρισε σπίτι· κανείς δεν μίλησε.\n"},
        {"greek", "/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf", "Θέλετε να πάρετε τις πληροφορίες που θέλετε.\n"},
    };
    // The printed page is a temporary, but it lives until the end of the whole expression, so read
    // can safely take its image by reference.
    for (const auto& [language, font, text] : lines)
        EXPECT_EQ(toUtf8(read(printPage(text, {.font = font}).image, languageNumber(language).value())), text);
}

}
