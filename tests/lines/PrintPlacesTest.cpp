/*
 * Draws frames and creases into printed pages, or records rulings on them, and checks which rows
 * count as those of the letters and where the ink of a zone ends. Ink is set before startPage gets
 * the image, whereas rulings are added to a page already started.
 */
#include "lines/proofreading/PrintPlaces.h"

#include "engine/Rulings.h"
#include "imaging/rects/BoxSize.h"
#include "lines/LineReader.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

using PrintPlaces = LineReader;

// The frames around the sums of a bill.
TEST_F(PrintPlaces, LeaveOutDashesAroundLetters) {
    PrintedPage printed =
        printPage("SR      155.66     9.34", {.font = "/usr/share/fonts/truetype/paratype/PTS55F.ttf", .dpi = 200});
    const hostara::PixelRect letters = printed.letters.front().ink;
    const Box frame{
        .left = 20, .top = letters.top - 12, .right = printed.image.width - 20, .bottom = letters.bottom + 10};
    for (int y = frame.top; y <= frame.bottom; ++y)
        for (int x = frame.left; x <= frame.right; ++x) {
            // Dashes 18 columns long with gaps of 6, three rows thick at top and bottom; the sides
            // are solid, four columns wide.
            const bool isDash = (y < frame.top + 3 || y > frame.bottom - 3) && x % 24 < 18;
            if (isDash || x < frame.left + 4 || x > frame.right - 4) setInk(printed.image, x, y);
        }
    startPage(printed.image);
    const Box found = letterRowsOf(ZoneInk(Obj_Handles(Select::ZonesInOrder).front()), frame);
    EXPECT_NEAR(found.top, letters.top, 1);
    // PixelRect ends one past its last row, a Box on it, hence the 1 taken off.
    EXPECT_NEAR(found.bottom, letters.bottom - 1, 1);
}

// Serifs have as much ink in their rows as a frame.
TEST_F(PrintPlaces, HoldLettersThatACreaseCrosses) {
    PrintedPage printed = printPage("particularly the many instances which are",
                                    {.font = "/usr/share/fonts/truetype/gnutypewriter/GNUTypewriter.ttf"});
    const hostara::PixelRect letter = printed.letters.back().ink;
    const int height = letter.bottom - letter.top, right = printed.image.width - 20;
    // The box spans four letter heights, so the crease meets letter.bottom at half the width and
    // letter.top at three quarters.
    const Box crossed{.left = 20, .top = letter.top - height, .right = right, .bottom = letter.bottom + 2 * height};
    for (int x = crossed.left; x <= crossed.right; ++x)
        setInk(printed.image, x, crossed.bottom - x * (crossed.bottom - crossed.top) / right);
    startPage(printed.image);
    const Box found = letterRowsOf(ZoneInk(Obj_Handles(Select::ZonesInOrder).front()), crossed);
    EXPECT_LE(found.top, letter.top);
    EXPECT_GE(found.bottom, letter.bottom - 2);
}

// The feet of figures that hang over a ruling were read once more, with the cell below.
TEST_F(PrintPlaces, EndAtTheRulingsOfACell) {
    PrintedPage printed = printPage("1,031\n2,050", {.font = "/usr/share/fonts/truetype/paratype/PTS55F.ttf"});
    startPage(printed.image);
    const int cell = Obj_Handles(Select::ZonesInOrder).front();
    const Box zone = Obj_At(cell)->outline.box, open = ZoneInk(cell).box();
    EXPECT_LT(open.top, zone.top);
    Eng_AddHorizontalRuling(zone.left, zone.right, centreRow(zone), 3); // strikes a line out
    // ZoneInk is built anew after each ruling, while open keeps the box from before the first.
    EXPECT_EQ(ZoneInk(cell).box().top, open.top);
    Eng_AddHorizontalRuling(zone.left, zone.right, zone.top, 3);
    // A ruling on the edge itself moves the top inside the zone and leaves the bottom alone.
    EXPECT_GT(ZoneInk(cell).box().top, zone.top);
    EXPECT_EQ(ZoneInk(cell).box().bottom, open.bottom);
}
