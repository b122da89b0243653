#pragma once

// The recognised page on its way out.

// A new run makes the text of the last one worthless. While it is being written, writing ends at the next chance.
void Eng_RequestPageTextAbort();
void Eng_DropPageTextOutput();
