#pragma once

// The recognition module: three functions that a host calls. While one runs, calls from the progress callback or
// another thread answer PageFailed and do nothing.

#include "bridge/ProgressCallback.h"
#include "host/HostPage.h"
#include "host/LetterContainer.h"
#include "host/WordChecker.h"

#include <cstdint>

namespace HostResult {
enum : uint32_t {
    Ok = 0,
    Cancelled = 0x8004c405,  // the progress callback asked for it
    NotStarted = 0x8004c40b, // no memory, or no sound "charsettable.chr" in the data directory
    PageFailed = 0x8004c40d, // the page was not read or its text not written
    // The engine was shut down and the next page starts it anew. After a processor fault in the module this is the
    // answer to every later call: memory may be broken.
    Fault = 0x8004c40e,
    NoLanguages = 0x8004c414, // a knowledge file is missing or damaged
    NoPage = 0x8004c802
};
}

#define QUORVEX_EXPORT extern "C" __attribute__((visibility("default")))

// Starts the engine. QuorvexRec does it by itself.
QUORVEX_EXPORT uint32_t QuorvexInit();

// Reads a page and adds its letters to `letters`, or some of them when it fails while they are added. A page without
// zones for this module gives none and succeeds. A guess replaces a resolution of 1 to 49 dpi, one across that is over
// five times that down or the other way round, and that of a screen (up to 144 dpi) on a page full of far larger print.
// Of languages with different letters, as Polish and Russian, only one keeps its own; the log names the others. English
// goes with all. `words` may be null; every word then counts as confirmed. `progress` may be null. `isDotMatrix` and
// `tradeoff` have no effect.
QUORVEX_EXPORT uint32_t QuorvexRec(hostara::Page* page, hostara::WordChecker* words, ProgressCallback progress,
                                   void* context, hostara::LetterContainer* letters, int isDotMatrix, int tradeoff);

// Ends the engine. Unloading the library does it too.
QUORVEX_EXPORT uint32_t QuorvexQuit();
