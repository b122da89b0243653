#pragma once

#include "text/WordChunk.h"

// Makes one sign of the small raised letters TM that end a word.
void Wd_ReadTradeMarkSign(WordChunk&);
