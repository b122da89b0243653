#pragma once

// Recognised words become records, records become the page text model. Here is what starts, runs and resets that.

#include "output/records/InsertedWords.h"
#include "pagetext/PageTextModel.h"

void Out_ResetPageModel(); // empties it and forgets an open page
void Out_ClearPageOpen();
void Out_SetWriteMode(); // the lines may be written once more

void Out_InitReceiver();     // the engine starts
void Out_StartEmitter();     // a session starts
void Out_ResetEmitter();     // a session ends
void Out_ResetPageEmitter(); // closes an open page; the page text is no longer prepared

// Takes the recognised lines of the run into the model, until there are no more or a stop was requested.
void Out_EmitPageRecords(std::vector<InsertedWord> = {});
void Out_FreeObjectBuffers(); // what a run kept for each object
