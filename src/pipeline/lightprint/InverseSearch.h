#pragma once

// The search for light print on dark ground.

#include "pipeline/PassSettings.h"

// Areas at the middle scale, within the zones when these are not blank. False without any. The ink is the page at the
// middle scale; the large image lies one level above.
Bitmap Pg_FindInverseAreas(const Bitmap& large, const Bitmap& ink, const Bitmap& zones, const PassSettings&);
