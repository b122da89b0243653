/*
 * Checks skew detection and small-angle rotation together: pages of artificial text are drawn at a
 * known tilt, measured, turned by the measured angle and measured again. Single marks then check
 * where the rotation moves pixels. Other cases cover pages with too little text, noise, bad
 * arguments and a caller that asks to stop.
 */
#include "RandomImages.h"

#include "imaging/scaling/QuarterTurn.h"
#include "imaging/scaling/SkewDetection.h"
#include "imaging/scaling/SmallAngleRotation.h"

#include <cmath>

namespace {

// Angles are whole numbers with 32768 to the full circle, so 910 is just under 10 degrees and 911
// just over.
constexpr double turn = 32768;
constexpr int dpi = 300;

double degrees(double angle) { return angle * 360 / turn; }

// Lines of letter-like boxes, some with stems up or down, turned clockwise about the middle.
Bitmap textPage(int width, int height, double clockwiseDegrees) {
    Bitmap page = Bm_Create(width, height);
    double sine = std::sin(clockwiseDegrees * M_PI / 180), cosine = std::cos(clockwiseDegrees * M_PI / 180);
    auto isInk = [](int x, int y) {
        // Each letter cell is 24 columns by 50 rows, with the body in rows 14 to 33. The shape
        // varies with letter and line; shape 0 leaves a gap between words.
        int line = y / 50, inLine = y % 50, letter = x / 24, inLetter = x % 24, shape = (letter * 7 + line * 13) % 11;
        if (x < 0 || y < 0 || shape == 0 || inLetter > 18) return false;
        // The left stroke carries the stems: shape 3 starts it at row 4, and shape 5 extends it to
        // row 43.
        if (inLetter < 4) return inLine >= (shape == 3 ? 4 : 14) && inLine < (shape == 5 ? 44 : 34);
        return inLetter >= 15 ? inLine >= 14 && inLine < 34
                              : inLine >= 14 && inLine < 34 && (inLine < 18 || inLine >= 30);
    };
    for (int y = height / 20; y < height - height / 20; ++y)
        for (int x = width / 10; x < width - width / 10; ++x) {
            double dx = x - width / 2, dy = y - height / 2;
            // Every page pixel is traced back to the upright text, so the turned letters have no
            // holes. Rounding with floor matters left of and above the origin, where a plain cast
            // would turn -0.5 into 0 and count it as inside.
            int fromX = int(std::floor(dx * cosine + dy * sine + width / 2));
            int fromY = int(std::floor(dy * cosine - dx * sine + height / 2));
            if (isInk(fromX, fromY)) Bm_SetBitRange(page.row(y), x, x);
        }
    return page;
}

}

TEST(Skew, IsFoundWithinATenthOfADegreeAndTakenAway) {
    for (double tilt : {-8.0, -3.3, -1.0, -0.2, 0.0, 0.5, 2.0, 5.7, 8.0}) {
        Bitmap page = textPage(2496, 3508, tilt);
        int angle, confidence;
        ASSERT_EQ(Ip_DetectSkew(Ip_State(), imageRows(page), 4, dpi, dpi, angle, confidence), 0);
        // The detected angle is the correction, opposite in sign to the tilt, so it can go
        // straight to the rotation.
        EXPECT_NEAR(degrees(angle), -tilt, 0.1);
        EXPECT_GT(confidence, 0) << tilt;
        ASSERT_EQ(Ip_RotateSmallAngle(Ip_State(), imageRows(page), angle, dpi, dpi), 0);
        EXPECT_TRUE(marginsAreBlank(page));
        ASSERT_EQ(Ip_DetectSkew(Ip_State(), imageRows(page), 4, dpi, dpi, angle, confidence), 0);
        EXPECT_NEAR(degrees(angle), 0, 0.1) << tilt;
    }
}

TEST(Skew, PagesWithoutTextHaveNone) {
    Bitmap blank = Bm_Create(2496, 3508), small = textPage(250, 400, 2), low = textPage(400, 90, 2);
    for (Bitmap* page : {&blank, &small, &low}) {
        // Starting from 1 shows that both outputs are really set to zero.
        int angle = 1, confidence = 1;
        EXPECT_EQ(Ip_DetectSkew(Ip_State(), imageRows(*page), 4, dpi, dpi, angle, confidence), 0);
        EXPECT_EQ(angle, 0);
        EXPECT_EQ(confidence, 0);
    }
    int angle, confidence;
    EXPECT_EQ(Ip_DetectSkew(Ip_State(), imageRows(blank), 4, 200, 0, angle, confidence), 2);
}

// Every page, also one that is noise, at any size and tilt of its edges: nothing outside is touched.
TEST(Skew, NoiseOfAnySizeIsHarmless) {
    RandomImages images;
    for (int round = 0; round < 60; ++round) {
        TestBitmap page = images.any(200 + images.upTo(900), 90 + images.upTo(500));
        int angle, confidence;
        // Neither the result codes nor the angle matter for noise; only the margins are checked.
        Ip_DetectSkew(Ip_State(), imageRows(page.bitmap), 1 + images.upTo(3), dpi, dpi, angle, confidence);
        Ip_RotateSmallAngle(Ip_State(), imageRows(page.bitmap), images.upTo(1820) - 910, dpi, dpi + images.upTo(200));
        ASSERT_TRUE(marginsAreBlank(page.bitmap));
    }
}

TEST(SmallAngleRotation, MovesPixelsAboutTheCentre) {
    constexpr int width = 400, height = 300;
    for (int angle : {-910, -300, 40, 500, 910})
        for (auto [x, y] : {std::pair{200, 150}, {60, 150}, {340, 150}, {200, 40}, {200, 260}, {100, 80}, {300, 220}}) {
            Bitmap image = Bm_Create(width, height);
            // The mark is 5 by 5 pixels around (x, y), so the middle of its bounds can be compared
            // with the computed position.
            for (int row = y - 2; row <= y + 2; ++row) Bm_SetBitRange(image.row(row), x - 2, x + 2);
            ASSERT_EQ(Ip_RotateSmallAngle(Ip_State(), imageRows(image), angle, dpi, dpi), 0);
            Box ink = Bm_InkBounds(image);
            // Two shears make a turn without its cosine: the image shrinks a little.
            double sine = std::sin(2 * M_PI * angle / turn), shrinking = 1 + sine * sine;
            double dx = x - width / 2, dy = y - height / 2;
            EXPECT_NEAR((ink.left + ink.right) / 2.0, width / 2 + (dx - dy * sine) / shrinking, 1.5) << angle;
            EXPECT_NEAR((ink.top + ink.bottom) / 2.0, height / 2 + (dy + dx * sine) / shrinking, 1.5) << angle;
        }
    Bitmap image = Bm_Create(width, height);
    // One step beyond 910 is refused with 9, and a resolution of zero with 2.
    EXPECT_EQ(Ip_RotateSmallAngle(Ip_State(), imageRows(image), 911, dpi, dpi), 9);
    EXPECT_EQ(Ip_RotateSmallAngle(Ip_State(), imageRows(image), 100, dpi, 0), 2);
}

TEST(Skew, WorkThatWasStoppedSaysSo) {
    IpState stopping;
    // The callback returns nonzero at every call, which asks the work to stop, so each operation
    // must report that instead of success.
    Ip_InitState(&stopping, {}, [](void*) { return 1; });
    Bitmap page = textPage(1200, 1600, 1), turned = Bm_Create(1600, 1200);
    int angle, confidence;
    EXPECT_EQ(Ip_DetectSkew(stopping, imageRows(page), 4, dpi, dpi, angle, confidence), IpResult::Stopped);
    EXPECT_EQ(Ip_RotateSmallAngle(stopping, imageRows(page), 100, dpi, dpi), IpResult::Stopped);
    for (const int depth : {1, 8})
        EXPECT_EQ(Ip_RotateOrtho1(stopping, imageRows(turned), imageRows(page), depth), IpResult::Stopped);
}
