#pragma once

#include "classify/Network.h"
#include "imaging/ByteRaster.h"

#include <array>
#include <cstdint>

struct SChunk;

// Tells the Cyrillic letters i, n and p apart, which differ only in their middle stroke. 0, or a negative result code.
int Cls_CheckCyrillic(SChunk* chunk);

// What its network sees of a letter: how black each of nine by nine cells is, 512 for the blackest.
using ZoneDensities = std::array<int16_t, 81>;
ZoneDensities Cls_ZoneDensities(const ByteRaster& letter);
// Sets a letter upright that leans to the right.
void Cls_Deslant(ByteRaster& letter);

// The trained network: 81 inputs, 10 hidden units and an output for each of i, n, p, Latin u, Latin n and none of them.
// Without layers while there is none.
const Network& cyrillicNetwork();
