// Makes the knowledge files out of fonts and word lists.
//   make_knowledge [--fonts FILE] [--threads N] OUTPUT
// The name of the output says what to make: charsettable.chr, latin1.shp, english.lng ...

#include "CyrillicNetworkMaker.h"
#include "KnowledgeWriter.h"
#include "LexiconWriter.h"
#include "Parallel.h"
#include "Pictures.h"
#include "ShapeMaker.h"
#include "WordLexicon.h"
#include "WordList.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <stdexcept>

namespace maker {

namespace {

std::string contentOf(const std::string& name, const std::string& fontList) {
    if (name == "charsettable.chr") return charsetTable();
    const std::vector<FontEntry> fonts = readFontList(fontList);
    if (name == "CyrillicWeights.h") return cyrillicWeights(fontsFor(fonts, FontUse::Train));
    for (const ShapeSet& set : shapeSets())
        if (name == set.name + ".shp") return shapeFile(set.script, makeShapes(set.script, fonts));
    for (const Language& language : languages())
        if (name == language.name + ".lng") {
            const CharacterBook characters =
                describeCharacters(language.script, alphabetOf(language),
                                   measureLetters(language.script, fontsFor(fonts, FontUse::Train)));
            return languageFile(language, characters, wordLexicon(language, readWords(language)),
                                wordLexicon(language, wordsIn(language.abbreviations)));
        }
    throw std::runtime_error("nobody knows how to make " + name);
}

void writeWhole(const std::string& path, const std::string& content) {
    const std::string unfinished = path + ".new";
    std::ofstream file(unfinished, std::ios::binary);
    file.write(content.data(), std::streamsize(content.size()));
    file.close();
    if (!file) throw std::runtime_error("cannot write " + path);
    std::filesystem::rename(unfinished, path);
}

}

}

int main(int count, char** arguments) {
    using namespace maker;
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
    if (output.empty()) {
        std::cerr << "make_knowledge [--fonts FILE] [--threads N] OUTPUT\n";
        return 2;
    }
    try {
        writeWhole(output, contentOf(std::filesystem::path(output).filename(), fontList));
    } catch (const std::exception& error) {
        std::cerr << "make_knowledge: " << error.what() << "\n";
        return 1;
    }
}
