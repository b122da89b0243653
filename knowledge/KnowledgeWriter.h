// Puts knowledge into the files that the engine reads.
#pragma once

#include "CharacterBook.h"
#include "Languages.h"
#include "TemplateMaker.h"
#include "classify/Network.h"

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
// The main lexicon, and the names and abbreviations beside it.
std::string languageFile(const Language&, const CharacterBook&, const std::string& lexicon,
                         const std::string& moreWords);
std::string charsetTable();

}
