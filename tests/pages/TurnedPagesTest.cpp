// Pages as they come, through the road of a program that lets the engine find the zones.

#include "bridge/Quorvex.h"
#include "bridge/WholePage.h"
#include "host/HostSettings.h"
#include "host/Utf8.h"
#include "pages/SampleText.h"
#include "tools/PrintedPage.h"
#include "tools/TextDistance.h"
#include "tools/TurnedPage.h"

#include <gtest/gtest.h>

#include <memory>

using namespace hostara;

namespace {

struct Reading {
    std::string text;
    BitImage image; // as it was read
    Letter first;
};

Reading read(const BitImage& image) {
    const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
    page->languages[0] = 1;
    LetterContainer letters;
    EXPECT_EQ(readWholePage(*page, nullptr, nullptr, nullptr, letters), HostResult::Ok);
    return {toUtf8(letters.text()), page->image, letters.letters().empty() ? Letter{} : letters.letters().front()};
}

}

TEST(TurnedPages, AreReadAsIfUpright) {
    setDataDirectory(KNOWLEDGE_DIR);
    const PrintedPage page =
        printPage(sampleText, {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf", .points = 10});
    const Reading upright = read(page.image);
    EXPECT_LT(textDistance(fromUtf8(upright.text), fromUtf8(page.text)), 10);
    for (const BitImage& image : {turned(page.image, 1), turned(page.image, 2), turned(page.image, 3),
                                  negative(page.image), negative(turned(page.image, 2))}) {
        const Reading reading = read(image);
        EXPECT_EQ(reading.text, upright.text);
        EXPECT_EQ(reading.image.rows, upright.image.rows);
        EXPECT_EQ(reading.first.left, upright.first.left);
        EXPECT_EQ(reading.first.top, upright.first.top);
    }
    EXPECT_LT(textDistance(fromUtf8(read(tilted(turned(page.image, 2), 3)).text), fromUtf8(page.text)), 20);
    QuorvexQuit();
}
