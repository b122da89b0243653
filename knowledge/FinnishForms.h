// The forms of Finnish words. No free list has them, only dictionaries with one form of each.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace maker {

// The word, and what it becomes as a noun, adjective or verb, as far as its ending allows. Some forms do not exist: an
// ending may belong to several kinds of words.
std::vector<std::u32string> finnishForms(std::u32string_view word);

}
