/*
 * Carries what earlier records have set up over to the later ones. One state object goes by
 * reference through all the receive overloads, so the order in which records arrive matters. The
 * struct frees nothing that its pointers refer to.
 */
#pragma once

// What the receiver remembers from one record to the next.

#include "engine/EngineErrors.h"
#include "output/records/PageRecord.h"
#include "pagetext/PageTextModel.h"

#include <map>

namespace ReceiverError {
enum { OutOfPlace = 12, BadHeader = 17 };
}

struct ObjectSlot {
    TextBlockRecord* block;
    PageLine* line;
    int font, zoneId; // in effect
};

struct ReceiverState {
    TextBlockRecord* block = nullptr;
    PageLine* line = nullptr;
    ZoneRecord* grid = nullptr;
    int object = 0;
    int confidence = -1;
    Box characterBox{.left = -1, .top = -1, .right = -1, .bottom = -1}, leaderBox{};
    bool underline = false;
    // A handle has one slot at most. Block, line, font and zone are kept together in it, so that
    // they can be taken up again as one.
    std::map<int, ObjectSlot> slots; // by object handle
    int fontBase = 0;                // the fonts of a second header follow those of the first
};

// The caller passes the condition that its record needs; the engine error is raised when that
// condition is false.
inline void requirePlace(bool isRight) {
    if (!isRight) Eng_RaiseError(ReceiverError::OutOfPlace);
}

// Records of lines and words
void receive(ReceiverState&, const Record::LineStart&);
void receive(ReceiverState&, const Record::LineEnd&);
void receive(ReceiverState&, const Record::DropCapital&);
void receive(ReceiverState&, const Record::Space&);
void receive(ReceiverState&, const Record::Leader&);
void receive(ReceiverState&, const Record::WordBox&);
void receive(ReceiverState&, const Record::WordKind&);
void receive(ReceiverState&, const Record::WordConfidence&);
void receive(ReceiverState&, const Record::BlockStart&);
void receive(ReceiverState&, const Record::InGrid&);
void receive(ReceiverState&, const Record::FontChange&);
void receive(ReceiverState&, const Record::Confidence&);
void receive(ReceiverState&, const Record::CharacterBox&);
void receive(ReceiverState&, const Record::UnreadCharacter&);
void receive(ReceiverState&, const Record::Marker&);
