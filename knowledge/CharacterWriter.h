// The section of characters, which files of shapes and of words both have.
#pragma once

#include "ByteWriter.h"
#include "CharacterBook.h"

namespace maker {

void writeCharacters(ByteWriter&, const CharacterBook&);

}
