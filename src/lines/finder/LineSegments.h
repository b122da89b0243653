#pragma once

// Gathers pieces of ink into lines: first within narrow columns of the region, then from column to column.

#include "lines/finder/InkSetAside.h"

#include <cstdint>
#include <deque>
#include <vector>

struct LineSegment {
    Box box{};
    FragmentRow fragments;
    LineSegment *left = nullptr, *right = nullptr; // on the same line, in other columns
    int64_t ink = 0;
    bool hasOpenLeft = false; // something on the left wants to join: the line doesn't start here
    bool standsApart = false; // lies across several lines
    bool isInitial = false;   // starts in the region's corner
    bool isTextLike = false;
    bool isGone = false;
};

class LineSegments {
public:
    explicit LineSegments(int region);
    ~LineSegments();
    LineSegments(const LineSegments&) = delete;
    LineSegments& operator=(const LineSegments&) = delete;

    void place(ScanFragment*); // takes it over

    // Delivers the lines that end above the row through Ln_NewLineWithWordchunk. Returns how many.
    int deliverUpTo(int row);
    int firstWaitingRow(int none) const;

private:
    using Bucket = std::vector<LineSegment*>; // the lowest first

    int bucketOf(const Box&) const;
    Bucket living(int bucket, int lowestTop) const;
    LineSegment* Ln_FindLineSegment(const ScanFragment&) const;
    void Ln_NewLineSegment(ScanFragment*);
    void Ln_AddToLineSegment(LineSegment&, ScanFragment*);
    void Ln_FreeLineSegment(LineSegment&);
    void Ln_MergeLineSegments(LineSegment& absorbed, LineSegment& survivor);
    void forgetGone();

    // SegmentSweep.cpp: what is no text leaves, the rest is joined
    void Ln_SweepSegments(int row);
    bool isUnderline(const LineSegment&, int bucket) const;
    void takeOutUnderlines(int bucket, int lowestTop);
    void takeOutStroke(ScanFragment*);
    void Ln_CleanCrowdedBucket(int bucket, int lowestTop);

    // SegmentsAcrossLines.cpp: large figures, and letters that touch those of the next line
    std::vector<LineSegment*> textLinesWithin(const LineSegment&, int bucket) const;
    bool Ln_HasTextNeighbours(const LineSegment&, int bucket) const;
    void giveToLines(LineSegment&, int bucket);
    void joinWithFigureBefore(LineSegment&, int bucket);

    // SegmentJoining.cpp: pieces of one line in the same column or at its edge
    void Ln_JoinWithinBucket(LineSegment&, int bucket);
    bool Ln_AttachSmallSegment(LineSegment&, int bucket);
    void joinAcross(LineSegment&, int bucket);
    void Ln_JoinToNeighbourBucket(LineSegment&, int bucket, int neighbour);

    // SegmentChains.cpp: from column to column
    int Ln_EmitFinishedLines(int row);
    LineSegment* Ln_BestNeighbourSegment(const LineSegment&, int bucket, bool leftwards) const;
    bool Ln_MergeIntoChainSuccessor(LineSegment&, int bucket);

    // LineDelivery.cpp: whole lines leave, unless they are noise or part of a picture
    bool Ln_EmitLine(LineSegment& last);
    FragmentRow takeLine(LineSegment& first);
    bool dropTallPieces(FragmentRow&);
    int deliverWaiting();

    Box regionBox;
    std::deque<LineSegment> segments;
    std::vector<Bucket> buckets;
};

// The rows between which the bodies of a line's letters stand. Those that touch the next line belong to both.
struct LetterRows {
    int top, base;
    int height() const { return base - top + 1; }
};
LetterRows letterRowsOf(const FragmentRow&);

// Cuts the fragment at the row, whose ink goes. The pieces stand by left edge.
FragmentRow Ln_SplitFragmentAtRow(ScanFragment*, int row);

// Whether letters of both lines touch in the fragment. A bracket beside them is something else.
bool areJoinedBy(const ScanFragment&, const LetterRows& upper, const LetterRows& lower);

// Cuts such a fragment where it is thinnest between the lines. Others stay whole.
FragmentRow Ln_PartBetweenLines(ScanFragment*, const LetterRows& upper, const LetterRows& lower);
