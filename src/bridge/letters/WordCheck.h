#pragma once

// Looks up the words of a page in the host's dictionaries and marks their letters with the result.

#include "host/LetterContainer.h"
#include "host/WordChecker.h"

// Without a checker every word counts as confirmed.
void checkWords(const hostara::Page& page, hostara::WordChecker* checker, hostara::LetterContainer& letters);
