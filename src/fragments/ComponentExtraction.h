#pragma once

// Finding connected ink and making fragments of it. Connectivity: Four or Eight.

#include "fragments/FragmentContainers.h"
#include "fragments/SpanAllocator.h"

#include <functional>

struct DkRunGraph;

// What a filter answers; 0 drops the fragment.
namespace Extract {
enum { Stop = 0x1, Keep = 0x2 };
}
using FragmentFilter = std::function<unsigned(FragmentRecord&)>; // none: keeps all

// With BoxesOnly the fragments have no runs, and thus count as no ink where runs are asked for.
enum class ScanMode { BoxesOnly, WithRuns };

// The source scans nothing until it is given a mask or a window.
void Frag_InitSource(FragmentSource&, SpanAllocator&, int connectivity);

// Scans the ink beneath a mask: mask column c covers 2^columnShift image columns from (c + columnOffset) *
// 2^columnShift on, and rows likewise.
void Frag_SetSourceBitmap(FragmentSource&, std::shared_ptr<const RunList> mask, int columnShift, int rowShift,
                          int columnOffset, int rowOffset);

// Scans the ink in a window of the image. The offsets are added to the positions of the fragments.
void Frag_SetScanWindow(FragmentSource&, const Box& window, int columnOffset, int rowOffset);

// Appends a fragment for every component that the filter keeps.
void Frag_ExtractComponents(const FragmentSource&, OCR::FragmentContainer&, ScanMode, const FragmentFilter& = {});

// Takes a fragment apart between row and row + 1. The pieces keep the fragment's row offset.
void Frag_SplitAtRow(const FragmentRecord&, OCR::FragmentContainer& upper, OCR::FragmentContainer& lower, int row);

// The pieces of a fragment that lie in some of its rows, without the runs that are shorter than a minimum.
void Frag_ExtractRowBand(const FragmentRecord&, OCR::FragmentContainer&, int firstRow, int lastRow, int shortestRun);

// The components of the runs that have a label.
void Frag_ExtractFromRowTable(const DkRunGraph&, OCR::FragmentContainer&, int label, const FragmentFilter& = {});

// The source of a region's ink, made on first use and kept with the region.
FragmentSource& Obj_GetComponents(int handle);
