#pragma once

struct BlockEntry;

// A paragraph that goes on with a list gets its label, and the description of the list's paragraphs.
void Fa_JoinLabelledParagraph(BlockEntry&);
