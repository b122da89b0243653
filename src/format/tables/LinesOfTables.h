#pragma once

struct TextBlockRecord;

// The block's tables join the document's. Afterwards every line is written once: by a set or as text.
void FinishBlockRelations(TextBlockRecord&);
