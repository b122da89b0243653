#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace hostara {

struct Page;

// The host's number of a language, by its English name or by the number itself. Capitals and blanks don't matter.
std::optional<int> languageNumber(std::string_view nameOrNumber);
std::string languageName(int number); // the number itself when it has no name
std::string languageNames();

// As documents name the language of a page: "en". Empty when it has several, or one without a name.
std::string languageTag(const Page&);

}
