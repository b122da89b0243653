#pragma once

// Gives the engine the languages of a page.

#include "host/CodePages.h"
#include "host/HostPage.h"

#include <span>

// What the engine was last given. The files stay loaded while the next page asks for the same.
struct PageLanguages {
    int codePage = hostara::CodePage::Western;
    int charSetSpec = 1;
};
const PageLanguages& pageLanguages();

// Loads the shape file of the page's script and, with spelling on, the files of its languages. False when one is
// missing or damaged; the next page then tries again.
bool QVX_SetUpLanguages(const hostara::Page& page);

// The next page loads its languages anew.
void forgetLanguages();
