#pragma once

// Turns the page record stream into the page text model.

#include "output/records/PageRecord.h"

// A record out of place or with a bad value is a fatal error and changes nothing.
int ReceiveTavoRecord(const PageRecord&); // 0, or one of these:
namespace Received {
enum { PageEnd = -2, DataEnd = -3 };
}

// A character of the current line. Blanks are no characters. It takes the last box and confidence that were sent.
void Out_AddChar(uint8_t code);

void Out_ResetReceiver(); // a session starts or ends
bool Out_HasHeader();     // since then
bool Out_IsPageOpen();
