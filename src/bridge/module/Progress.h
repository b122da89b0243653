#pragma once

// Tells the host how far a page is and takes its wish to stop.

#include "bridge/ProgressCallback.h"
#include "engine/Interaction.h"

enum class ProgressPhase { BeforeRecognition, Recognition, WritingText };

void startProgress(ProgressCallback callback, void* context); // tells 0 percent
void enterPhase(ProgressPhase phase);
void finishProgress(); // tells 100 percent

// Whether recognition ends as soon as the letters say that the page is upside down
void endWhenUpsideDown(bool);
bool isUpsideDown();

void C_interact(Interaction); // takes the engine's reports

// The host's wish to stop on this page. The engine can not take it before recognition is prepared.
bool hostWantsStop();
