#pragma once

// Write the page text model into the output text, each in its own format. Without a selection the whole page.

#include "output/BlockSelection.h"
#include "pagetext/PageTextModel.h"

#include <span>

using PageWriter = void(PageContext&, std::span<const BlockSelection>);

PageWriter Tavo_WritePage, Tavo_WritePageShort; // tagged page text
PageWriter Txt_WritePage, Html_WritePage, Ps_WritePage, Pdf_WritePage;

int Out_Format(); // the format that is being written, as asked for
void Out_SetFormat(int format);
