#pragma once

// Questions about the whole page that a pass asks on its way.

#include "pipeline/PassImages.h"

// Stores what it finds. True when the page has to be turned first.
bool Pg_TestOrientation(const Bitmap& large);
void Pg_StoreOrientation(int orientation);
// Whether letters consist of separate dots. Then the page wants another pass with other settings.
bool Pg_ComponentStatistics(const Bitmap& pictures);

// How ragged the edges of the print are; an engine that asks twice gets the same answer.
enum class PrintEdges { Unknown, Smooth, Ragged };
PrintEdges Pg_ComputePageMeasure(const Bitmap& pictures, const Bitmap& large);

// The line that a fax machine prints at the top of a page. Where it is asked for, or on pages of low resolution, it may
// stand lower and closer to the text.
void Pg_FindTopBand(const PassImages&, bool isAsked);
