#pragma once

// Questions about the whole page that a pass asks on its way.

#include "pipeline/PassImages.h"

#include <functional>
#include <optional>

// Stores what it finds. True when the page has to be turned first.
bool Pg_TestOrientation(const Bitmap& large);
void Pg_StoreOrientation(int orientation);
// Whether letters consist of separate dots. Then the page wants another pass with other settings.
bool Pg_ComponentStatistics(const Bitmap& pictures);

// How ragged the edges of the print are; an engine that asks twice gets the same answer.
enum class PrintEdges { Unknown, Smooth, Ragged };
PrintEdges Pg_ComputePageMeasure(const Bitmap& pictures, const Bitmap& large);

// A line of heavy print at the top of the page, such as a letterhead
enum class TopBandSearch { SmoothPrint = 1, RaggedPrint, Asked, LowResolution };
// Asks how to search when a line stands apart, so far from the top of the page. None: neither it nor lower ones count.
void Pg_FindTopBand(const Bitmap& large, const std::function<std::optional<TopBandSearch>(int top)>& searchFor);
