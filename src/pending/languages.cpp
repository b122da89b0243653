// Character tables, languages and lexicons: not loaded, not found, nothing to add.

#include "classify/AccentAndDigitChecks.h"
#include "classify/BhCheck.h"
#include "classify/CharLookups.h"
#include "classify/CharTables.h"
#include "classify/CharsetTableFile.h"
#include "classify/CyrillicCheck.h"
#include "classify/KnowledgeFile.h"
#include "classify/LanguageSets.h"
#include "classify/LexiconConstants.h"
#include "classify/ShapeHandlers.h"
#include "classify/VerticalPosition.h"
#include "classify/WordVerification.h"
#include "lines/WordChunk.h"

int Lang_LoadShapeFile(const IoCallbacks&) { return KnowledgeError::BadFile; }
int Lang_LoadLanguageFile(const IoCallbacks&) { return KnowledgeError::BadFile; }
int Lang_ReadCharsetTable(const IoCallbacks&) { return -1100; }
int Lang_Startup() { return 0; }
void Lang_Shutdown() {}
int Lang_UnloadLanguages() { return 0; }
int Lang_RegisterZoneCharFilter(std::span<const uint8_t>) { return 0; }
int Lang_RegisterLanguageSet(std::span<const int>) { return 0; }
int Lang_RegisterCharSetSpec(std::span<const SpecEntry>, int) { return 1; }
int Lang_GetZoneLanguages(int, std::vector<int>&) { return KnowledgeError::BadFile; }
void Lang_SelectRegionCharSet(const WordChunk*) {}
void Lang_ResetActiveRegion() {}
void Lang_BuildCharTables() {}
const LexiconConstants& Lang_LexiconConstants() {
    static const LexiconConstants none{};
    return none;
}

ActiveChar activeChars[CharCode::Count];
int Lang_CharHandlerIndex(const char*) { return 0; }
const ConfusionEntry* Lang_FindConfusionEntry(int) { return nullptr; }
bool Lang_GetLookAlikeSwitch() { return false; }
bool Lang_GetTableSwitch() { return false; }
bool Lang_GroupPositionInUse(int) { return false; }
std::span<const uint8_t> Lang_GetSubstitutes() { return {}; }
std::span<const std::array<uint8_t, 3>> Lang_GetSplitPairs() { return {}; }
bool Lang_NextCharVariant(int, uint32_t, std::string&, int&, VariantCursor&) { return false; }
int Lang_CharFirstVariantChar(int) { return 0; }
int Wd_HeightClassOfString(const char*) { return 128; }
int Wd_ShapeClassOfString(const char*) { return 8; }

void Lex_InitPageGuesses() {}
void Lex_ReleasePageGuesses() {}
void Lex_PassWordCheck(WordChunk*& word, int) { word->passFlags |= Pass::LexiconDone; }
uint32_t Lex_CheckWordCopy(const WordChunk*, int, int*, uint32_t*, uint32_t*) { return 0; }
uint32_t Lex_FindWordInLexicons(const WordChunk*) { return 0; }

bool Cls_LookalikeCheck(const SChunk*) { return false; }
int Cls_ResolveLookalikes(SChunk*) { return 0; }
bool Cls_DigitContextCheck(const SChunk*) { return false; }
int Cls_ResolveDigit(SChunk*) { return 0; }
int Cls_CheckCyrillic(SChunk*) { return 0; }
void Cls_FreeCyrillicNet() {}
int Cls_ResolveBh(SChunk*) { return 0; }
void Cls_ShapeHandlers(SChunk*, Guess*, int, int) {}
bool Cls_CheckVerticalPosition(const LineZoneView&, SChunk*) { return true; }
void Cls_FixDottedI(WordChunk*, const LineZoneView&) {}
