// Where signs stand in the text of a language.
#pragma once

#include "CharacterBook.h"

namespace maker {

// Brackets and the signs of codes and addresses stand inside words, too, and some signs have heights of their own.
void placeSigns(Script script, CharacterBook& characters);

}
