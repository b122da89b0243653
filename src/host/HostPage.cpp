/*
 * Keeps the pages that a host has made and answers whether a pointer still stands for one of them.
 * A new page enters the registry only after its image has been checked and its rows padded. The
 * registry owns the pages, and the host gets bare pointers as handles. One mutex guards the
 * registry, but not what is in a page.
 */
#include "host/HostPage.h"

#include <algorithm>
#include <memory>
#include <mutex>
#include <unordered_map>

namespace hostara {

namespace {

// A host prepares pages while another thread reads one.
class LivingPages {
public:
    Page* add(std::unique_ptr<Page> page) {
        const std::lock_guard lock(mutex);
        // Taken before the move, which leaves `page` null.
        Page* handle = page.get();
        pages.emplace(handle, std::move(page));
        return handle;
    }
    void remove(Page* page) {
        const std::lock_guard lock(mutex);
        pages.erase(page);
    }
    bool has(Page* page) {
        const std::lock_guard lock(mutex);
        // Compares addresses without reading through the pointer, so a deleted page may be asked
        // about.
        return pages.contains(page);
    }

private:
    std::mutex mutex;
    std::unordered_map<Page*, std::unique_ptr<Page>> pages;
};

LivingPages& livingPages() {
    static LivingPages pages;
    return pages;
}

bool holdsItsRows(const BitImage& image) {
    // The sides are limited first, so that the sums and products below cannot overflow.
    if (image.width < 1 || image.height < 1 || image.width > largestSide || image.height > largestSide) return false;
    if (image.bitsPerPixel != 1 || image.bytesPerRow < (image.width + 7) / 8) return false;
    const size_t bytes = size_t(image.bytesPerRow) * size_t(image.height);
    return image.rows.size() >= bytes && (image.dots.empty() || image.dots.size() >= bytes);
}

BitImage paddedTo4Bytes(BitImage image) {
    // A width of 33 uses 5 bytes of a row and is padded to 8. Rows that are longer than needed get
    // shorter.
    const int padded = 4 * ((image.width + 31) / 32), used = (image.width + 7) / 8;
    if (image.bytesPerRow == padded) return image;
    for (std::vector<uint8_t>* rows : {&image.rows, &image.dots}) {
        if (rows->empty()) continue;
        std::vector<uint8_t> result(size_t(padded) * size_t(image.height));
        for (int y = 0; y < image.height; ++y)
            std::copy_n(rows->data() + size_t(y) * size_t(image.bytesPerRow), used,
                        result.data() + size_t(y) * size_t(padded));
        *rows = std::move(result);
    }
    image.bytesPerRow = padded;
    return image;
}

}

bool Zone::contains(int x, int y) const {
    // The box counts only when there are no parts.
    if (parts.empty()) return box.contains(x, y);
    return std::any_of(parts.begin(), parts.end(), [&](const PixelRect& part) { return part.contains(x, y); });
}

Page* newPage(BitImage image) {
    if (!holdsItsRows(image)) return nullptr;
    auto page = std::make_unique<Page>();
    page->image = paddedTo4Bytes(std::move(image));
    return livingPages().add(std::move(page));
}

// Null or a page that is already deleted changes nothing.
void deletePage(Page* page) { livingPages().remove(page); }

Page* checkPage(Page* page) { return livingPages().has(page) ? page : nullptr; }

}
