#include "classify/languages/LexiconConstants.h"

#include "classify/languages/KnowledgeFile.h"

#include <cstdlib>

namespace {
LexiconConstants constants;
}

const LexiconConstants& Lang_LexiconConstants() { return constants; }

int Kf_LoadSectionQ(KnowledgeReader& reader) {
    LexiconConstants read;
    for (int& value : read.values) {
        char digits[17]{};
        reader.read(digits, 16);
        value = int(std::strtol(digits, nullptr, 10));
    }
    if (reader.hasEnded()) return KnowledgeError::ShortRead;
    constants = read;
    return 0;
}
