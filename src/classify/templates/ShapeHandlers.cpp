#include "classify/templates/ShapeHandlers.h"

#include "classify/languages/CharLookups.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "text/MpdRecord.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>

namespace {

constexpr int bestPossible = 1000;

// A reading that the template store found, with what its handler asks about it.
struct StoreReading {
    SChunk& chunk;
    Guess& reading;
    int score, minimum;

    // Somewhat below the match, but not far below what counts.
    int lowered() const {
        const int lower = std::max(score - 60, 0);
        return lower < minimum ? (lower + minimum) / 2 : lower;
    }
    int raised() const { return std::min(reading.score + 1, bestPossible); }
    bool isNarrow() const { return Box_Width(chunk.box) < Box_Height(chunk.box) / 2; }
    bool wasOnePiece() const { return reading.source && reading.source->pieces == 1; }
    int loops() const { return chunk.combs ? chunk.combs->item->loops : -1; }

    // Adds an implied reading, or makes one that is there as good.
    Guess* add(const char* name, int points) const {
        if (!name[1] && !Lang_CharIsEnabled(uint8_t(name[0]))) return nullptr;
        const CodePair pair = reading.codePair;
        uint32_t bits = Evidence::Store;
        for (const Guess& known : readingsOf(chunk))
            if (nameOf(known) == name && known.codePair.serif == pair.serif && known.codePair.slant == pair.slant)
                bits = known.evidence;
        Guess* added = Lex_InsertGuess(&chunk, name, &pair, std::max(points, 0), bits);
        if (added && !added->source && added->evidence & Evidence::Store) {
            added->source = reading.source;
            added->distance = reading.distance;
        }
        return added;
    }
};

void addStrokes(const StoreReading& found, int points) {
    for (const char* stroke : {"l", "I", "1"}) found.add(stroke, points);
}

void onStroke(const StoreReading& found) {
    if (found.isNarrow() && found.chunk.pieces == 1)
        addStrokes(found, found.wasOnePiece() ? found.minimum : found.raised());
}

void onI(const StoreReading& found) {
    const bool isDotted = found.isNarrow() && found.chunk.pieces > 1 && found.wasOnePiece() && Lang_CharIsEnabled('i');
    if (isDotted)
        found.add("i", found.raised());
    else
        addStrokes(found, found.lowered());
}

void onS(const StoreReading& found) {
    const int points = found.lowered(), ofOtherCase = points <= found.minimum ? points / 2 : found.minimum;
    found.add(found.reading.name[0] == 'S' ? "s" : "S", ofOtherCase);
    if (Guess* five = found.add("5", points)) five->marks |= Mark::Unsure;
}

void onApostrophe(const StoreReading& found) { found.add(",", found.score - 1); }

void onComma(const StoreReading& found) {
    found.add("'", found.score - 1);
    found.add("\x82", found.score - 1);
}

void addLigature(const StoreReading& found, const char* name) {
    const bool fellApart = found.wasOnePiece() && found.chunk.pieces > 1;
    found.add(name, fellApart ? found.raised() : found.lowered());
}

void onC(const StoreReading& found) {
    if (found.loops() == 1) found.add("e", std::min(found.lowered(), found.minimum));
}

void onE(const StoreReading& found) {
    if (found.loops() != 0) return;
    for (const char* open : {"c", "C"}) found.add(open, std::min(found.lowered(), found.minimum));
}

void addAccented(const StoreReading& found, const char* name) {
    if (found.chunk.pieces > 1) found.add(name, found.lowered());
}

void runHandler(ShapeHandler handler, const StoreReading& found) {
    switch (handler) {
    case ShapeHandler::None: return;
    case ShapeHandler::Stroke: return onStroke(found);
    case ShapeHandler::DottedI: return onI(found);
    case ShapeHandler::S: return onS(found);
    case ShapeHandler::Apostrophe: return onApostrophe(found);
    case ShapeHandler::Comma: return onComma(found);
    case ShapeHandler::LigatureFi: return addLigature(found, "fl");
    case ShapeHandler::LigatureFl: return addLigature(found, "fi");
    case ShapeHandler::LigatureFfi: return addLigature(found, "ffl");
    case ShapeHandler::LigatureFfl: return addLigature(found, "ffi");
    case ShapeHandler::C: return onC(found);
    case ShapeHandler::E: return onE(found);
    case ShapeHandler::AcuteE: return addAccented(found, "\xE8");
    case ShapeHandler::GraveI: return addAccented(found, "\xED");
    }
}

}

void Cls_ShapeHandlers(SChunk* chunk, Guess* reading, int score, int minimum) {
    const StoreReading found{*chunk, *reading, score, minimum};
    const uint8_t code = Lex_IsSingleChar(reading) ? reading->name[0] : 0;
    runHandler(Lang_CharHandlerIndex(readingText(*reading)), found);
    if (!code || !Lang_CharHasFlags2(code, Variant::StoreImplies)) return;
    std::string text;
    int pieces = 0;
    for (VariantCursor cursor; Lang_NextCharVariant(code, Variant::StoreImplies, text, pieces, cursor);)
        found.add(text.c_str(), found.lowered());
}
