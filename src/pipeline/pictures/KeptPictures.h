#pragma once

// Pictures that were on the page before regions were looked for. They step aside while objects are made, and then take
// their place out of these.

void Pg_ParkNonTextRegions();
void Pg_CutNonTextFromObjects();
