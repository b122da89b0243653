#pragma once

// Finds paragraphs, tabs and columns in the page text model.

struct PageContext;

void Fa_AnalysePage(PageContext&, bool isShort);
void Fa_FreeDocumentLists(); // what it knows across the pages of a session
