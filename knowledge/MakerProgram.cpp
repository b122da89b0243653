#include "MakerProgram.h"

#include "Parallel.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <stdexcept>

namespace maker {

namespace {

void writeWhole(const std::string& path, const std::string& content) {
    const std::string unfinished = path + ".new";
    std::ofstream file(unfinished, std::ios::binary);
    file.write(content.data(), std::streamsize(content.size()));
    file.close();
    if (!file) throw std::runtime_error("cannot write " + path);
    std::filesystem::rename(unfinished, path);
}

}

int runMaker(int count, char** arguments, const MakeContent& contentOf) {
    std::string fontList = "fonts.txt", output;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        if (argument == "--fonts" && i + 1 < count)
            fontList = arguments[++i];
        else if (argument == "--threads" && i + 1 < count)
            setThreadCount(std::atoi(arguments[++i]));
        else
            output = argument;
    }
    const std::string program = std::filesystem::path(arguments[0]).filename();
    if (output.empty()) {
        std::cerr << program << " [--fonts FILE] [--threads N] OUTPUT\n";
        return 2;
    }
    try {
        writeWhole(output, contentOf(std::filesystem::path(output).filename(), fontList));
    } catch (const std::exception& error) {
        std::cerr << program << ": " << error.what() << "\n";
        return 1;
    }
    return 0;
}

}
