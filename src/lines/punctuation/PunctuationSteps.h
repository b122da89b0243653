#pragma once

// The steps that put the marks of a finished line right. Its words have one reading for each chunk, or none, and their
// images are released.

#include "text/TextLine.h"
#include "text/WordChunk.h"

// A small ring, a slash and a second ring become a percent sign.
void Ln_MakePercentSigns(WordChunk&);

// The points of a slanted colon or semicolon don't stand one over the other.
void Ln_MakeSlantedColons(WordChunk&);

// Gives quotation marks the opening and closing forms of the language, and makes one character of a double mark whose
// strokes were read one by one.
void Ln_NormaliseQuotes(WordChunk&);

// Tells hyphens from short and long dashes; hyphens that touch are a long one.
void Ln_MergeDashes(WordChunk&);

// The hyphen of a word that goes on in the next line becomes a soft one.
void Ln_SoftenLineEndHyphen(TextLine&);

// Finds the stroke under a word and marks all words above it.
void Ln_MarkUnderlinedWord(WordChunk&);

// Strokes that fill the gap between words are underscores.
void Ln_MakeUnderscoreWords(TextLine&);

// Words of nothing but signs at a line's start say nothing of a drop capital: they look like the word after them.
void Ln_LeadingSymbolRunFont(TextLine&);

// A drop capital begins the next word if it is none itself, or stands as near as a letter does.
void Ln_JoinDropCapital(TextLine&);

// The commas of typewriters have long tails: their round marks are stops.
void Ln_SettleTypewrittenStops(TextLine&);

// A comma that hangs hardly lower than a stop is told by the stop before it, as in "Corp.,".
void Ln_FindCommas(WordChunk&);

// Most Cyrillic capitals are only taller than their small letters. The few of other shapes tell how tall, and words of
// that height are all capitals.
void Ln_ReadCyrillicCapitals(TextLine&);

// 3 looks like З, which stands by itself only among initials: "3 мая, 3-й дом", but "А. З. Манфред".
void Ln_ReadCyrillicThrees(TextLine&);

// Words of letters that Latin shares with the page's own alphabet are of the one in which they are known, or of that of
// the words beside them.
void Ln_SettleSharedLetters(TextLine&);

// A raised digit behind a unit is a sign of its own, which plain text can show, too: "12 m²".
void Ln_ReadPowers(TextLine&);

// Neither reader knows ‰ and №: they come as % and N, with or without their last ring. Many a ÷ comes as +.
void Ln_ReadSignsWithRings(WordChunk&);

// "1'234.50", as the Swiss write it: proofreading takes the mark for a slash or a star, which reach lower.
void Ln_ReadMarksOfThousands(WordChunk&);

// Whether it is a ď, ť or ľ of the page's language. Proofreading takes their hooks for apostrophes, which join them
// again.
bool hasHook(const SChunk&);
void Ln_JoinHooks(WordChunk&);

// So are the raised o and a of Spanish, Portuguese and Italian: "1.º", "2ª".
void Ln_ReadOrdinals(TextLine&);

// Letters are compared with ¼ and ½ only, and other fractions look like them or like a percent sign. Eighths come as
// figures: "1 5/8".
void Ln_ReadFractions(TextLine&);

// Parts words at spaces that are seen only now that all of the line is read.
void Ln_PartFinishedWords(TextLine&);
// White beside a thin 1 passes for a blank, as in "821-1 1/2013", and so does that behind an underscore.
void Ln_JoinTornWords(TextLine&);
// A comma has as much white behind it in "544, 547" as in words, and less in "7,394", or much before it, too, if typed.
void Ln_SettleNumberCommas(TextLine&);
// Whether two figures that follow each other stand as far apart as if there were a space between them.
bool areOfTwoNumbers(const SChunk& left, const SChunk& right);
// Joins the letters of a known word that is stressed by white between them: "C H A P T E R".
void Ln_JoinSpacedLetters(TextLine&);
