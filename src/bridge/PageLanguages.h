#pragma once

// Gives the engine the languages of a page.

#include "host/CodePages.h"
#include "host/HostPage.h"

#include <optional>
#include <utility>

// What the engine was last given. The files stay loaded while the next page asks for the same.
struct PageLanguages {
    int codePage = hostara::CodePage::Western;
    int charSetSpec = 1;
};
const PageLanguages& pageLanguages();

// All zones to come of the engine's page are read in these.
void setLanguagesOfZones();

// Two languages of the page, by the host's numbers, that can't be read together: the first one has letters that the
// script of the other lacks. English goes with all others.
std::optional<std::pair<int, int>> languagesApart(const hostara::Page& page);

// Loads the shape file of the page's script and, with spelling on, the files of its languages, but of none that has
// letters which the script lacks: the log names these. False when one is missing or damaged; the next page then tries
// again.
bool QVX_SetUpLanguages(const hostara::Page& page);

// The file that was missing or damaged when that last answered false, and a language of the page that needs it.
struct UnreadKnowledge {
    const char* file = "";
    int language = 0;
};
const UnreadKnowledge& unreadKnowledge();

// The next page loads its languages anew.
void forgetLanguages();
