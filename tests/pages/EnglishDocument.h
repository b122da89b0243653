#pragma once

#include "bridge/PageDocument.h"
#include "host/HostSettings.h"
#include "pages/EnglishPage.h"

#include <string>
#include <utility>

// What the engine writes of an image that is one page in English
inline std::string documentOf(const hostara::BitImage& image, DocumentFormat format) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const OwnedPage page = englishPage(image);
    hostara::Page* next = page.get();
    std::string document;
    readDocument([&] { return std::exchange(next, nullptr); }, {.format = format},
                 [&](std::string_view piece) { document += piece; });
    return document;
}
