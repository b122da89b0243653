// Underlines, strike lines and rules that touch letters join them into one wide fragment. Here they part.

#include "engine/Memory.h"
#include "engine/RuleLists.h"
#include "fragments/BitmapFragments.h"
#include "fragments/DKDecomposer.h"
#include "fragments/strokes/LetterRepair.h"
#include "fragments/strokes/StrokeGraph.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/rects/BoxSize.h"

namespace {

constexpr int lowestPiece = 3;

unsigned Dk_KeepTallPiece(const FragmentRecord& piece) {
    return Box_Height(piece.box) < lowestPiece ? 0 : Extract::Keep;
}

struct SeparatedInk {
    OCR::FragmentVector strokes, letters;
};

void repairLetters(const FragmentRecord& fragment, SeparatedInk& ink) {
    int thickest = 0;
    for (const auto& stroke : ink.strokes) thickest = std::max(thickest, Box_Height(stroke->box));
    Bitmap letters = Bm_CreateForBox(fragment.box);
    for (const auto& letter : ink.letters) Bm_PaintFragment(*letter, letters, {fragment.box.left, fragment.box.top});
    ink.letters.clear();
    Dk_RepairCharacterInk(fragment, letters, thickest + 3, lowestPiece, ink.letters);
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
        if (!ink.letters.empty()) repairLetters(*fragment, ink);
        strokeList.insert(strokeList.end(), ink.strokes.begin(), ink.strokes.end());
        mainList.insert(mainList.end(), ink.letters.begin(), ink.letters.end());
        Dk_ReportStrokes(ink.strokes, zone);
    }
    zoneFragments.clear();
}
