#pragma once

// Lines of text, each printed and read by itself in faces of many kinds.

#include "bridge/Quorvex.h"
#include "host/HostSettings.h"
#include "host/Utf8.h"
#include "pages/EnglishPage.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

inline std::string textOnPage(const PrintedPage& printed) {
    hostara::LetterContainer letters;
    QuorvexRec(englishPage(printed.image).get(), nullptr, nullptr, nullptr, &letters, 0, 0);
    return hostara::toUtf8(letters.text());
}

// Calls check(font file) for each face, with the engine ready.
template<class Check> void inManyFaces(Check check) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    for (const char* face : {"liberation2/LiberationSans-Regular.ttf", "liberation2/LiberationSerif-Regular.ttf",
                             "crosextra/Carlito-Regular.ttf", "crosextra/Caladea-Regular.ttf", "paratype/PTS55F.ttf",
                             "paratype/PTF55F.ttf", "open-sans/OpenSans-Regular.ttf", "cmu/cmunrm.ttf"})
        check(std::string("/usr/share/fonts/truetype/") + face);
    QuorvexQuit();
}

inline void expectLinesRead(const std::vector<const char*>& lines) {
    inManyFaces([&](const std::string& face) {
        for (const char* line : lines) EXPECT_EQ(textOnPage(printPage(line, {.font = face})), line) << face;
    });
}
