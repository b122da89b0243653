// Underlines, strike lines and rules that touch letters join them into one wide fragment. Here they part.

#include "engine/Memory.h"
#include "engine/RuleLists.h"
#include "fragments/BitmapFragments.h"
#include "fragments/DKDecomposer.h"
#include "fragments/FragmentMarks.h"
#include "fragments/strokes/StrokeGraph.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"

namespace {

unsigned Dk_KeepTallPiece(FragmentRecord& piece) {
    constexpr int lowestPiece = 3;
    if (Box_Height(piece.box) < lowestPiece) return 0;
    piece.sizeClass = SizeClass::FreedFromStroke;
    return Extract::Keep;
}

struct SeparatedInk {
    OCR::FragmentVector strokes, letters;
};

// Gives the letters back what the stroke covered of them: ink with letter above it and below it.
void Dk_RepairCharacterInk(const FragmentRecord& fragment, SeparatedInk& ink) {
    const Box& box = fragment.box;
    const Point corner{box.left, box.top};
    int thickest = 0;
    for (const auto& stroke : ink.strokes) thickest = std::max(thickest, Box_Height(stroke->box));

    Bitmap whole = Bm_CreateForBox(box), letters = Bm_CreateForBox(box);
    Bm_PaintFragment(fragment, whole, corner);
    for (const auto& letter : ink.letters) Bm_PaintFragment(*letter, letters, corner);
    const Bitmap bridged = common(closedV(letters, thickest + 3), whole);

    add(letters, bridged);

    ink.letters.clear();
    SpanAllocator image{imageRows(letters)};
    FragmentSource source;
    Frag_InitSource(source, image, fragment.eightConnected ? Connectivity::Eight : Connectivity::Four);
    Frag_SetScanWindow(source, wholeOf(letters), corner.x, corner.y);
    Frag_ExtractComponents(source, ink.letters, ScanMode::WithRuns, Dk_KeepTallPiece);
}

void Dk_ReportStrokes(const OCR::FragmentVector& strokes, int zone) {
    for (const auto& stroke : strokes) {
        const Box& box = stroke->box;
        const int middle = (box.top + box.bottom + 1) / 2, width = Box_Width(box);
        RuleSegment* rule = Mem_New<RuleSegment>();
        rule->x1 = box.left;
        rule->x2 = box.right;
        rule->y1 = rule->y2 = middle;
        rule->thickness = (width / 2 + stroke->ink) / width;
        rule->region = zone;
        Ln_AddRule(rule);
    }
}

}

void DKDecomposer::ReanalyseFragments(OCR::FragmentVector& zoneFragments) {
    for (const auto& fragment : zoneFragments) {
        auto graph = Dk_BuildStrokeGraph(*fragment, rowsPerMm);
        if (!graph) {
            mainList.push_back(fragment);
            continue;
        }
        SeparatedInk ink;
        Frag_ExtractFromRowTable(*graph, ink.strokes, RunType::Stroke);
        Dk_ReclaimStrokeNeighbours(*graph);
        Frag_ExtractFromRowTable(*graph, ink.letters, RunType::Ink, Dk_KeepTallPiece);
        if (!ink.letters.empty()) Dk_RepairCharacterInk(*fragment, ink);
        strokeList.insert(strokeList.end(), ink.strokes.begin(), ink.strokes.end());
        mainList.insert(mainList.end(), ink.letters.begin(), ink.letters.end());
        Dk_ReportStrokes(ink.strokes, zone);
    }
    zoneFragments.clear();
}
