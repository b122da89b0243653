#pragma once

#include "output/html/HtmlStyles.h"

// Text, pictures and rulings, each at its place on the page.
void writePlacedPage(const PageContext&, const HtmlStyles&);
