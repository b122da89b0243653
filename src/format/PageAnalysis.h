#pragma once

// Finds paragraphs, tabs and columns in the page text model.

struct PageContext;

void Fa_AnalysePage(PageContext&, bool isShort);
