// Learns the letters of a script.
#pragma once

#include "ShapeFile.h"

namespace maker {

ShapeKnowledge makeShapes(Script, const std::vector<FontEntry>& allFonts);

std::vector<Template> makeTable(Script, PrintKind, const std::vector<FontEntry>&);

// The letters to print for a template table, and the rules by which they are told apart.
std::vector<LetterToPrint> lettersToLearn(Script, PrintKind);
// The code under which a character's or ligature's picture is learnt.
int learntCode(Script, int code);

}
