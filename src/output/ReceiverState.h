#pragma once

// What the receiver remembers from one record to the next.

#include "engine/EngineErrors.h"
#include "output/PageRecord.h"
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
    Rect characterBox{-1, -1, -1, -1}, leaderBox{};
    bool underline = false;
    std::map<int, ObjectSlot> slots; // by object handle
    int fontBase = 0;                // the fonts of a second header follow those of the first
};

class RecordFields {
public:
    explicit RecordFields(const PageRecord& record) : fields(record.fields) {}
    int number(size_t i) const { return std::get<int>(fields.at(i)); }
    uint8_t byte(size_t i) const { return std::get<uint8_t>(fields.at(i)); }
    const std::string& text(size_t i) const { return std::get<std::string>(fields.at(i)); }
    size_t count() const { return fields.size(); }

private:
    const std::vector<PageField>& fields;
};

inline void requirePlace(bool isRight) {
    if (!isRight) Eng_RaiseError(ReceiverError::OutOfPlace);
}

// Records of lines and words. False: the letter names none.
bool receiveLineRecord(ReceiverState&, uint8_t letter, const RecordFields&);
