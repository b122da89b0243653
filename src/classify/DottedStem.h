#pragma once

struct SChunk;

// Adds the reading i to a chunk that shows a dot above a stem, whatever else it was read as. Such narrow pictures
// differ too much from page to page to be known by comparing them. The best score.
int Cls_ReadDottedStem(SChunk*);

// Whether the chunk was read as i or j although no dot stands apart: a part of a broken letter may look like that.
bool lacksDot(const SChunk&);

// As thick from its head to its foot: a dot that runs into its stem leaves a waist.
bool isEvenStroke(const SChunk&);
