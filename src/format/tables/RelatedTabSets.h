#pragma once

// Sets of a block that were found apart but are rows of one table take each other's columns.

#include "format/FormatRecords.h"

void Fa_HarmoniseMiddleSets(TabSetArray&);  // a set between two that agree takes their alignment
void Fa_AbsorbTabSets(TabSetArray&);        // a set with fewer columns takes those that it lacks, without text
void Fa_UnifyRelationTabSets(TabSetArray&); // related sets take the columns of all of them
