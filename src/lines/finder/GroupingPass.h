#pragma once

// A second way from a region's ink to its lines. It judges ink by the sizes of all pieces around it, inch by inch, and
// so tells print from dirt where lines are few or scattered.

#include "lines/finder/LineSegments.h"
#include "lines/finder/NoiseThresholds.h"
#include "lines/finder/RegionInk.h"
#include "lines/flow/Supply.h"
#include "text/StrokeRemoval.h"

#include <cstdint>
#include <list>
#include <vector>

// Finds the rows between lines of text, where little ink is open.
struct InkValleys {
    int64_t last = 0, peak = -1, minimum = 0;
    int row = 0;

    // True: there is one at `row`.
    bool Ln_TrackInkValley(int64_t openInk, int bottom, int regionWidth);
};

class GroupingPass {
public:
    explicit GroupingPass(int region);
    ~GroupingPass();
    GroupingPass(const GroupingPass&) = delete;
    GroupingPass& operator=(const GroupingPass&) = delete;

    // Delivers some lines. RegionEnd: there are no more.
    Supply Ln_GroupingPass();

private:
    struct Column {
        InkSizes sizes;
        NoiseThreshold threshold;
    };
    struct Band {
        int top, bottom;
        FragmentRow fragments;
        std::vector<Column> columns;
        bool isMeasured = false, isDecided = false;
    };

    ScanFragment* nextFragment();
    bool offerAsStroke(ScanFragment*, StrokeCourse);
    bool Ln_TestGroupFragment(ScanFragment*);
    bool Ln_TestHeadlineFragment(ScanFragment*);
    bool Ln_TestLargeFragment(ScanFragment*);
    void addToBand(ScanFragment*);
    bool splitBands(int bottom);
    void Ln_BuildBandHistograms(Band&);
    void Ln_DecideNoiseThresholds(std::list<Band>::iterator);
    void Ln_FilterBandNoise(Band&);
    int Ln_CloseBands(int row);
    int columnAt(int x) const;

    int region;
    Box box;
    bool isInverted, isHeadline, isFinished = false;
    RegionInk ink;
    FragmentScanState scanner{};
    ScanFragment* returned = nullptr; // what strokes left over: comes before new ink
    std::list<Band> bands;
    InkValleys valleys;
    int lastSplit;
    LineSegments lines;
};
