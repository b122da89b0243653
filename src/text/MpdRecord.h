#pragma once

// Letters that were learnt on this page or document. The template store owns them.

#include <cstdint>
#include <type_traits>

struct AlterEntry;

// The cells of the quadrants (uint8_t, up to 127 each) follow it in memory.
struct MpdTemplate {
    bool isDocument;
    int inkMeasure;
    struct {
        int columns, rows, firstCell;
    } quadrants[4];
};

// With room for its cells, which are not set.
MpdTemplate* Mpd_NewTemplate(int cells, bool isDocument);
void Mpd_FreeTemplate(MpdTemplate*); // or null
void Mpd_RegisterTemplatePools();

struct MpdRecord {
    MpdRecord* next;
    AlterEntry* alters;
    MpdTemplate* image;
    int height, width, pieces;
};

static_assert(std::is_trivially_copyable_v<MpdTemplate>);
static_assert(std::is_trivially_copyable_v<MpdRecord>);
