#pragma once

// The languages that the engine has, by the host's language numbers.

#include <span>

struct Script {
    const char* shapeFile;
    int codePage; // the host's number
};

struct LanguageRow {
    int hostLanguage;
    const char* file; // null: the engine knows only its letters
    int script;       // index into scripts()
    int engineLanguage;
};

std::span<const Script> scripts();
std::span<const LanguageRow> languageTable();
// Whether the script has all letters of the language, and by the codes that the language's file gives them.
bool isReadIn(int script, const LanguageRow& language);
