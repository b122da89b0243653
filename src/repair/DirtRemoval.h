#pragma once

// Specks of dirt all over a page, as photocopies have them.

#include "repair/PrintedLetters.h"

#include <optional>

// The image without them. None when there are few, or when they may belong to the print: to full stops, leaders, or
// broken letters.
std::optional<hostara::BitImage> withoutDirt(const hostara::BitImage&, const PrintedLetters&);
