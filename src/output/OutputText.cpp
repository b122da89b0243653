#include "output/OutputText.h"

#include "engine/Memory.h"
#include "output/ByteStream.h"

namespace {

constexpr int firstSize = 1 << 16;

ByteStream* text = nullptr;

// Mem_Alloc never fails quietly, so no byte is lost. The text grows twofold, or long ones would be copied too often.
ByteStream* openText() {
    if (!text) text = Stream_Create(firstSize, firstSize, Mem_Alloc, Mem_Free);
    text->growth = text->capacity;
    return text;
}

} // namespace

void Out_PutChar(uint8_t code) {
    if (text && text->writePos < text->base + text->capacity)
        *text->writePos++ = char(code);
    else
        Stream_PutByte(openText(), char(code));
}

void Out_PutChar16(uint16_t code) {
    const uint8_t bytes[] = {uint8_t(code), uint8_t(code >> 8)};
    Stream_Write(openText(), bytes, 2, 1);
}

std::string_view Out_Text() { return text ? std::string_view(text->readPos, text->unread()) : std::string_view(); }

void Out_DropText() {
    Stream_Destroy(text);
    text = nullptr;
}
