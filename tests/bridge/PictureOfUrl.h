#pragma once

// What other programs find in the URL of a picture, as PBM or PGM.

#include "tools/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>

inline std::string pictureOfUrl(const std::string& url) {
    const TemporaryFolder folder;
    const std::string start = "data:image/png;base64,", file = folder / "picture";
    EXPECT_TRUE(url.starts_with(start));
    std::ofstream(file) << url.substr(std::min(start.size(), url.size()));
    EXPECT_EQ(std::system(("base64 -d " + file + " | pngtopnm > " + file + ".pnm").c_str()), 0);
    std::ifstream decoded(file + ".pnm", std::ios::binary);
    return {std::istreambuf_iterator<char>(decoded), {}};
}
