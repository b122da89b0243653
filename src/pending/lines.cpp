// Steps of lines that are not built yet. They leave words as they are; each pass counts as done, so that a word goes
// on.

#include "engine/control/EngineState.h"
#include "lines/FontRecords.h"
#include "lines/LaterPasses.h"
#include "lines/TemplateStore.h"


// A word is finished once everything is done; without a lexicon none can be asked for more.
bool Wd_PassReRead(WordChunk*& word, int) {
    constexpr uint32_t allDone =
        Pass::Chunked | Pass::LexiconDone | Pass::ZonesDone | Pass::FontDone | Pass::CorrectionsDone;
    if (!word->schunks) return false;
    if (word->passFlags & Pass::Settled) return true;
    if ((word->passFlags & allDone) != allDone) return false;
    return word->passFlags & Pass::InLexicon || word->wordFlags & Word::Leader || !Eng_GetState(State::HasLexicon);
}



int Mpd_CheckCharacter(SChunk&, const WordChunk&, int, int) { return 0; }
void Mpd_FreeTemplate(MpdTemplate*) {}
uint32_t Mpd_Stamp() { return 0; }
int Mpd_RegisterPools() { return 0; }
bool Mpd_SelectStore(int, int, int) { return true; }
void Mpd_EndPage() { Font_SaveRecords(); }
void Mpd_ReleasePage() { Font_RestoreRecords(); }
void Mpd_EndSession() { Font_ClearTables(); }
