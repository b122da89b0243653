#pragma once

// Pages that hold nothing but one block of lines: they need no search for rulings, pictures, columns and tables.

#include "imaging/bitmap/Bitmap.h"
#include "pipeline/PassSettings.h"

#include <optional>

struct PlainPrint {
    Box box;        // around the lines, in pixels of the image that they were looked for in
    bool isUpright; // false: these may also be letters of lines that run downwards
};

// Looks at the large image of a reduced page. None where the page may hold anything else.
std::optional<PlainPrint> findPlainPrint(const Bitmap& large, const PassSettings&);
