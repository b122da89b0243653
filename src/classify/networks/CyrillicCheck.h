#pragma once

#include "classify/networks/Network.h"

struct SChunk;

// Tells the Cyrillic letters i, n and p apart, which differ only in their middle stroke. 0, or a negative result code.
int Cls_CheckCyrillic(SChunk* chunk);

// The trained network: 81 inputs, 10 hidden units and an output for each of i, n, p, Latin u, Latin n and none of them.
const Network& cyrillicNetwork();
