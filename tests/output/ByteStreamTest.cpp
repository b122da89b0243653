#include "output/ByteStream.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

namespace {

std::string readAll(ByteStream* stream) {
    std::string text(stream->unread(), ' ');
    Stream_Read(stream, text.data(), 1, int(text.size()));
    return text;
}

}

TEST(ByteStreams, MoveBeforeTheyGrow) {
    ByteStream* stream = Stream_Create(8, 3, std::malloc, std::free);
    char taken[2];
    EXPECT_EQ(Stream_Write(stream, "abcdefg", 1, 7), 7);
    EXPECT_EQ(Stream_Read(stream, taken, 2, 1), 1);
    EXPECT_EQ(Stream_Write(stream, "hij", 1, 3), 3);
    EXPECT_EQ(stream->capacity, 8u);
    EXPECT_EQ(Stream_Write(stream, "k", 1, 1), 1);
    EXPECT_EQ(stream->capacity, 9u);
    EXPECT_EQ(readAll(stream), "cdefghijk");
    Stream_Destroy(stream);
}

TEST(ByteStreams, TakeWholeItemsWhenTheyCannotGrow) {
    ByteStream* stream = Stream_Create(5, -1, std::malloc, std::free);
    EXPECT_EQ(Stream_Write(stream, "abcdef", 2, 3), 2);
    EXPECT_EQ(Stream_PutByte(stream, 'e'), 0);
    EXPECT_EQ(Stream_PutByte(stream, 'f'), -1);
    EXPECT_EQ(readAll(stream), "abcde");
    Stream_Destroy(stream);
}

TEST(ByteStreams, KeepTheirBytesWhenMemoryEnds) {
    static int left;
    left = 2;
    ByteStream* stream = Stream_Create(
        2, 2, [](size_t size) { return left-- > 0 ? std::malloc(size) : nullptr; }, std::free);
    EXPECT_EQ(Stream_Write(stream, "ab", 1, 2), 2);
    EXPECT_EQ(Stream_Write(stream, "cd", 1, 2), 0);
    EXPECT_LT(stream->status, 0);
    EXPECT_EQ(readAll(stream), "ab");
    Stream_Destroy(stream);
}
