/*
 * Writes the procedures and fonts that the rest of a PostScript document calls by name. The text
 * of procedures must go out first, because the lines for the fonts use its Reencode procedure and
 * its western vector. Changing a name or the order of operands here means changing the code that
 * prints the calls.
 */
#include "output/PagePrinting.h"
#include "output/postscript/PostScriptParts.h"

namespace {

// In FittedShow, a word with 40 points of ink in a box of 50 would need a stretch of 1.25 and gets
// 1.1. The remaining 50 / 1.1 - 40 = 5.45 are shared between its letters, with 1 as the least
// divisor for a single letter. HangFromTop takes the smaller of two factors and ignores it from 1
// up: on paper 612 wide, a page that needs 660 is scaled by 594 / 660 = 0.9 or less. The western
// vector is positional, its first name being code 128.
constexpr std::string_view procedures = R"(%!PS-Adobe-3.0
/F {findfont exch scalefont setfont} bind def

% word right: as wide as the place up to there. Letters grow by a tenth at most, the rest is space between them.
/FittedShow {
  /right exch def /word exch def
  currentpoint pop /left exch def
  gsave word false charpath flattenpath pathbbox grestore
  pop exch pop 1 index sub /ink exch def  left exch sub /bearing exch def
  /box right left sub def
  ink 0 le box 0 le or
  {word show}
  {
    /stretch box ink div dup 1.1 gt {pop 1.1} if def
    gsave
    stretch 1 scale  bearing 0 rmoveto
    box stretch div ink sub word length 1 sub 1 max div 0 word ashow
    grestore box 0 rmoveto
  }
  ifelse
  ( ) show
} bind def

% right bottom: a page that needs so much hangs from the top of the paper, and is made smaller when it reaches into the
% paper's margin
/HangFromTop {
  /bottom exch def /right exch def
  clippath pathbbox newpath /top exch def /side exch def pop pop
  0 top translate
  side 18 sub right div  top 18 sub bottom div
  2 copy gt {exch} if pop
  dup 1 lt {dup scale} {pop} ifelse
} bind def

% vector newname oldname: the font with ASCII, and with the vector's glyphs from 128 on
/Reencode {
  findfont dup length dict begin
  {1 index /FID ne {def} {pop pop} ifelse} forall
  exch /Encoding Encoding 256 array copy def
  Encoding 39 /quotesingle put Encoding 96 /grave put
  128 exch {Encoding 2 index 2 index put pop 1 add} forall pop
  currentdict end definefont pop
} bind def

/western [
/Euro/.notdef/quotesinglbase/florin/quotedblbase/ellipsis/dagger/daggerdbl/circumflex/perthousand
/Scaron/guilsinglleft/OE/.notdef/Zcaron/.notdef/.notdef/quoteleft/quoteright/quotedblleft
/quotedblright/bullet/endash/emdash/tilde/trademark/scaron/guilsinglright/oe/.notdef/zcaron
/Ydieresis/space/exclamdown/cent/sterling/currency/yen/brokenbar/section/dieresis/copyright
/ordfeminine/guillemotleft/logicalnot/hyphen/registered/macron/degree/plusminus/twosuperior
/threesuperior/acute/mu/paragraph/periodcentered/cedilla/onesuperior/ordmasculine/guillemotright
/onequarter/onehalf/threequarters/questiondown/Agrave/Aacute/Acircumflex/Atilde/Adieresis/Aring/AE
/Ccedilla/Egrave/Eacute/Ecircumflex/Edieresis/Igrave/Iacute/Icircumflex/Idieresis/Eth/Ntilde/Ograve
/Oacute/Ocircumflex/Otilde/Odieresis/multiply/Oslash/Ugrave/Uacute/Ucircumflex/Udieresis/Yacute
/Thorn/germandbls/agrave/aacute/acircumflex/atilde/adieresis/aring/ae/ccedilla/egrave/eacute
/ecircumflex/edieresis/igrave/iacute/icircumflex/idieresis/eth/ntilde/ograve/oacute/ocircumflex
/otilde/odieresis/divide/oslash/ugrave/uacute/ucircumflex/udieresis/yacute/thorn/ydieresis
] def
)";

// With /_ in front these are the names that nameOf in PostScriptWords.cpp puts together, including
// the narrow ones, where -Narrow comes right behind Helvetica. A font that is used there but not
// listed here would not be defined under its name.
constexpr std::string_view fonts[] = {"Times-Roman",
                                      "Times-Italic",
                                      "Times-Bold",
                                      "Times-BoldItalic",
                                      "Courier",
                                      "Courier-Oblique",
                                      "Courier-Bold",
                                      "Courier-BoldOblique",
                                      "Helvetica",
                                      "Helvetica-Oblique",
                                      "Helvetica-Bold",
                                      "Helvetica-BoldOblique",
                                      "Helvetica-Narrow",
                                      "Helvetica-Narrow-Oblique",
                                      "Helvetica-Narrow-Bold",
                                      "Helvetica-Narrow-BoldOblique"};

}

void writePostScriptProlog() {
    printItem(procedures);
    for (const std::string_view font : fonts) {
        const std::string name(font);
        // Gives for example: western /_Times-Bold /Times-Bold Reencode. The new name comes before
        // the old one, as Reencode takes the old one from the top of the stack.
        printLine("western /_" + name, '/' + name, "Reencode");
    }
}
