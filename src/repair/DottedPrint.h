#pragma once

// Grey comes to a black-and-white page as dots. Letters made of them, or standing between them, are no letters to the
// engine.

#include "host/HostPage.h"

#include <optional>

// The page with grey letters made solid, and without the dots of grey grounds. None: it has no print of that kind.
std::optional<hostara::BitImage> withoutDots(const hostara::BitImage&);
