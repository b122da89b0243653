#pragma once

// How tall capitals are in a region, in pixels: the size of its print, whatever stands there. 0 without any.

struct RegionObject;

int letterHeight(const RegionObject&);
