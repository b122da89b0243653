// What the programs that make knowledge files have in common.
//   PROGRAM [--fonts FILE] [--threads N] OUTPUT
// The name of the output says what to make.
#pragma once

#include <functional>
#include <string>

namespace maker {

// Gives the content of the file of that name; what it throws ends the program.
using MakeContent = std::function<std::string(const std::string& name, const std::string& fontList)>;

// Returns what `main` returns.
int runMaker(int count, char** arguments, const MakeContent&);

}
