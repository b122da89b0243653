#pragma once

// How two regions lie to each other. Nothing here changes a region.

#include "layout/regions/TextRegion.h"

struct LA;

inline constexpr int clearlyApart = 35; // edges that differ by less run on one line

// Columns and rows that both boxes have; less than 1 when they lie apart.
int sharedWidth(const Box&, const Box&);
int sharedHeight(const Box&, const Box&);

bool isBelow(const LARgn& a, const LARgn& b); // b lies below a

enum class VerticalSide { Beside, Above, Below };
VerticalSide verticalSide(const LARgn& a, const LARgn& b); // where b lies

int gap(const LARgn& a, const LARgn& b);             // from box to box
int farEdgeDistance(const LARgn& a, const LARgn& b); // from a to the far edge of b
int edgeAlignment(const LARgn& a, const LARgn& b);   // the smallest difference of two edges that run side by side
int crossSize(const LARgn& a, const LARgn& b);       // the height of a when b stands beside it, else its width

int overlapPercent(const LARgn& a, const LARgn& b);        // of the smaller area
int centringOffsetPercent(const LARgn& a, const LARgn& b); // how far b is off the middle of a, by its width
int overhangPercent(const LARgn& a, const LARgn& b);       // of b, that sticks out beside a
int aspectPercent(const LARgn& a, const LARgn& b);         // of b: its extent away from a by that along it

bool isMarkColumn(const Box&); // by its shape marks below each other, as beside the parties to a case

// On which side of an upright ruling, or of marks below each other, the text is; its middle must lie in their rows.
enum class TextSide { None, Left, Right };
TextSide sideOf(const Box& upright, const Box& text);

bool isNotPageSized(const LA&, const LARgn&);
