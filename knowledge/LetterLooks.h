// What letters look like, out of a file of shapes, where it was measured. So a language needs no fonts, only its words.
#pragma once

#include "CharacterBook.h"

#include <map>
#include <string>

namespace maker {

// By code. Throws std::runtime_error when the file is missing or no file of shapes.
std::map<int, LetterLook> looksInShapeFile(const std::string& path);

}
