#pragma once

// Sizes that tell text from specks and pictures, computed once for a page.

struct PageLimits {
    int smallestTextHeight, smallestLetterWidth, smallestRuleWidth, largestCharacterHeight, closeGap;
    int largeHeight, longStroke, largeWidth; // of ink that may be a picture; of a stroke that may be a ruling
    float shortRun;                          // mean length of the runs in a texture of dots
    int bucketWidth;                         // of the columns in which pieces of lines are gathered
};

const PageLimits& pageLimits();
