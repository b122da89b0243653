#pragma once

// Print of worn ribbons and empty cartridges, whose letters fall to pieces.

#include "repair/PrintedLetters.h"

#include <optional>

// Whether thin strokes are missing all over, and thick ones are whole: withStrongerPrint would do harm there.
bool lacksThinStrokes(const hostara::BitImage&, const PrintedLetters&);

// The image with wider strokes, which join the pieces. None where letters are whole.
std::optional<hostara::BitImage> withStrongerPrint(const hostara::BitImage&, const PrintedLetters&);
