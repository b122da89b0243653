#include "format/PageAnalysis.h"

#include "engine/Interaction.h"
#include "format/AnalysisPolls.h"
#include "format/LineFonts.h"

// No paragraphs, tables or columns are looked for yet: every line stands for itself.
void Fa_AnalysePage(PageContext& page, bool) {
    restartPolls();
    Eng_Interact(Interaction::Progress);
    if (!page.orientation) return;
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next) AssignBlockFont(*block);
    page.paragraphIsClosed = true;
}

void Fa_FreeDocumentLists() {}
