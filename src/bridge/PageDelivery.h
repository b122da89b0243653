#pragma once

#include "host/HostPage.h"

// Starts a page of the engine and hands its image over. False when the engine refuses it.
bool giveImage(const hostara::BitImage&);
