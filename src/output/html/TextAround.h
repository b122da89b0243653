#pragma once

// Text that runs around a picture

#include "pagetext/PageTextModel.h"

#include <string_view>

bool isCaptionOf(const TextBlockRecord&, const ZoneEntry& picture);

// At which side of the text the picture stands: "left", "right" or nothing, as style sheets have it. Text stands beside
// it there, and above or below it lines run on through its columns.
std::string_view sideInText(const ZoneEntry& picture, const PageContext&);
