#pragma once

// Staves of music: five level lines, evenly set close to each other, with room above and below. They may bend, and be
// broken.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

// Where a column of the page crosses the five lines
struct StaveCrossing {
    int x;
    float middle, distance; // of the third line, and from line to line
    int row(float distances) const { return int(middle + distances * distance); }
};

class Stave {
public:
    explicit Stave(const StaveCrossing& first) : crossings{first} {}

    void add(const StaveCrossing& next) { crossings.push_back(next); }
    size_t size() const { return crossings.size(); }
    bool isSound(const Bitmap& page) const; // long enough, and lines all along: letters in rows have gaps
    bool meets(const Stave& other) const;
    void widen(const Bitmap& page); // over clefs, to the ends of the lines and the braces there

    // So many distances of lines above and below the middle
    void paint(Bitmap& image, float around) const;
    Box box(float around) const;

private:
    int inkAlong(int line, const Bitmap& page) const;

    std::vector<StaveCrossing> crossings;
};

std::vector<Stave> findStaves(const Bitmap& page);
