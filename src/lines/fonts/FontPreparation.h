#pragma once

// Derives every font's size, width, style, face and base font from what was measured.
void prepareFonts();
