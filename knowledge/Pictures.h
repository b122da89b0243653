// Which characters look alike once they are scaled to one size.
#pragma once

#include "CodePage.h"

#include <vector>

namespace maker {

// The characters of a script that share one picture, the one first under whose code it is learnt.
const std::vector<std::u32string>& sharedPictures(Script);
// The character under whose code a letter's picture is learnt; mostly the letter itself.
char32_t pictureOf(Script, char32_t letter);

}
