// Puts learnt letters into the file that the engine reads.
#pragma once

#include "CharacterBook.h"
#include "TemplateMaker.h"
#include "classify/networks/Network.h"

#include <array>
#include <string>

namespace maker {

struct ShapeNetworks {
    Network accents, digits;       // what the upper part of a letter is; which digit
    Network confidence;            // whether a reading is right
    Network smallLetters, letters; // which picture: under normalRows rows, and from there on
};

struct ShapeKnowledge {
    CharacterBook characters;
    std::array<std::vector<Template>, 3> templates; // by PrintKind
    ShapeNetworks networks;
};

std::string shapeFile(Script, const ShapeKnowledge&);

}
