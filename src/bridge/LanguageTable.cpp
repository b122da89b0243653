#include "bridge/LanguageTable.h"

#include "host/CodePages.h"

using namespace hostara;

namespace {

constexpr Script allScripts[] = {{"latin1.shp", CodePage::Western},  {"latin2.shp", CodePage::Central},
                                 {"turkish.shp", CodePage::Turkish}, {"baltic.shp", CodePage::Baltic},
                                 {"greek.shp", CodePage::Greek},     {"cyrillic.shp", CodePage::Cyrillic}};

// Host language, file, script, engine language.
constexpr LanguageRow allLanguages[] = {
    {0, "english.lng", 0, 1},  {1, "german.lng", 0, 2},    {2, "french.lng", 0, 3},    {10, "spanish.lng", 0, 4},
    {13, "italian.lng", 0, 5}, {3, "dutch.lng", 0, 6},     {5, "swedish.lng", 0, 7},   {4, "norsk.lng", 0, 8},
    {6, "finnish.lng", 0, 9},  {7, "danish.lng", 0, 10},   {9, "port.lng", 0, 11},     {45, "port.lng", 0, 11},
    {11, nullptr, 0, 37},      {39, nullptr, 0, 50},       {40, nullptr, 0, 52},       {41, nullptr, 0, 53},
    {44, nullptr, 0, 54},      {52, nullptr, 0, 57},       {55, nullptr, 0, 59},       {56, nullptr, 0, 60},
    {57, nullptr, 0, 60},      {12, nullptr, 0, 61},       {51, nullptr, 0, 62},       {8, nullptr, 0, 64},
    {63, nullptr, 0, 65},      {71, nullptr, 0, 67},       {75, nullptr, 0, 72},       {87, nullptr, 0, 73},
    {105, nullptr, 0, 78},     {108, nullptr, 0, 79},      {113, nullptr, 0, 81},      {54, nullptr, 0, 82},
    {118, nullptr, 0, 83},     {16, "polish.lng", 1, 32},  {17, "czech.lng", 1, 33},   {19, "hungar.lng", 1, 34},
    {22, nullptr, 1, 40},      {23, nullptr, 1, 51},       {21, nullptr, 1, 56},       {114, nullptr, 1, 70},
    {18, nullptr, 1, 76},      {20, nullptr, 1, 77},       {24, "turkish.lng", 2, 35}, {70, nullptr, 2, 66},
    {15, "greek.lng", 4, 36},  {25, nullptr, 3, 49},       {61, nullptr, 3, 63},       {26, nullptr, 3, 68},
    {27, nullptr, 3, 69},      {36, "russian.lng", 5, 13}, {35, nullptr, 5, 38},       {34, nullptr, 5, 39},
    {33, nullptr, 5, 55},      {31, nullptr, 5, 71},       {30, nullptr, 5, 74},
};

}

std::span<const Script> scripts() { return allScripts; }
std::span<const LanguageRow> languageTable() { return allLanguages; }
