#pragma once

// How texts lie to each other on the page: in rows and side by side. Lists hold one text at least.

#include "layout/LA.h"

using TextRows = std::vector<TextList>; // from the top, with white between them that runs across all

TextRows rowsOf(LA&, const TextList&);
std::vector<TextList> sideBySide(const TextList&); // from the left, with white between them from top to bottom
std::vector<TextList> sideBySide(const TextList&, const TextList& all); // all: shows the columns of headlines
bool isStack(TextList);                                                 // none stands beside another

TextList numberedBy(const TextList&, const LATextRgn&); // the text right of a column of numbers; none for other regions

enum class Rim { Upper, Lower };
TextList edge(const TextList&, Rim); // those with none above them, or none below

TextList operator+(TextList, const TextList&);
int linesOf(const TextList&);
