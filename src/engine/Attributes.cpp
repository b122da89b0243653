#include "engine/Attributes.h"

#include "engine/EngineResult.h"
#include "engine/EngineState.h"

int Att_Set(const AttrEntry& entry, AttrSlot slot, int lockingFlags) {
    if (entry.id == 0) return Result::Ok;
    if (std::holds_alternative<std::monostate>(slot)) return Result::UnknownAttribute;
    if (Eng_GetState(State::Flags) & lockingFlags) return Result::NotNow;
    if (auto text = std::get_if<std::string*>(&slot)) {
        if (entry.length > 0 && entry.pointer)
            (*text)->assign(static_cast<const char*>(entry.pointer), entry.length);
        else
            (*text)->clear();
    } else if (auto number = std::get_if<int*>(&slot)) {
        **number = entry.value;
    } else {
        *std::get<uint32_t*>(slot) = entry.value;
    }
    return Result::Ok;
}
