#pragma once

struct WordChunk;

// A row of dots or dashes that leads the eye across the line is kept as one chunk with one fragment. A word that only
// looked like one loses its mark.
void Sc_CollapseRepeats(WordChunk&);
