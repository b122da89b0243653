#pragma once

// Reading one region on its own, which the control of the engine knows how to do.

#include <optional>

struct ObjectReading {
    int characters, solidCharacters, horizontalStrokes, verticalStrokes;
};

// None: there is no such object, or it could not be read. Until a reader is set, none can.
using ObjectReader = std::optional<ObjectReading> (*)(int handle);
ObjectReader& La_ObjectReader();
