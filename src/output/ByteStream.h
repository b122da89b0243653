#pragma once

// A queue of bytes in one piece of memory.

#include <cstddef>

struct ByteStream {
    char *base, *writePos, *readPos;
    void* (*allocate)(size_t); // null when there is no memory
    void (*release)(void*);
    size_t capacity;
    int growth; // below 1: it never grows
    int status; // below 0: there was no memory to grow

    size_t unread() const { return size_t(writePos - readPos); }
};

// Null: no size, a missing routine, or no memory.
ByteStream* Stream_Create(int size, int growth, void* (*allocate)(size_t), void (*release)(void*));

// Both return the count of whole items that went through, -1 without a stream.
int Stream_Write(ByteStream*, const void* data, int itemSize, int count);
int Stream_Read(ByteStream*, void* out, int itemSize, int count);

int Stream_PutByte(ByteStream*, char); // 0, or -1 when there was no room
void Stream_Destroy(ByteStream*);
