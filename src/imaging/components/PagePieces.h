#pragma once

// The pieces of ink on a page. Several steps look at all of them, mostly while the image stays as it is.

#include "imaging/components/ConnectedComponents.h"

// Reports each as Ip_BoundBoxes1 does; pixels that touch at a corner belong together. The pieces of the last image are
// remembered with its pixels. What the report ended with, or 0.
int forEachPieceOnPage(const ImageRows& page, const ComponentReport&);
