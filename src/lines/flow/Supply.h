#pragma once

// What all stations of a recognition run answer, from line candidates to finished words.
enum class Supply {
    Delivered,
    NoSpans,     // words must be finished first, to free span cells
    LineEnd,     // of the line whose words came before
    RegionEnd,   // of the region's candidates
    EmptyRegion, // it got no text
    PageEnd      // nothing is left
};
