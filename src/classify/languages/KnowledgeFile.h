#pragma once

#include "classify/templates/KnowledgeReader.h"

// A shape file holds what the engine knows of a script's letter shapes, a language file a language's letters and words.
// Both are a header and lettered sections in any order; reading ends with the last section that the file must have.
// A file that fails leaves nothing behind, so the right one can follow at once.

// 0, or a KnowledgeError, or the refusal of the engine's state. One shape file at a time.
int Lang_LoadShapeFile(const IoCallbacks& stream);
// The language's number (above 0), or a negative code as above.
int Lang_LoadLanguageFile(const IoCallbacks& stream);

// The readers of the sections; each answers 0 or a KnowledgeError. Language 0 is the shape file.
int Kf_LoadSectionF(int language, KnowledgeReader& reader);
int Kf_LoadSectionN(KnowledgeReader& reader);
int Kf_LoadSectionQ(KnowledgeReader& reader);
int Kf_LoadSectionS(int language, int codePage, KnowledgeReader& reader);
int Kf_LoadSectionT(KnowledgeReader& reader);

// Let go of what sections n and t brought.
void Nn_FreeSectionN();
void Kf_FreeSectionT();
