#pragma once

// The steps that find the format of a read page; PageFormatAnalysis.cpp has their order.

#include "pagetext/PageTextModel.h"

// A font may have been found several times, as few letters are measured poorly. Those that look alike become one.
void MergeFontChanges(PageContext&);

// Words of a letter or two take the style of those around them, and a bullet the font of its text.
void styleShortWords(PageContext&, TextBlockRecord&);

// Sets each line's main and largest font, and whether it is bold, italic or underlined throughout.
void AssignBlockFont(TextBlockRecord&);

// Characters from first to last in that font, which must be in effect at the first. `changes` are those behind it.
int Fa_CharsInFont(const TextChange* changes, int first, int last, int font);

// Drops signs that stand alone beside the block's text: dirt that passed for a dash or a stroke.
void Fa_CleanLines(TextBlockRecord&);

// Each block's text frame, from its lines. A block without text has that of its box.
void Fa_MeasureTextBlocks(PageContext&);

// The same, and the extents of the page. Then the positions in lines and gaps count from the block's origin. Once for a
// page.
void PrepareTextBlock(PageContext&);

// Marks the lines beside pictures, other blocks and drop capitals, and those above and below one that parts the block.
// Positions are the page's.
void Fa_MarkIntrusions(PageContext&);

// Moves lines beside a box on their left to the block's edge, as if it were not there. Their textLeft stays.
void moveLinesBesideBoxes(TextBlockRecord&);

// Blocks that follow each other down a column become one, when the caller wishes it (Param::JoinBlocks). The
// blocks' frames are measured, their lines not relative yet.
void Fa_JoinColumnBlocks(PageContext&);
// The columns of a set become as narrow as their text.
void Fa_UpdateColumnBounds(PageContext&);

// Looks once more at a block's paragraphs for lines that are a table.
void AnalyseBlockRelations(TextBlockRecord&);

// The block's tables join the document's. Afterwards every line is written once: by a set or as text.
void FinishBlockRelations(TextBlockRecord&);
