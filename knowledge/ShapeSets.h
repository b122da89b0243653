// The scripts that letter shapes are learnt for.
#pragma once

#include "CharacterBook.h"

#include <string>
#include <vector>

namespace maker {

struct ShapeSet {
    std::string name; // of its file, without the ending
    Script script;
    std::vector<int> languages; // the engine's numbers of those that are read with it
};
const std::vector<ShapeSet>& shapeSets();
// Every letter of the script: what is read when nobody says which language the page is in.
Alphabet alphabetOf(Script);

}
