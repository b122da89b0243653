#pragma once

#include "host/HostPage.h"

#include <memory>

using OwnedPage = std::unique_ptr<hostara::Page, decltype(&hostara::deletePage)>;

// In English, with one zone for the whole page.
inline OwnedPage englishPage(const hostara::BitImage& image) {
    OwnedPage page(hostara::newPage(image), hostara::deletePage);
    page->languages[0] = 1;
    hostara::Zone whole;
    whole.box = {0, 0, image.width, image.height};
    page->zones.push_back(whole);
    return page;
}
