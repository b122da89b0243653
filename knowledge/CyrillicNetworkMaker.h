// Trains the network that tells the Cyrillic letters и, н and п apart.
#pragma once

#include "FontList.h"
#include "NetworkTrainer.h"

#include <string>

namespace maker {

// Examples are dear to print: for measuring, ask with the held-out fonts.
Examples cyrillicExamples(const std::vector<FontEntry>& fonts);
// The engine holds this network itself, in a source file that has this text.
std::string cyrillicWeights(const std::vector<FontEntry>& fonts);

}
