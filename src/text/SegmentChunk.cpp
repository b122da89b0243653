#include "text/SegmentChunk.h"

#include "engine/Memory.h"
#include "engine/PageGeometry.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "text/ChunkRaster.h"
#include "text/MpdRecord.h"
#include "text/ReadingList.h"

namespace {

struct {
    RecordPool<SChunk> chunks;
    RecordPool<Comb> combs;
    ChunkLimits limits;
} module;

void freeCombAt(Comb** link) {
    Comb* comb = *link;
    *link = comb->next;
    Sc_FreeComb(comb);
}

}

int Sc_RegisterPools() {
    module.chunks.create("schunk", Lifetime::Page | Lifetime::Recognition, 40);
    module.combs.create("comb", Lifetime::Page | Lifetime::Recognition, 40);
    Blob_RegisterPools();
    return 0;
}

void Sc_PageStartLimits() {
    const PageGeometry& page = Eng_Page();
    module.limits = {page.yDpi / 9, page.xDpi / 150, page.yDpi / 100};
}
const ChunkLimits& Sc_Limits() { return module.limits; }

Comb* Sc_NewComb() { return module.combs.take(); }
void Sc_FreeComb(Comb* comb) { module.combs.give(comb); }
SChunk* Sc_Alloc() { return module.chunks.take(); }
void Sc_Free(SChunk* chunk) { module.chunks.give(chunk); }

void Sc_ResetBox(SChunk* chunk) {
    const int pieces = chunk->pieces;
    *chunk = {};
    chunk->pieces = pieces;
}

SChunk* Sc_NewFromFragment(ScanFragment* fragment) {
    if (!fragment) return nullptr;
    SChunk* chunk = Sc_Alloc();
    Sc_AppendComb(chunk, fragment);
    chunk->box = fragment->box;
    if (fragment->flags & FragFlag::FreedFromStroke) chunk->flags = Chunk::FreedFromStroke;
    return chunk;
}

void Sc_FreeImage(SChunk* chunk) {
    if (chunk->image) Mpd_FreeTemplate(chunk->image);
    chunk->image = nullptr;
}

void Sc_FreeRaster(SChunk* chunk) { Blob_FreeRaster(chunk->raster); }
bool Sc_NewRaster(SChunk* chunk, int width, int height) { return Blob_NewRaster(chunk->raster, width, height); }

void Sc_FreeCombs(SChunk* chunk) {
    while (chunk->combs) freeCombAt(&chunk->combs);
}

void Sc_Destroy(SChunk* chunk) {
    Sc_FreeCombs(chunk);
    Sc_FreeRaster(chunk);
    Sc_FreeGuesses(chunk);
    Sc_FreeImage(chunk);
    Sc_Free(chunk);
}

SChunk* linkChunks(std::span<SChunk* const> chunks) {
    SChunk* next = nullptr;
    for (auto chunk = chunks.rbegin(); chunk != chunks.rend(); ++chunk) {
        (*chunk)->next = next;
        next = *chunk;
    }
    return next;
}

void Sc_DestroyChain(SChunk* chunk) {
    while (chunk) {
        SChunk* next = chunk->next;
        Sc_Destroy(chunk);
        chunk = next;
    }
}

void Sc_AppendComb(SChunk* chunk, ScanFragment* fragment) {
    Comb** link = &chunk->combs;
    while (*link) link = &(*link)->next;
    *link = Sc_NewComb();
    (*link)->item = fragment;
}

void Sc_MergeRun(SChunk* first, int count) {
    if (count > 1) { // they show the first part only
        Sc_FreeRaster(first);
        Sc_FreeImage(first);
    }
    for (; count > 1; --count) {
        SChunk* next = first->next;
        first->next = next->next;
        next->next = nullptr;
        Box_Union(first->box, next->box);
        for (const Comb* comb = next->combs; comb; comb = comb->next) Sc_AppendComb(first, comb->item);
        Sc_Destroy(next);
    }
}

bool Sc_RemoveComb(SChunk* chunk, const ScanFragment* fragment) {
    for (Comb** link = &chunk->combs; *link; link = &(*link)->next) {
        if ((*link)->item != fragment) continue;
        freeCombAt(link);
        return true;
    }
    return false;
}

void Sc_PruneCombs(SChunk* chunk) {
    for (Comb** link = &chunk->combs; *link;) {
        if (Rect_Intersects((*link)->item->box, chunk->box))
            link = &(*link)->next;
        else
            freeCombAt(link);
    }
}

void Sc_CollectOverlaps(SChunk* target, const SChunk* source) {
    Comb* collected = nullptr;
    Comb** end = &collected;
    for (const Comb* comb = source->combs; comb; comb = comb->next) {
        if (!Rect_Intersects(comb->item->box, target->box)) continue;
        *end = Sc_NewComb();
        (*end)->item = comb->item;
        end = &(*end)->next;
    }
    target->combs = collected;
}
