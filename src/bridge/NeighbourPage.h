#pragma once

// The page beside the one that was scanned, of which the image shows a strip.

#include "host/HostPage.h"
#include "repair/PrintedLetters.h"

#include <optional>

// The image without it. None: there is none.
std::optional<hostara::BitImage> withoutNeighbourPage(const hostara::BitImage&, const PrintedLetters&);
