#include "bridge/LanguageTable.h"

#include "host/CodePages.h"

using namespace hostara;

namespace {

enum { latin1, latin2, turkish, baltic, greek, cyrillic }; // places in the list of scripts

constexpr Script allScripts[] = {{"latin1.shp", CodePage::Western},  {"latin2.shp", CodePage::Central},
                                 {"turkish.shp", CodePage::Turkish}, {"baltic.shp", CodePage::Baltic},
                                 {"greek.shp", CodePage::Greek},     {"cyrillic.shp", CodePage::Cyrillic}};

// Host language, file, script, engine language.
constexpr LanguageRow allLanguages[] = {
    {0, "english.lng", latin1, 1},    {1, "german.lng", latin1, 2},      {2, "french.lng", latin1, 3},
    {10, "spanish.lng", latin1, 4},   {13, "italian.lng", latin1, 5},    {3, "dutch.lng", latin1, 6},
    {5, "swedish.lng", latin1, 7},    {4, "norsk.lng", latin1, 8},       {6, "finnish.lng", latin1, 9},
    {7, "danish.lng", latin1, 10},    {9, "port.lng", latin1, 11},       {45, "port.lng", latin1, 11},
    {11, nullptr, latin1, 37},        {39, nullptr, latin1, 50},         {40, nullptr, latin1, 52},
    {41, nullptr, latin1, 53},        {44, nullptr, latin1, 54},         {52, nullptr, latin1, 57},
    {55, nullptr, latin1, 59},        {56, nullptr, latin1, 60},         {57, nullptr, latin1, 60},
    {12, nullptr, latin1, 61},        {51, nullptr, latin1, 62},         {8, nullptr, latin1, 64},
    {63, nullptr, latin1, 65},        {71, nullptr, latin1, 67},         {75, nullptr, latin1, 72},
    {87, nullptr, latin1, 73},        {105, nullptr, latin1, 78},        {108, nullptr, latin1, 79},
    {113, nullptr, latin1, 81},       {54, nullptr, latin1, 82},         {118, nullptr, latin1, 83},
    {16, "polish.lng", latin2, 32},   {17, "czech.lng", latin2, 33},     {19, "hungar.lng", latin2, 34},
    {22, nullptr, latin2, 40},        {23, nullptr, latin2, 51},         {21, nullptr, latin2, 56},
    {114, nullptr, latin2, 70},       {18, nullptr, latin2, 76},         {20, nullptr, latin2, 77},
    {24, "turkish.lng", turkish, 35}, {70, nullptr, turkish, 66},        {15, "greek.lng", greek, 36},
    {25, nullptr, baltic, 49},        {61, nullptr, baltic, 63},         {26, nullptr, baltic, 68},
    {27, nullptr, baltic, 69},        {36, "russian.lng", cyrillic, 13}, {35, nullptr, cyrillic, 38},
    {34, nullptr, cyrillic, 39},      {33, nullptr, cyrillic, 55},       {31, nullptr, cyrillic, 71},
    {30, nullptr, cyrillic, 74},
};

}

std::span<const Script> scripts() { return allScripts; }
std::span<const LanguageRow> languageTable() { return allLanguages; }

bool isReadIn(int script, const LanguageRow& language) {
    constexpr int english = 0, german = 1;
    if (script == language.script || language.hostLanguage == english) return true;
    if (language.script != latin1) return false;
    if (language.hostLanguage == german) return script == latin2 || script == turkish || script == baltic;
    return script == turkish && language.file; // only Icelandic letters gave way to Turkish ones
}
