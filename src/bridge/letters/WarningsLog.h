#pragma once

// What was odd in a page text. Open while one is read and the setting names a file.

void openWarningsLog();
void closeWarningsLog();
void tavoWarning(const char* format, ...) __attribute__((format(printf, 1, 2)));
