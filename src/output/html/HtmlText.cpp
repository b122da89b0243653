/*
 * Writes markup and escaped text byte by byte to the output text. An element's end tag comes when
 * its object is destroyed, so nested scopes give nested elements.
 */
#include "output/html/HtmlText.h"

#include "host/Utf8.h"
#include "output/OutputText.h"

void putMarkup(std::string_view markup) {
    // The cast keeps UTF-8 bytes above 127 from turning negative where char is signed.
    for (const char byte : markup) Out_PutChar(uint8_t(byte));
}

void putCharacter(char16_t character) {
    switch (character) {
    case u'<': return putMarkup("&lt;");
    case u'>': return putMarkup("&gt;");
    case u'&': return putMarkup("&amp;");
    default: putMarkup(hostara::toUtf8({&character, 1}));
    }
}

std::string attribute(std::string_view name, std::string_view value) {
    if (value.empty()) return {};
    return ' ' + std::string(name) + "=\"" + std::string(value) + '"';
}

HtmlElement::HtmlElement(std::string_view name, std::string_view attributes) : name_(name) {
    putMarkup('<' + name_ + std::string(attributes) + '>');
}

HtmlElement::~HtmlElement() { putMarkup("</" + name_ + ">\n"); }
