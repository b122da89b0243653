#pragma once

// Letters learnt on this page or document, to recognise them again.

#include "text/MpdRecord.h"
#include "text/WordChunk.h"

struct SChunk;

// Adds readings of learnt letters that match the chunk. Their best score, 0: none above the minimum.
int Mpd_CheckCharacter(SChunk&, const WordChunk&, int minimum, Visit);

// Grows with every learnt letter.
uint32_t Mpd_Stamp();

int Mpd_RegisterPools();
// Learnt letters are kept apart by resolution and recognition mode. False: no store is free for this one.
bool Mpd_SelectStore(int xDpi, int yDpi, int mode);
void Mpd_EndPage();
void Mpd_ReleasePage();
void Mpd_EndSession();
