#pragma once

#include <charconv>
#include <stdexcept>
#include <string>
#include <string_view>

// Throws std::runtime_error for anything else than one whole number. The option is named to people.
inline int toNumber(std::string_view text, const std::string& option) {
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        throw std::runtime_error(option + " needs a number" +
                                 (text.empty() ? "" : ", not \"" + std::string(text) + '"'));
    return value;
}
