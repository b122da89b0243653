#pragma once

// How numbered settings are stored: parameters, start-up options and the attributes of page objects alike.

#include "engine/AttrEntry.h"

#include <cstdint>
#include <string>
#include <variant>

// Where a setting stands; nothing for an unknown number
using AttrSlot = std::variant<std::monostate, int*, uint32_t*, std::string*>;

// Refused with Result::NotNow while the engine state has one of the locking flags. A text without length or pointer
// empties the slot. Number 0 is no setting: accepted, nothing done.
int Att_Set(const AttrEntry&, AttrSlot, int lockingFlags);
