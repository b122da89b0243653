#pragma once

// Reads HTML that closes all that it opens.

#include <string>
#include <string_view>

struct ReadMarkup {
    std::string elements; // that start in the body: "div p b"
    std::string text;     // of the body, as its bytes are
    std::string fault;    // the first element that is not closed in its order
};

ReadMarkup readMarkup(std::string_view html);
