#pragma once

// Extents and sizes of the page's pictures and text.

#include "imaging/runs/RunList.h"
#include "layout/regions/TextRegion.h"

struct LA;

struct LaStats {
    int pageWidth = 0, pageHeight = 0;

    // Empty where there are none. The body is all that is text-like and continues no other region.
    Box pictures, text, body;
    Box headers, footers; // the left edge of those on the left, and the right one of those on the right
    int timeStampBottom = 0;
    int64_t lineSizes = 0, lineCount = 0;

    Box content() const; // text and pictures
    int contentWidth() const;
    int contentTop() const;
    int contentHeight() const; // of body and pictures
    bool hasShortText() const; // no headers and footers are looked for

    int typicalTextSize() const;   // five times the mean, by lines
    int third(const LARgn&) const; // of the text's width, 1 to 3
    ColumnSpan headerExtent() const;
    ColumnSpan footerExtent() const;
};

// After regions changed
void computePictureStats(LA&);
void computeTextStats(LA&);
