// Plain answers for what the control of the engine does not do yet.

#include "engine/control/Rulings.h"

std::span<RulingRecord> Eng_GetHorizontalRulings() { return {}; }
std::span<RulingRecord> Eng_GetVerticalRulings() { return {}; }
