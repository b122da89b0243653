#pragma once

// Text lines that slant, or bend towards the fold of a book, become level when every column of the page moves down by
// rows of its own.

#include "host/HostPage.h"
#include "repair/PrintedLetters.h"

#include <vector>

// For every column, at least 0. Empty: the lines are level, or there are too few letters to tell.
std::vector<int> levellingShifts(const PrintedLetters&, const hostara::BitImage&);

// Taller by the largest shift.
hostara::BitImage withColumnsShifted(const hostara::BitImage&, const std::vector<int>& shifts);
