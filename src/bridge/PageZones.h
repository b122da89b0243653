#pragma once

#include "host/HostPage.h"

// Makes an engine region of every zone that this module is to read. False when there is none.
bool SetRegionIntoQuorvex(const hostara::Page& page);
