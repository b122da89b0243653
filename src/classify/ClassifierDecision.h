#pragma once

struct SChunk;
struct WordChunk;

// Reads a chunk with everything there is: learnt letters, templates, networks, and the checks of look-alikes. Keeps
// readings that are good enough; `force` asks the matcher again whenever they are not. Mode 0 is a first look, 1 and 2
// are later, stricter ones. The best score, 0 to 1000.
int Cls_ClassifySChunk(WordChunk*, SChunk*, int mode, bool force);
