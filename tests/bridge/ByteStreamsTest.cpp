/*
 * Checks the C-style callbacks through which streams over a file and over memory are read and
 * written. Both kinds take the same six bytes and must then pass the same reading routine, so that
 * they differ in nothing a caller could notice. A buffer made from given bytes can be read in that
 * way too, but takes nothing in.
 */
#include "bridge/module/ByteStreams.h"
#include "tools/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

// The length is given because the zero byte would otherwise end the text after its first letter.
const std::string bytes("a\0\xFFzyx", 6);

// As the engine reads: byte by byte, then items of two bytes, of which the last is not whole.
void readAll(const IoCallbacks& io) {
    EXPECT_FALSE(io.isEnd(io.context));
    for (const char byte : {'a', '\0', '\xFF'}) EXPECT_EQ(io.getChar(io.context), uint8_t(byte));
    char rest[8] = {};
    // Three bytes are left, "zyx", which make one item of two. The odd "x" is used up with the
    // item that failed, so the next getChar finds the end.
    EXPECT_EQ(io.read(rest, 2, 4, io.context), 1u);
    EXPECT_EQ(std::string_view(rest, 2), "zy");
    EXPECT_EQ(io.getChar(io.context), -1);
    EXPECT_TRUE(io.isEnd(io.context));
}

} // namespace

TEST(ByteStreams, FilesAndBuffersGiveBackWhatTheyTook) {
    const TemporaryFolder folder;
    const std::string path = folder / "bytes";
    CIoFileObj file;
    ASSERT_TRUE(file.Open(path, FileMode::Write));
    CIoBufferObj buffer;
    for (CIoObj* stream : {static_cast<CIoObj*>(&file), static_cast<CIoObj*>(&buffer)}) {
        const IoCallbacks& io = *stream->callbacks();
        EXPECT_FALSE(io.isFull(io.context));
        EXPECT_EQ(io.write(bytes.data(), 1, bytes.size(), io.context), bytes.size());
    }
    // The file has to be opened anew to be read from its beginning, while the buffer is read as it
    // is.
    ASSERT_TRUE(file.Open(path, FileMode::Read));
    readAll(*file.callbacks());
    readAll(*buffer.callbacks());
}

TEST(ByteStreams, BorrowedBytesStayAsTheyAre) {
    CIoBufferObj stream(bytes);
    const IoCallbacks& io = *stream.callbacks();
    EXPECT_TRUE(io.isFull(io.context));
    EXPECT_EQ(io.write("new", 1, 3, io.context), 0u);
    readAll(io);
}
