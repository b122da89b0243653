#pragma once

// Heights at which the letters of a line start and end.

struct TextLine;

struct LineZone {
    int value, low = 32767, high, bandTop, bandBottom = 32767, tolerance = 1, size, count;
    bool blocked;
};

struct LineZones {
    LineZone tops, capLine, xLine, baseline, descender, bottoms{.size = 32767}, letterTops;
};

// The zones as the classifier asks for them.
struct LineZoneView {
    const LineZones& zones;
    bool capitals;
    const TextLine* line;
    bool hasOldFigures = false; // digits of several heights
};
