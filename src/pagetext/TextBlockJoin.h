#pragma once

// Making one text block of two that continue each other, downwards or line by line.

struct PageContext;

// Lines that stand side by side become one; the second block goes. False: a block is not there, is light on dark, or
// its lines lie in no order with those of the other, and nothing has changed. The lines must not be relative yet.
bool Zone_JoinTextBlocks(PageContext&, int firstBlock, int secondBlock);
