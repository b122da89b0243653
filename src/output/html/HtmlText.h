#pragma once

// Markup and characters of an HTML page, in UTF-8. They go to the output text.

#include <string>
#include <string_view>

void putMarkup(std::string_view);
void putCharacter(char16_t); // escaped when it would be markup

// An attribute with a blank in front; nothing without a value.
std::string attribute(std::string_view name, std::string_view value);

// An element that is open for as long as this object lives.
class HtmlElement {
public:
    explicit HtmlElement(std::string_view name, std::string_view attributes = {});
    ~HtmlElement();
    HtmlElement(const HtmlElement&) = delete;
    HtmlElement& operator=(const HtmlElement&) = delete;

private:
    std::string name_;
};
