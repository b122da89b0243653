// What `main` does for a program of this folder.
#pragma once

#include <exception>
#include <filesystem>
#include <iostream>

namespace maker {

// Gives what `run` returns; what it throws is said under the program's name.
inline int runProgram(int count, char** arguments, int (*run)(int, char**)) {
    try {
        return run(count, arguments);
    } catch (const std::exception& error) {
        std::cerr << std::filesystem::path(arguments[0]).filename().string() << ": " << error.what() << "\n";
        return 1;
    }
}

}
