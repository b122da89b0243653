#pragma once

// Paragraphs that share their right edge and stand deeper than the one before them.

#include "output/tagged/TaggedBlockWriter.h"

// Opens a group with the paragraph when it begins one.
void Out_ParagraphGroupTest(TaggedPage&, const PpdRecord&);
// Closes the group unless the paragraph after the entry belongs to it.
void continueParagraphGroup(TaggedPage&, const BlockEntry&, const TextBlockRecord&);
void closeParagraphGroup(TaggedPage&);
