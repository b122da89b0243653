/*
 * Walks a page of HTML once from front to back, cutting an entity, a character or a tag off the
 * front until nothing is left. A stack of open element names checks the nesting, while a flag for
 * the body decides which plain characters and start tags are kept.
 */
#include "output/MarkupReader.h"

#include <vector>

namespace {

bool hasNoEnd(std::string_view element) {
    return element == "!DOCTYPE" || element == "meta" || element == "link" || element == "img" || element == "br" ||
           element == "col";
}

char unescaped(std::string_view entity) {
    return entity == "&lt;" ? '<' : entity == "&gt;" ? '>' : entity == "&amp;" ? '&' : '?';
}

}

ReadMarkup readMarkup(std::string_view html) {
    ReadMarkup read;
    std::vector<std::string> open;
    bool isInBody = false;
    while (!html.empty()) {
        if (html.front() == '&') {
            const size_t length = html.find(';') + 1;
            read.text += unescaped(html.substr(0, length));
            html.remove_prefix(length);
            continue;
        }
        if (html.front() != '<') {
            if (isInBody) read.text += html.front();
            html.remove_prefix(1);
            continue;
        }
        const size_t end = html.find('>');
        // The name stops at a blank or the closing bracket, so attributes fall away; an end tag
        // keeps its slash, as "/p".
        const std::string name(html.substr(1, html.find_first_of(" >") - 1));
        if (name.starts_with('/')) {
            if (open.empty() || open.back() != name.substr(1)) {
                read.fault = name;
                return read;
            }
            open.pop_back();
        } else if (!hasNoEnd(name)) {
            open.push_back(name);
        }
        // Tested before the flag changes, so body itself is not listed.
        if (isInBody && !name.starts_with('/')) read.elements += (read.elements.empty() ? "" : " ") + name;
        isInBody = name != "/body" && (isInBody || name == "body");
        html.remove_prefix(end + 1);
    }
    if (!open.empty()) read.fault = open.back();
    return read;
}
