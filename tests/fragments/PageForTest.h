/*
 * Owns a bitmap of one bit per pixel and sets it up as the engine's page. The engine is given the
 * address of the pixels, so ink may still be filled in after construction, and zones are added
 * last.
 */
#pragma once

// Puts an image before the engine as its page, with zones on it.

#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/RuleLists.h"
#include "fragments/MemoryForTest.h"
#include "fragments/RegionGroups.h"
#include "fragments/TypesetPage.h"
#include "host/HostPage.h"

#include <algorithm>
#include <cstdint>
#include <vector>

class PageForTest {
public:
    // Rows are padded to four bytes: a width of 1000 takes 128 bytes, not 125.
    PageForTest(int width, int height, int dpi)
        : bytesPerRow((width + 31) / 32 * 4), pixels(size_t(bytesPerRow) * height) {
        show(width, height, dpi);
    }

    PageForTest(const TypesetImage& image, int dpi) : PageForTest(image.width, image.height, dpi) {
        for (int y = 0; y < image.height; ++y)
            for (int x = 0; x < image.width; ++x)
                if (image.lineAt(x, y)) set(x, y);
    }

    // Copies by row because the two images may pad their rows differently.
    explicit PageForTest(const hostara::BitImage& image) : PageForTest(image.width, image.height, image.xDpi) {
        for (int y = 0; y < image.height; ++y)
            std::copy_n(image.rows.begin() + size_t(y) * image.bytesPerRow, (image.width + 7) / 8,
                        pixels.begin() + size_t(y) * bytesPerRow);
    }

    PageForTest(const PageForTest&) = delete;
    // Runs before the members are destroyed, so the groups and rule lists are freed while the
    // engine's memory still stands.
    ~PageForTest() {
        Grp_ClearAllRegionGroups();
        Ln_FreeRuleLists();
    }

    void fill(const Box& area) {
        for (int y = area.top; y <= area.bottom; ++y)
            for (int x = area.left; x <= area.right; ++x) set(x, y);
    }

    int addZone(const Box& box) {
        Outline outline;
        outline.box = box;
        outline.rects = {box};
        const int handle = Obj_SetAttrs(Select::NewHandle, {}, &outline);
        Obj_At(handle)->outlineForm = OutlineForm::Rectangles;
        return handle;
    }
    int addZone() { return addZone(wholeOf(Eng_Page())); }

private:
    // The leftmost pixel is the highest bit: x = 10 sets 0x20 in byte 1.
    void set(int x, int y) { pixels[size_t(y) * bytesPerRow + x / 8] |= 0x80 >> x % 8; }

    void show(int width, int height, int dpi) {
        PageGeometry& page = Eng_EditPage();
        page.xDpi = page.yDpi = page.givenXDpi = page.givenYDpi = dpi;
        page.width = width;
        page.height = height;
        page.rows = {pixels.data(), bytesPerRow, width, height};
        Obj_CreateTable();
        Grp_PageSetup();
    }

    // Stays the first member, so that it is made first and destroyed last.
    MemoryForTest memory;
    int bytesPerRow;
    std::vector<uint8_t> pixels;
};
