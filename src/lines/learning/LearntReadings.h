#pragma once

#include "lines/learning/AlterEntry.h"

// How good a reading is that was learnt for a letter at this distance; between minimum and 1000.
int scoreOfLearnt(const AlterEntry&, int distance, int minimum);
// Marks a reading by how well its letter is known.
void markLearnt(const AlterEntry&, Guess&);
