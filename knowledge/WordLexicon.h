// The lexicon of a language's words.
#pragma once

#include "Languages.h"

namespace maker {

// Words in one or both cases, with marks around them, hyphens between them and shortened words before them (l'eau).
// Those that end with a stop are known to keep it.
std::string wordLexicon(const Language&, std::vector<std::u32string> words);

}
