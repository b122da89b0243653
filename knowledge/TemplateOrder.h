// The order in which a character's templates stand in the shape file.
#pragma once

#include "TemplateMaker.h"

namespace maker {

// Puts like templates of a character side by side. The engine passes over PatternGroups::groupSize of them at once when
// what they have in common is too far from a picture. The characters keep their order.
void putAlikeTogether(std::vector<Template>&);

}
