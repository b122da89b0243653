// Letters that have lost their thin strokes.

#include "pages/LinesInManyFaces.h"
#include "tools/Ink.h"
#include "tools/TextDistance.h"

namespace {

// Ink that is so few rows high goes: the arches of an n, not its stems.
void wear(hostara::BitImage& image, const hostara::PixelRect& letter, int thin) {
    for (int x = letter.left; x < letter.right; ++x)
        for (int y = letter.top, end = y; y < letter.bottom; y = end + 1) {
            for (end = y; end < letter.bottom && isInk(image, x, end); ++end) {
            }
            for (int row = y; end - y <= thin && row < end; ++row) clearInk(image, x, row);
        }
}

}

TEST(TornLetters, AreReadAsOne) {
    const struct {
        char16_t torn;
        const char *face, *text;
    } cases[] = {
        {u'h', "paratype/PTS55F.ttf", "Nobody knows when another ship may come.\n"},
        {u'd', "paratype/PTS55F.ttf", "They went by road and rail.\n"},
        {u'd', "cmu/cmunrm.ttf", "They went by road and rail.\n"},
    };
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    hostara::setSetting("Kernel.Ocr.QVR.Proofreading", "0");
    for (const auto& [torn, face, text] : cases) {
        PrintedPage page = printPage(text, {.font = std::string("/usr/share/fonts/truetype/") + face});
        for (const auto& [code, ink] : page.letters)
            if (code == torn) wear(page.image, ink, 5);
        EXPECT_EQ(textOnPage(page), text) << face;
    }
    hostara::setSetting("Kernel.Ocr.QVR.Proofreading", "1");
    QuorvexQuit();
}

// What is left of each m are a clear r and n.
TEST(TornLetters, ThatLookLikeOthersMakeAKnownWord) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    hostara::setSetting("Kernel.Ocr.QVR.Proofreading", "0");
    const std::string text = "A common problem for many women of Arita and modern farmers.\n";
    PrintedPage page =
        printPage(text, {.font = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf", .points = 12});
    for (const auto& [code, ink] : page.letters)
        for (int x = ink.left + 13; code == u'm' && x < ink.left + 16; ++x)
            for (int y = ink.top; y < ink.bottom; ++y) clearInk(page.image, x, y);
    EXPECT_EQ(textOnPage(page), text);
    hostara::setSetting("Kernel.Ocr.QVR.Proofreading", "1");
    QuorvexQuit();
}

// The engine takes the stroke out, and leaves gaps.
TEST(TornLetters, OfAWordThatWasStruckOutAreReadAsOne) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    hostara::setSetting("Kernel.Ocr.QVR.Proofreading", "0");
    const std::string text = "Today visitors walk the same quay, past the warehouses.\n";
    for (const auto& [above, thickness] : {std::pair(10, 5), {11, 6}, {13, 7}, {14, 7}}) {
        PrintedPage page =
            printPage(text, {.font = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf", .points = 12});
        const hostara::PixelRect first = page.letters[0].ink, last = page.letters[4].ink;
        for (int y = first.bottom - above; y < first.bottom - above + thickness; ++y)
            for (int x = first.left - 3; x < last.right + 3; ++x) setInk(page.image, x, y);
        EXPECT_EQ(textOnPage(page), text) << above;
    }
    hostara::setSetting("Kernel.Ocr.QVR.Proofreading", "1");
    QuorvexQuit();
}

// None of them is tall, or so few that their tops hardly count as ink: the others look like capitals. Where thin
// strokes are gone the first reader misreads the line, where more is gone it finds none.
TEST(TornLetters, AreReadInLinesOfSmallOnes) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    for (const std::string text :
         {"Some were answered at once, some never were.\n", "as soon as our nerves were sore\n"})
        for (const int thin : {4, 5}) {
            PrintedPage page =
                printPage(text, {.font = "/usr/share/fonts/opentype/urw-base35/C059-Roman.otf", .points = 14});
            for (const LetterOnPage& letter : page.letters) wear(page.image, letter.ink, thin);
            const std::string read = textOnPage(page);
            EXPECT_LE(textDistance(hostara::fromUtf8(text), hostara::fromUtf8(read)), 2) << read;
        }
    QuorvexQuit();
}
