#pragma once

// Which calls the engine takes in its present state, and the border at which a fatal error becomes a result code.

#include "engine/EngineErrors.h"

#include <new>

namespace Api {
enum {
    LoadKnowledge = 1,
    Interrupt = 6,
    EndPage = 7,
    EndSession = 8,
    PageText = 16,
    Shutdown = 24,
    ReadPageImage = 31,
    CreatePageRegion = 33,
    ProcessPageImage = 36,
    Recognize = 38,
    SetPage = 42,
    PrepareRecognize = 44,
    UnloadLanguages = 47,
    DeleteRegions = 49,
    CreateRegion = 51,
    SetParameters = 52,
    Startup = 53,
    StartSession = 54
};
}

int Eng_CheckApi(int api); // Result::Ok or Result::NotNow
int Eng_RefusedCalls();    // since the start of the process

int Eng_ResultOfFatalError(const EngineFatalError&);

// Runs the body of an engine call. Once it was left by a fatal error, the engine refuses all calls until its shutdown.
template<class Body> int insideBorder(Body body) {
    try {
        try {
            return body();
        } catch (const std::bad_alloc&) {
            Eng_RaiseOutOfMemory();
        }
    } catch (const EngineFatalError& error) {
        return Eng_ResultOfFatalError(error);
    }
}

template<class Body> int guardedCall(int api, Body body) {
    if (const int refusal = Eng_CheckApi(api)) return refusal;
    return insideBorder(body);
}
