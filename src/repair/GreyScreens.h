#pragma once

// Light print on a grey screen. Once its dots run together, the ground is as dark as any other, and the print is found.

#include "host/HostPage.h"

#include <optional>

// With the dots of such screens joined; none where there is no light print on grey, as on nearly all pages.
std::optional<hostara::BitImage> withSolidScreens(const hostara::BitImage&);
