#pragma once

struct LineZoneView;
struct SChunk;
struct WordChunk;

// Drops marks that stand at the wrong height and doubts letters whose top or bottom does not fit the lines.
// False: the lines are not known well enough, or nothing is left of the first reading.
bool Cls_CheckVerticalPosition(const LineZoneView& zones, SChunk* chunk);
// Adds 'i' where a dot stands free above a stem that was read as I, l, 1 or |.
void Cls_FixDottedI(WordChunk* word, const LineZoneView& zones);
