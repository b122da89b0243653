#include "FontList.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>

namespace maker {

namespace {

template<class Value>
Value valueOf(const std::map<std::string, Value>& values, const std::string& word, const std::string& line) {
    const auto found = values.find(word);
    if (found == values.end()) throw std::runtime_error("font list: '" + word + "' means nothing in: " + line);
    return found->second;
}

}

std::vector<FontEntry> readFontList(const std::string& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error("cannot read the font list " + path);
    std::vector<FontEntry> fonts;
    int family = 0;
    for (std::string line; std::getline(file, line);) {
        if (line.empty()) continue;
        if (line[0] == '#') {
            ++family; // each package begins with a comment
            continue;
        }
        std::istringstream words(line);
        std::string use, strokes, slant, fontPath;
        words >> use >> strokes >> slant >> std::ws;
        std::getline(words, fontPath);
        if (!std::filesystem::exists(fontPath))
            throw std::runtime_error("the font " + fontPath + " is missing: install packages/knowledge");
        fonts.push_back(
            {valueOf<FontUse>(
                 {{"train", FontUse::Train}, {"greek", FontUse::TrainGreek}, {"heldout", FontUse::HeldOut}}, use, line),
             valueOf<Strokes>({{"serif", Strokes::Serif}, {"sans", Strokes::Sans}, {"slab", Strokes::Slab}}, strokes,
                              line),
             valueOf<bool>({{"upright", false}, {"slanted", true}}, slant, line), fontPath, family});
    }
    return fonts;
}

std::vector<FontEntry> fontsFor(const std::vector<FontEntry>& fonts, FontUse use) {
    std::vector<FontEntry> chosen;
    for (const FontEntry& font : fonts)
        if (font.use == use) chosen.push_back(font);
    return chosen;
}

}
