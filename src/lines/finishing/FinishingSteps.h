#pragma once

// What is settled when a word is read. The steps for its line are Ln_PunctuationPass and Ln_ProofreadingPass.

#include "text/WordChunk.h"

void runFinishingSteps(WordChunk&);
