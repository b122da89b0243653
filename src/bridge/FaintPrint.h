#pragma once

// Print of worn ribbons and empty cartridges, whose letters fall to pieces.

#include "bridge/PrintedLetters.h"

#include <optional>

// The image with wider strokes, which join the pieces. None where letters are whole.
std::optional<hostara::BitImage> withStrongerPrint(const hostara::BitImage&, const PrintedLetters&);
