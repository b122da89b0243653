// Trains the networks of a shape file.
#pragma once

#include "NetworkTrainer.h"
#include "ShapeFile.h"

namespace maker {

// Examples with the codes of their classes.
struct CodedExamples {
    Examples examples;
    std::vector<uint16_t> codes;
};
CodedExamples accentExamples(Script, const CharacterBook&, const std::vector<FontEntry>&);
CodedExamples digitExamples(const std::vector<FontEntry>&);
CodedExamples letterExamples(Script, PrintKind, const std::vector<FontEntry>&);

ShapeNetworks makeNetworks(Script, const CharacterBook&, const std::vector<FontEntry>&);

}
