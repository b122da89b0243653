#pragma once

// Which way to find lines reads a region better.

#include "engine/Parameters.h"

struct FragmentGroupList;

// The groups are those that LineFinder::ByGroups would read.
LineFinder Ln_ChooseLineFinder(const FragmentGroupList& groups);
