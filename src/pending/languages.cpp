// Plain answers for what is not built yet around characters, languages and lexicons.

#include "classify/AccentAndDigitChecks.h"
#include "classify/CyrillicCheck.h"
#include "classify/WordVerification.h"

const Network& cyrillicNetwork() {
    static const Network none;
    return none;
}

// The search keeps nothing from run to run.
void Lex_InitPageGuesses() {}
void Lex_ReleasePageGuesses() {}

// The readings stay as they are.
bool Cls_LookalikeCheck(const SChunk*) { return false; }
int Cls_ResolveLookalikes(SChunk*) { return 0; }
bool Cls_DigitContextCheck(const SChunk*) { return false; }
int Cls_ResolveDigit(SChunk*) { return 0; }
