#pragma once

struct TextBlockRecord;

// Looks once more at a block's paragraphs for lines that are a table.
void AnalyseBlockRelations(TextBlockRecord&);
