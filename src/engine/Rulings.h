#pragma once

// Rulings found on the page, and the row above which the page holds no text.

#include "imaging/rects/Box.h"

#include <span>

struct RulingRecord {
    Box box;
    int thickness, gap;
    bool isDotted, underText;
};

std::span<RulingRecord> Eng_GetHorizontalRulings(), Eng_GetVerticalRulings();

bool Eng_IsRulingBetween(const Box& left, const Box& right); // an upright one, which both stand beside

bool Eng_IsInText(const RulingRecord&, bool isHorizontal); // its middle lies in a text zone

void Eng_AddHorizontalRuling(int x1, int x2, int y, int thickness);
void Eng_AddVerticalRuling(int y1, int y2, int x, int thickness);
void Eng_FreeRulings();
void Eng_FlipRulings(); // the page was turned by a half turn

// Marks the horizontal rulings that line recognition used as underlines.
void Eng_MarkLinesOnRulings();

void Eng_SetBandTop(int row);
int Eng_GetBandTop(); // -1: text may be anywhere
void Eng_ResetBand();
bool Eng_IsOutsideBand(const Box&); // its middle lies above the band
