#pragma once

// Takes specks out of lines whose ink was measured, and ties dots to the ink that they touch.

#include "fragments/FragmentGroupRecord.h"

void Dk_CleanGroups(FragmentGroupList&, int xDpi, int yDpi);
