#pragma once

// The script ./recognise leaves it to the program to see whether it is still up to date: one more process for that
// would add a tenth to the time of a page.

// The script says in QUORVEX_BUILT which targets it built last; their stamp lies beside the program. Where a source is
// newer, the stamp is removed and this process becomes the script again, which then builds; who may not write there is
// told so, and goes on with the program as it is. Without the variable nothing is done.
void backToScriptIfOutdated(char** arguments);
