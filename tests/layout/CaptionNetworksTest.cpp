/*
 * Runs three caption networks on one set of features each and compares both outputs with numbers
 * known beforehand.
 */
#include "layout/roles/CaptionNetworks.h"

#include <gtest/gtest.h>

// Worked out from the weights by another program.
TEST(CaptionNetworks, GiveWhatTheirWeightsSay) {
    struct Case {
        const CaptionNetwork& network;
        CaptionFeatures features;
        float caption, none;
    };
    // The outputs are no probabilities: they can be negative, and in the first case both are.
    const Case cases[] = {
        {belowPicture,
         {0.5, 0.5, 0.4, 0.5, 0.5, 2.9, 0.6, 0, 0.1, -0.2, 0.6, 2.3, 0.1, 0.5, 202, 0.3, 0, 5.3},
         -0.31747,
         -0.05033},
        {abovePicture,
         {0.5, 0.4, 0.5, 0.3, 0.6, 3.1, 0.6, 0, -0.1, 0, 0.7, 1.7, 0.5, 128, 1, 0, 6.8, 3.5},
         -0.69292,
         0.51169},
        {besidePicture,
         {0.7, 0.5, 0.6, 0.5, 0.6, 2.9, 0.6, 0.2, -0.1, 0.1, 0.6, 2.4, 0.1, 0.5, 127, 0.4, -0.3, 4.7},
         -0.89559,
         0.82066},
    };
    for (const Case& each : cases) {
        const auto [caption, none] = each.network.evaluate(each.features);
        // The tolerance leaves room for rounding, as the expected values have only five decimals.
        EXPECT_NEAR(caption, each.caption, 0.0005);
        EXPECT_NEAR(none, each.none, 0.0005);
    }
}
