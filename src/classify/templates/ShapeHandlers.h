#pragma once

struct Guess;
struct SChunk;

// Adds the readings that a reading from the template store implies: I and 1 beside l, c beside e without a hole, and so
// on. They score from the match's score, and keep at least half way to the minimum.
void Cls_ShapeHandlers(SChunk* chunk, Guess* reading, int score, int minimum);
