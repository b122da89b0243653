// Puts what belongs to a language into the file that the engine reads.
#pragma once

#include "CharacterBook.h"
#include "Languages.h"

#include <string>

namespace maker {

// The main lexicon, and the names and abbreviations beside it.
std::string languageFile(const Language&, const CharacterBook&, const std::string& lexicon,
                         const std::string& moreWords);

}
