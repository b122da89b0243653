#pragma once

// Walking the words of a line or the chunks of a word while taking some of them out.

struct SChunk;
struct TextLine;
struct WordChunk;

// Made with its owner alone, it stands before the first element. After an unlink it stands between two elements, and
// the next step neither leaves one out nor meets one twice.
struct WordCursor {
    TextLine* owner;
    WordChunk *previous, *current;
};
struct ChunkCursor {
    WordChunk* owner;
    SChunk *previous, *current;
};

// The element that the cursor stands on then; null at the end.
WordChunk* Blob_CursorNextWordChunk(WordCursor&);
SChunk* Blob_CursorNextSChunk(ChunkCursor&);
// Takes the current element out of its chain; null when there is none.
WordChunk* Blob_CursorUnlinkWordChunk(WordCursor&);
SChunk* Blob_CursorUnlinkSChunk(ChunkCursor&);
