#pragma once

// The records that stand before the text of a page: document, page, zones and regions.

void EmitTavoHeader();
void sendPageStart();
void sendGrid(int handle); // of a table
