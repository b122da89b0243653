#pragma once

// Lines that stand evenly one beneath the other: a list of short items, or ordinary text.

#include "pagetext/PageTextModel.h"

void Fa_MarkLineGroups(TextBlockRecord&);   // sets InGroup. The first line without it closes a group
void Fa_DecideLineGroups(TextBlockRecord&); // sets KeptAlone on the lines that are items of their own
