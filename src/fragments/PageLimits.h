#pragma once

// Sizes that tell text from specks and pictures, computed once for a page.

struct PageLimits {
    int smallestTextHeight, smallestRuleWidth, largestCharacterHeight, closeGap;
};

const PageLimits& pageLimits();
