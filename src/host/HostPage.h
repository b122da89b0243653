#pragma once

// A page as the host program holds it: its image, its zones and its languages. Several threads may make, check and
// delete pages at once; each page belongs to one thread at a time.

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace hostara {

// Right and bottom lie outside.
struct PixelRect {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool contains(int x, int y) const { return x >= left && x < right && y >= top && y < bottom; }
};

// What makes a page stand upright
struct Turning {
    int quarters = 0; // clockwise
    double tilt = 0;  // then that much more, in radians

    Turning operator+(const Turning& more) const { return {quarters + more.quarters, tilt + more.tilt}; }
};

inline constexpr int usualDpi = 300; // where an image tells nothing else

// Rows run top down, the leftmost pixel in the top bit, 1 is black.
struct BitImage {
    int width = 0, height = 0, xDpi = usualDpi, yDpi = usualDpi, bytesPerRow = 0, bitsPerPixel = 1;
    std::vector<uint8_t> rows;
    std::vector<uint8_t> dots; // as many rows, which show the greys of a scan to people; none: there are no greys
    int enlargement = 1;       // pixels for one of the file, across and down
    // Makes the image anew from the greys of its scan, for which black-and-white letters are no match once they are
    // turned. None: there are no greys.
    std::function<BitImage(const Turning&)> turnedScan;
};

// What the selectors of a zone mean to this module. It leaves unread what is ignored, filled vertically or another
// module's; other zones lose nothing by that. What lies in several zones belongs to the last of them.
enum class ZoneKind { Text = 0, Ignored = 2 };
inline constexpr int thisModule = 12, verticalFilling = 16;

struct Zone {
    ZoneKind kind = ZoneKind::Text;
    int module = thisModule, filling = 0;
    int characterSet = 1; // 1: the letters of the page's languages; else a set of the page
    PixelRect box;
    std::vector<PixelRect> parts; // none: the whole box
    bool contains(int x, int y) const;
};

inline constexpr int languageCount = 125, largestSide = 32000;

struct Page {
    BitImage image;
    std::vector<Zone> zones;
    std::array<uint32_t, languageCount> languages{}; // 1: enabled
    std::map<int, std::u16string> characterSets;     // from number 2 on
};

// Takes an image with rows of any length and pads them to 4 bytes. Null when the image is empty, larger than
// largestSide on a side, or has fewer bytes than it claims.
Page* newPage(BitImage image);
void deletePage(Page* page);

// The page, or null when it is not (or no longer) one.
Page* checkPage(Page* page);

}
