#include "lines/flow/Lines.h"

#include "classify/referencelines/ReferenceLines.h"
#include "engine/Memory.h"
#include "engine/MemoryPools.h"
#include "engine/RegionObject.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/flow/RegionLines.h"
#include "text/Ranges.h"
#include "text/Words.h"

namespace {

RecordPool<TextLine> lines;
constexpr int linesPerBlock = 20;

} // namespace

int Ln_RegisterPools() {
    lines.create("line", Lifetime::Page | Lifetime::Recognition, linesPerBlock);
    return 0;
}

TextLine* Ln_New() { return lines.take(); }

void Ln_FreeLine(TextLine* line) {
    if (line->estimate) Est_Destroy(line->estimate);
    lines.give(line);
}

void Ln_FreeLineWithWords(TextLine* line) {
    while (line->firstWord) Wc_Destroy(line->firstWord);
    Ln_FreeLine(line);
}

void Ln_ReleaseAllLines() {
    Mem_ForEachElement(lines.id, [](void* line) { Ln_FreeLineWithWords(static_cast<TextLine*>(line)); });
}

void Ln_ReleaseRegionLines() {
    for (RegionObject* region : zonesInOrder()) {
        while (TextLine* line = region->firstLine) {
            region->firstLine = line->next;
            Ln_FreeLineWithWords(line);
        }
    }
}

void Ln_PlaceWordInLine(WordChunk& word, TextLine& line) {
    Wc_LeaveLine(&word);
    WordChunk* next = line.firstWord;
    while (next && next->box.left < word.box.left) next = next->next;
    word.line = &line;
    word.next = next;
    word.prev = next ? next->prev : line.lastWord;
    (word.prev ? word.prev->next : line.firstWord) = &word;
    (next ? next->prev : line.lastWord) = &word;
}

void Ln_AdoptWords(TextLine* line) {
    Box_SetEmpty(line->box);
    for (WordChunk& word : wordsOf(*line)) {
        word.line = line;
        Box_Union(line->box, word.box);
    }
}
