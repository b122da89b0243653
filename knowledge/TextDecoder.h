// Text in any encoding, as Unicode.
#pragma once

#include <string>
#include <string_view>

namespace maker {

class TextDecoder {
public:
    explicit TextDecoder(const std::string& encoding);
    ~TextDecoder();
    TextDecoder(const TextDecoder&) = delete;
    TextDecoder& operator=(const TextDecoder&) = delete;

    // Throws std::runtime_error when the text is not in this encoding.
    std::u32string operator()(std::string_view text) const;

private:
    std::string encoding;
    void* converter;
};

}
