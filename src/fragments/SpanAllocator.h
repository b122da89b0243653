#pragma once

// The image that fragments are found in, with working memory for finding them.

#include "imaging/components/ConnectedComponents.h"

struct SpanAllocator {
    ImageRows image;
    IpCcContext components{};
};

SpanAllocator& Eng_PageSpanAllocator(); // of the page that is being read
