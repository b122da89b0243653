// Letters that have lost their thin strokes.

#include "pages/LinesInManyFaces.h"
#include "tools/Ink.h"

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
