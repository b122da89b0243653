#pragma once

// Blocks of text as paragraphs, headings and tables that flow as wide as the window is.

#include "output/html/HtmlStyles.h"

#include <span>

void Html_WriteBlock(TextBlockRecord&, const HtmlStyles&);

// The cells of one table
void writeGridTable(std::span<TextBlockRecord* const> cells, const HtmlStyles&);
