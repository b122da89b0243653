#pragma once

#include "text/WordChunk.h"

// Tells slashes from 1, l and I by how far their ink leans, so that no later step has to choose among equal scores.
void Wd_JudgeStrokesByLean(WordChunk&);
