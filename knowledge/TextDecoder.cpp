#include "TextDecoder.h"

#include <stdexcept>

#include <iconv.h>

namespace maker {

TextDecoder::TextDecoder(const std::string& encoding)
    : encoding(encoding), converter(iconv_open("UTF-32LE", encoding.c_str())) {
    if (converter == iconv_t(-1)) throw std::runtime_error("iconv does not know " + encoding);
}

TextDecoder::~TextDecoder() { iconv_close(converter); }

std::u32string TextDecoder::operator()(std::string_view text) const {
    std::u32string decoded(text.size(), U'\0');
    auto* input = const_cast<char*>(text.data());
    auto* output = reinterpret_cast<char*>(decoded.data());
    size_t inputLeft = text.size(), outputLeft = decoded.size() * sizeof(char32_t);
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    if (iconv(converter, &input, &inputLeft, &output, &outputLeft) == size_t(-1))
        throw std::runtime_error("'" + std::string(text) + "' is not " + encoding);
    decoded.resize(decoded.size() - outputLeft / sizeof(char32_t));
    return decoded;
}

}
