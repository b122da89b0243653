#pragma once

#include "repair/PrintedLetters.h"

#include <optional>

// Stamps on a text hold it together, so that it would be taken for a picture. Without their slanting frames its lines
// are free again; what they cross is mended. Nothing when there are none.
std::optional<hostara::BitImage> withoutStampFrames(const hostara::BitImage&, const PrintedLetters&);
