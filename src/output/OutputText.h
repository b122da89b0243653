#pragma once

// The text that the page writers make, until the host has it.

#include <cstdint>
#include <string_view>

void Out_PutChar(uint8_t);
void Out_PutChar16(uint16_t); // low byte first
std::string_view Out_Text();
void Out_DropText();
