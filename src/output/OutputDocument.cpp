/*
 * Keeps the session's single document record and the format number, which starts as
 * OutputFormat::TaggedText.
 */
#include "output/OutputDocument.h"

#include "output/PageWriters.h"

namespace {

OutputDocument document;
int currentFormat = 1;

} // namespace

OutputDocument& Out_Document() { return document; }

int Out_Format() { return currentFormat; }
void Out_SetFormat(int format) { currentFormat = format; }
