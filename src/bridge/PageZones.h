#pragma once

#include "host/HostPage.h"

// Makes an engine region of every zone that this module is to read. Gives their number, or a Result below 0 when one is
// refused.
int SetRegionIntoQuorvex(const hostara::Page& page);
