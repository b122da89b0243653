#include "lines/rereading/ReadingChecks.h"
void Wd_ReReadChecks(WordChunk&) {}
