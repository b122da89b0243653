#pragma once

// Extents and sizes of the page's pictures and text.

#include "imaging/runs/RunList.h"
#include "layout/regions/TextRegion.h"

struct LA;

struct LaStats {
    int pageWidth = 0, pageHeight = 0;

    // Unset where there are none. The body is all that is text-like and continues no other region.
    std::optional<Box> pictures, text, body;
    int timeStampBottom = 0;
    std::optional<int> leftHeader, rightHeader, leftFooter, rightFooter; // their outer edges
    int64_t lineSizes = 0, lineCount = 0;

    // 0 where there is nothing
    int contentLeft() const;
    int contentRight() const;
    int contentTop() const;
    int contentWidth() const;  // of text and pictures
    int contentHeight() const; // of body and pictures
    int textWidth() const;
    bool hasShortText() const; // no headers and footers are looked for

    int typicalTextSize() const;          // five times the mean, by lines
    int third(int left, int right) const; // of the text's width, 1 to 3
    ColumnSpan headerExtent() const;
    ColumnSpan footerExtent() const;

private:
    ColumnSpan textOrPictures() const;
};

// After regions changed
void computePictureStats(LA&);
void computeTextStats(LA&);
