#pragma once

// Images with a number in every cell: label maps, run lengths, grey values. Border cells all round save neighbour
// look-ups their tests.

#include <cstdint>
#include <optional>
#include <vector>

enum class CellKind { Byte = 1, Word = 2, Label = 3 }; // Word and Label: 16 bits

struct PixelPlane {
    int width = 0, height = 0, border = 0, cellsPerRow = 0;
    CellKind kind = CellKind::Byte;
    std::vector<uint8_t> bytes;  // of a Byte plane
    std::vector<uint16_t> words; // of the others

    // Rows start with the first cell inside the border; y and x may reach into it.
    uint8_t* byteRow(int y) { return bytes.data() + rowStart(y); }
    const uint8_t* byteRow(int y) const { return bytes.data() + rowStart(y); }
    uint16_t* wordRow(int y) { return words.data() + rowStart(y); }
    const uint16_t* wordRow(int y) const { return words.data() + rowStart(y); }

private:
    size_t rowStart(int y) const { return size_t(y + border) * cellsPerRow + border; }
};

// All cells 0. Rows are as long as the next multiple of the alignment. Nothing for sizes or an alignment below 1, a
// negative border or another kind.
std::optional<PixelPlane> Bm_CreatePixelPlane(int width, int height, int border, CellKind kind, int alignment = 1);

void Bm_FillPlane(PixelPlane& plane, int value); // border included
void Bm_FillPlaneBorder(PixelPlane& plane, int value);
void Bm_ReplacePlaneValue(PixelPlane& plane, int oldValue, int newValue);

struct Bitmap;
// Ink where a * factorA > b * factorB, over the part that a and the destination have. Both planes hold bytes.
void Run_CompareGrey(const PixelPlane& a, const PixelPlane& b, int factorA, int factorB, Bitmap& destination);
