#pragma once

// A zone is read line by line. Tables, forms and whole plain pages are single zones while regions are joined and
// ordered; where texts stand side by side in one of them, it falls into parts at the very end.

struct PassImages;

// For zones that have their order: the parts take the place of their zone.
void partZones(const PassImages&);
