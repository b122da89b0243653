#pragma once

// The module doesn't show this, the library quorvex_documents does.

#include "bridge/Quorvex.h"

// Like QuorvexRec, but the zones are those that the engine finds, in reading order: Letter::zone counts them from 1 on.
// Zones of the host don't count. Any resolution below 50 dpi is guessed. The page is turned upright first, its image
// with it; the letters have their places on that.
[[gnu::visibility("default")]] uint32_t readWholePage(hostara::Page&, hostara::WordChecker*, ProgressCallback,
                                                      void* context, hostara::LetterContainer&);
