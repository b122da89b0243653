#pragma once

// Lets the host's dictionaries mend single wrong letters of a word while the page is read.

#include "host/WordChecker.h"

class WordSearchPartner {
public:
    // Without dictionaries nobody is asked.
    WordSearchPartner(const hostara::Page&, hostara::WordChecker*);
    ~WordSearchPartner();
    WordSearchPartner(const WordSearchPartner&) = delete;
    WordSearchPartner& operator=(const WordSearchPartner&) = delete;
};
