#pragma once

// Blocks that follow each other down a column become one, when the caller wishes it (Param::JoinBlocks).

struct PageContext;

// The blocks' frames are measured, their lines not relative yet.
void Fa_JoinColumnBlocks(PageContext&);
// The columns of a set become as narrow as their text.
void Fa_UpdateColumnBounds(PageContext&);
