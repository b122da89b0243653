#pragma once

// Texts at the head and foot of the page that are no part of the body.

#include "layout/LA.h"

void findHeadersAndFooters(LA&);
void setHeaderFooterPositions(LA&); // the third of the page's width
void headersFootersToText(LA&);
void joinHeaderFooterRuns(LA&);   // all headers, then all footers, from the left
void joinHeaderFooterPieces(LA&); // those in the same third

// The texts of a type from the left; captions and insets from the top left. Each is marked as the start of its order.
TextList collectRegionsOfType(LA&, TextType, std::optional<TextType> orType = {});
