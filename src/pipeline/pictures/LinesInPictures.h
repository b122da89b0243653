#pragma once

#include "pipeline/PassSettings.h"

// Printed lines run into pictures where the white between is narrow, and stand in the boxes of charts: they leave the
// pictures, and join the lines that were found before.
void takeLines(Bitmap& pictures, Bitmap& lines, const PassSettings&);
