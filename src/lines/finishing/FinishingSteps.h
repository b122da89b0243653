#pragma once

// What is settled when a word, and then its line, is read. It leaves the line through Ln_PunctuationPass.

#include "text/WordChunk.h"

void runFinishingSteps(WordChunk&);
