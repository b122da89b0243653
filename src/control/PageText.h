#pragma once

// The recognised page on its way out.

// Drops the text. While it is being prepared or written, that ends at the next block.
void Eng_RequestPageTextAbort();
void Eng_DropPageTextOutput();
