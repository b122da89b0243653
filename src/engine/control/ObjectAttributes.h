#pragma once

// One page object by itself: where its attributes lie, and its outline.

#include "engine/control/Attributes.h"
#include "engine/control/RegionObject.h"

AttrSlot attributeSlot(RegionObject&, int id); // an ObjectAttribute
void fitBox(Outline&);                         // around its rectangles and corners
bool isValidOutline(const RegionObject&);
