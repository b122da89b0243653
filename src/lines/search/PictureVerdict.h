#pragma once

// Between readings that are about equally good, a letter is the one that looks like it elsewhere on the page.

#include "lines/search/LetterPictures.h"
#include "text/WordChunk.h"

// Lexicons and neighbours have had their say: they know neither "office1" nor "Ilford".
void Wd_ReadByPictures(WordChunk&, const LetterPictures&);
