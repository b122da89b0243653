#pragma once

// What every PostScript document begins with. Later text relies on it:
//   530 780 HangFromTop          makes the upper left corner of the paper the origin; the page needs so many points
//   12 /_Times-Bold F            chooses a font with the Western code page, by size and name
//   (word) 120 FittedShow        shows a word up to that place across
void writePostScriptProlog();
