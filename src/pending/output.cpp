// No page text is made yet: recognised words are dropped, every format is empty.

#include "format/PageAnalysis.h"
#include "lines/Lines.h"
#include "output/OutputText.h"
#include "output/PageRecords.h"
#include "output/PageWriters.h"

PageContext& Out_PageModel() {
    static PageContext page{};
    return page;
}
void Out_ResetPageModel() {}
void Out_ClearPageOpen() {}
void Out_InitReceiver() {}
void Out_StartEmitter() {}
void Out_ResetEmitter() {}
void Out_ResetPageEmitter() {}
int Out_EmitPageRecords() { return LineDriver::Finished; }
void Out_FreeObjectBuffers() {}

void Tavo_WritePage(PageContext&, std::span<const BlockSelection>) {}
void Tavo_WritePageShort(PageContext&, std::span<const BlockSelection>) {}
void Txt_WritePage(PageContext&, std::span<const BlockSelection>) {}
void Html_WritePage(PageContext&, std::span<const BlockSelection>) {}
void Ps_WritePage(PageContext&, std::span<const BlockSelection>) {}
void Pdf_WritePage(PageContext&, std::span<const BlockSelection>) {}
int Out_Format() { return 1; }
void Out_SetFormat(int) {}

std::string_view Out_Text() { return {}; }
void Out_DropText() {}

void Fa_AnalysePage(PageContext&, bool) {}
void Fa_FreeDocumentLists() {}
