#pragma once

// A text line that is being followed from strip to strip.

#include "fragments/FragmentContainers.h"
#include "imaging/rects/RowRange.h"

#include <climits>
#include <map>

struct PathPoint {
    int column;
    RowRange rows;
};

// All rows are deskewed. The path tells which ones the line takes at some columns; it is never empty.
struct WorkingGroupRecord {
    std::map<int, RowRange> path;
    int64_t peak = 0; // of the ink in the rows that it was made of
    OCR::FragmentVector fragments;
    WorkingGroupRecord *pred = nullptr, *succ = nullptr; // the same line in the strips beside its own
    bool predAmbiguous = false, succAmbiguous = false;   // several lines meet this one there
    bool isGone = false;                                 // into another line, or into several

    PathPoint firstPoint() const { return {path.begin()->first, path.begin()->second}; }
    PathPoint LastPoint() const { return {path.rbegin()->first, path.rbegin()->second}; }
    RowRange PointNear(int column) const;

    // All rows that it takes from one column to another, and at the points next to them.
    RowRange RowRangeBetween(int firstColumn = INT_MIN, int lastColumn = INT_MAX) const;
    RowRange band(int firstColumn, int lastColumn) const; // the rows at both columns, and what lies between these rows

    // Takes the other's fragments and its path. Where both have one, the rows are united.
    void Absorb(WorkingGroupRecord&);
};

RowRange deskewedRows(const OCR::FragmentVector&);
int medianHeight(const OCR::FragmentVector&);
