#pragma once

#include "output/html/HtmlStyles.h"

// A block as paragraphs, headings and tables that flow as wide as the window is.
void Html_WriteBlock(TextBlockRecord&, const HtmlStyles&);
