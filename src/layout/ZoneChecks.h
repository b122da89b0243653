#pragma once

// Whether a page is so plain that its zones need no columns: no pictures, and no texts beside each other that are more
// than the columns of a list or table.

struct PageAccessTable;

enum class ZoneAdvice { None, MergeAll, JoinByBands };
ZoneAdvice adviceForZones(PageAccessTable&);
