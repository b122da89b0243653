#pragma once

// Pictures that were on the page before regions were looked for. They step aside while objects are made, and then take
// their place out of these.

struct PageImageDescriptor;

void Pg_ParkNonTextRegions();                  // where outlines have corners, only those that the caller brought
void labelParkedRegions(PageImageDescriptor&); // those with corners, over all that the map holds there
void Pg_CutNonTextFromObjects();               // those with rectangles; all are pictures again
