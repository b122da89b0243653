#pragma once

// Joins a word with its neighbours where the gap between them is no space.

#include "lines/corrections/ChunkReadings.h"
#include "lines/corrections/JoinLimits.h"
#include "text/Visit.h"

// The neighbours that join are gone; the word may have to be read again.
void Wd_JoinRightwards(WordChunk&, JoinLimits, Visit);
void Wd_JoinLeftwards(WordChunk&, JoinLimits, Visit);
