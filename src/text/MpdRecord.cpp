/*
 * Hands out templates from two pools, one for the page and one for the document, which must be
 * registered before the first template is made.
 */
#include "text/MpdRecord.h"

#include "engine/Memory.h"

#include <new>

namespace {

struct Pools {
    int page, document;
};
Pools pools{};

} // namespace

void Mpd_RegisterTemplatePools() {
    pools.page = Mem_CreatePool("page mpd template", Lifetime::Page | Lifetime::Recognition);
    pools.document = Mem_CreatePool("doc mpd template", Lifetime::Document | Lifetime::Persistent);
}

MpdTemplate* Mpd_NewTemplate(int cells, bool isDocument) {
    void* memory = Mem_PoolAllocVar(isDocument ? pools.document : pools.page, sizeof(MpdTemplate) + size_t(cells));
    auto* image = new (memory) MpdTemplate{};
    // Mpd_FreeTemplate picks the pool by this flag, so it must stay as set.
    image->isDocument = isDocument;
    return image;
}

void Mpd_FreeTemplate(MpdTemplate* image) {
    if (image) Mem_PoolFree(image->isDocument ? pools.document : pools.page, image);
}
