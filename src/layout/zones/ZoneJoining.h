#pragma once

// Joins text blocks of the recognised page that the search for regions cut apart: pieces of tables and lists, side by
// side or below each other. Running text is never joined.

struct PageAccessTable;
struct PageContext;

void Zone_BuildJoinTable(PageAccessTable&, const PageContext&);
