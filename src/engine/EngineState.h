#pragma once

// The engine state: its flags and the values that a run leaves behind.

namespace Engine {
enum {
    Ready = 0x1,
    Session = 0x2,
    Stop = 0x4,
    DropText = 0x8,
    PageSet = 0x10,
    ReadingImage = 0x20,
    Prepared = 0x40,
    Recognising = 0x80,
    PageRun = 0x100,
    WritingText = 0x200,
    RegionWork = 0x400,
    HasLanguages = 0x800,
    HasImage = 0x10000,
    TextPrepared = 0x200000,
    PreparingText = 0x400000,
    LayoutValid = 0x800000,
    Failed = 0x1000000,
    HasCharsets = 0x2000000
};
}

enum class State {
    Flags = 1,
    WordsTaken,
    WordsFinished,
    Characters,
    SureCharacters,
    Progress, // of reading the page's words, in percent
    Sequence,
    ObjectAlone, // the region that is read only to see what it holds
    Orientation,
    SkewMeasured,
    SkewToCorrect,
    SkewConfidence,
    SkewApplied,
    TurnedVote,
    Inverted,
    FatalCode = 18,
    OutlineForm = 22,
    CodePage,
    HasLexicon,
    Fonts = 28,
    Templates,
    RunClass, // see pipeline/wholepage/RunClass.h
    SolidCharacters
};

// Values of State::Orientation; 0 is unknown
namespace PageOrientation {
enum { OnItsSide = -1, Upright = 1 };
}

// Values of State::TurnedVote: what the letters say
namespace LettersStand {
enum { UpsideDown = -2, Undecided = 0, Upright = 2 };
}

constexpr int solidCharactersOfText = 2; // noise hardly ever has as many

int Eng_GetState(State);
// Counters grow by the value and start again at 0. Progress keeps the highest value since 0. All others store it.
// Flags have the two functions below.
int Eng_SetState(State, int value);
inline void Eng_Count(State counter, int more) { Eng_SetState(counter, more); }
void Eng_SetFlags(int flags);
void Eng_ClearFlags(int flags);
void Eng_ResetState();
bool Eng_StopRequested();
