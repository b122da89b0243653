#pragma once

// One page object by itself: where its attributes lie, and its outline.

#include "engine/Attributes.h"
#include "engine/RegionObject.h"

AttrSlot attributeSlot(RegionObject&, int id); // an ObjectAttribute
void fitBox(Outline&);                         // around its rectangles and corners
bool isValidOutline(const RegionObject&);
