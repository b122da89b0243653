// Strokes, rings and marks of one picture, or nearly: each line by itself tells what they are.

#include "bridge/Quorvex.h"
#include "host/HostSettings.h"
#include "host/Utf8.h"
#include "pages/EnglishPage.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

using namespace hostara;

TEST(Lookalikes, AreWhatTheirLineMakesOfThem) {
    constexpr const char* faces[] = {"liberation2/LiberationSans-Regular.ttf",
                                     "liberation2/LiberationSerif-Regular.ttf",
                                     "crosextra/Carlito-Regular.ttf",
                                     "crosextra/Caladea-Regular.ttf",
                                     "paratype/PTS55F.ttf",
                                     "paratype/PTF55F.ttf",
                                     "open-sans/OpenSans-Regular.ttf",
                                     "cmu/cmunrm.ttf"};
    constexpr const char* lines[] = {
        "On 22Oct2002 I wrote to MiTek.\n",
        "On the 1st, 10th and 11th he was loth to go.\n",
        "It took the 10, then the IOU.\n",
        "She sells services to McIntosh.\n",
        "Then I had the boat.\n",
        "Of them 1 had a boat.\n",
        "Of them 0 had a boat.\n",
        "It weighs 1 lb. or more.\n",
        "See also [7] and (7).\n",
        "He said «non» to them.\n",
        "It calls ((non)) here.\n",
        "‘Is it ill?’ he said.\n",
        "The RAID-1 of 10.10.2011 cost $101 or 110.\n",
        "Suddenly Oscar saw a very small zoo.\n",
        "The UEFI needs all 101 APIs.\n",
        "George III and Richard III had died.\n",
    };
    setDataDirectory(KNOWLEDGE_DIR);
    for (const char* face : faces) {
        for (const char* line : lines) {
            const PrintedPage printed = printPage(line, {.font = std::string("/usr/share/fonts/truetype/") + face});
            LetterContainer letters;
            QuorvexRec(englishPage(printed.image).get(), nullptr, nullptr, nullptr, &letters, 0, 0);
            EXPECT_EQ(toUtf8(letters.text()), line) << face;
        }
    }
    QuorvexQuit();
}
