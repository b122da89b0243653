#pragma once

#include "host/HostPage.h"
#include "imaging/rects/RectList.h"

// Starts a page of the engine and hands its image over. False when the engine refuses it. The height of capitals tells
// how far the engine may reduce the page; 0: not known.
bool giveImage(const hostara::BitImage&, int letterHeight = 0);

// Makes an engine region of every zone that this module is to read. Gives their number, or a Result below 0 when one is
// refused.
int SetRegionIntoQuorvex(const hostara::Page& page);

// Another zone of text, read in this place. What had it or came later moves back by one. Gives its handle.
int addZone(const RectList&, int order);
