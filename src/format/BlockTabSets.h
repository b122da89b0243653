#pragma once

// The tables of a block: found, described, and made alike where they belong together.

#include "format/FormatRecords.h"

void Fa_BlockTabSetPass(TextBlockRecord&);

void Fa_DescribeTabSets(TabSetArray&); // those without a description
// Gives the lines of the set a layout that another pass found.
void Fa_RedescribeTabSet(const TabSet& source, TabSet& target);
void Fa_ResolveTabDescriptions(TabSetArray&); // takes kept descriptions where equal ones exist
void Fa_DropEmptyColumns(TabSetArray&);
