#pragma once

#include <string>

struct PageContext;

// The first line with a word: a page number says nothing about the page. Empty: there is none.
std::u16string titleOf(const PageContext&);
