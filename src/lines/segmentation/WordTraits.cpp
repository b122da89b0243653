/*
 * Judges how a whole word is set from its chunks. A chunk's guess votes only when its score is
 * high enough, so unsure readings count neither for nor against. Slant comes from the word's font
 * if it has one, else from a majority; capitals need both the readings and the heights of the
 * chunks.
 */
#include "engine/PageGeometry.h"
#include "lines/fonts/FontRecords.h"
#include "lines/segmentation/Lattice.h"
#include "lines/segmentation/SegmentationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

namespace {

const Guess* goodReading(const SChunk& chunk) {
    return chunk.guesses && chunk.guesses->score > reads ? chunk.guesses : nullptr;
}

}

bool Wc_IsItalicWord(const WordChunk& word) {
    if (word.fontNumber && Font_At(word.fontNumber)) return Font_IsItalic(word.fontNumber);
    int readings = 0, slanted = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        const Guess* reading = goodReading(chunk);
        readings += reading != nullptr;
        slanted += reading && reading->codePair.slant == 1;
    }
    // More than half is needed: 2 of 3 pass, 1 of 2 or no reading at all do not.
    return 2 * slanted > readings;
}

bool Wc_IsWordOfCapitals(const WordChunk& word, const LineZones& zones) {
    const LineZone &cap = zones.capLine, &xLine = zones.xLine, &baseline = zones.baseline;
    if (!cap.count || !xLine.count || Eng_Page().isDottedPrint) return false;
    int chunks = 0, readings = 0, capitals = 0, nearCap = 0, nearX = 0;
    int64_t fromCap = 0, fromX = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        const int top = chunk.box.top;
        // Chunks that begin in the lower half between x line and baseline, such as full stops,
        // tell nothing of height.
        if (top > (xLine.value + baseline.value) / 2) continue;
        ++chunks;
        const int64_t toCap = int64_t(top - cap.value) * (top - cap.value),
                      toX = int64_t(top - xLine.value) * (top - xLine.value);
        nearCap += toCap < toX;
        nearX += toX < toCap;
        const Guess* reading = goodReading(chunk);
        readings += reading != nullptr;
        if (!reading || !startsWith(*reading, Char::Capital)) continue;
        ++capitals;
        fromCap += toCap;
        fromX += toX;
    }
    const bool areAllCapitals = capitals == readings;
    if (chunks < 3 || !capitals || !(areAllCapitals || (readings > 2 && readings < 2 * capitals))) return false;
    // Heights must bear the readings out, since many capitals differ from their small letters in
    // size alone.
    return fromX < fromCap || (nearCap && !nearX) || (readings > 3 && areAllCapitals && nearX < nearCap);
}
