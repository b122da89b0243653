#pragma once

// Turns the tagged page text of a page into the host's letters.

#include "host/HostPage.h"
#include "host/LetterContainer.h"

#include <string_view>

// codePage is the host's number of the code page of the text. False when the page is none; then nothing is added.
bool ParseTAVO(std::string_view text, int codePage, hostara::Page* hostPage, hostara::LetterContainer& letters);
