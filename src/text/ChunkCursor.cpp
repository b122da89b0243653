#include "text/ChunkCursor.h"

#include "text/SChunk.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

namespace {

WordChunk*& firstOf(TextLine& line) { return line.firstWord; }
SChunk*& firstOf(WordChunk& word) { return word.schunks; }

template<class Cursor> auto step(Cursor& cursor) {
    if (cursor.current) {
        cursor.previous = cursor.current;
        return cursor.current = cursor.current->next;
    }
    return cursor.current = cursor.previous ? cursor.previous->next : firstOf(*cursor.owner);
}

template<class Cursor> auto unlink(Cursor& cursor) {
    auto* taken = cursor.current;
    if (!taken) return taken;
    (cursor.previous ? cursor.previous->next : firstOf(*cursor.owner)) = taken->next;
    cursor.current = nullptr;
    return taken;
}

}

WordChunk* Blob_CursorNextWordChunk(WordCursor& cursor) { return step(cursor); }
SChunk* Blob_CursorNextSChunk(ChunkCursor& cursor) { return step(cursor); }

WordChunk* Blob_CursorUnlinkWordChunk(WordCursor& cursor) {
    WordChunk* word = unlink(cursor);
    if (!word) return nullptr;
    (word->next ? word->next->prev : cursor.owner->lastWord) = word->prev;
    word->next = word->prev = nullptr;
    return word;
}

SChunk* Blob_CursorUnlinkSChunk(ChunkCursor& cursor) {
    SChunk* chunk = unlink(cursor);
    if (chunk) chunk->next = nullptr;
    return chunk;
}
