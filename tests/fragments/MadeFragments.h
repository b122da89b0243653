/*
 * Builds fragments straight from rectangles, with box, ink, runs and run count filled in to agree
 * with each other. The list must not be empty.
 */
#pragma once

// Ink made of solid rectangles, without a page.

#include "fragments/FragmentRecord.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/runs/RunListOperations.h"

#include <memory>

// The parts share no row.
inline OCR::SmartFragmentPointer inkOf(const RectList& parts) {
    auto fragment = std::make_shared<FragmentRecord>(FragmentRecord{.box = parts.front()});
    for (const Box& part : parts) {
        Box_Union(fragment->box, part);
        fragment->ink += Box_Width(part) * Box_Height(part);
    }
    // One run a row, which is true only while the parts leave no row between them empty.
    fragment->runCount = Box_Height(fragment->box);
    fragment->runs = Rect_NewRunList(parts);
    return fragment;
}

inline OCR::SmartFragmentPointer letterAt(int left, int top, int bottom) {
    return inkOf({{.left = left, .top = top, .right = left + 19, .bottom = bottom}});
}
