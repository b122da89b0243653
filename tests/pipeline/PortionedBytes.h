/*
 * Plays an input stream from memory, and a test can raise given step by step to let more bytes
 * through.
 */
#pragma once

// Bytes as the stream of a page image, in one go or in small portions.

#include "engine/IoCallbacks.h"

#include <algorithm>
#include <cstdint>
#include <vector>

struct PortionedBytes {
    std::vector<uint8_t> bytes;
    size_t given = 0; // what may be read by now
    size_t position = 0;

    explicit PortionedBytes(std::vector<uint8_t> content) : bytes(std::move(content)), given(bytes.size()) {}

    IoCallbacks callbacks() {
        IoCallbacks io{};
        // The callbacks point back to this object, so it must outlive them and stay in place.
        io.context = this;
        io.read = [](void* buffer, size_t size, size_t count, void* context) {
            auto& stream = *static_cast<PortionedBytes*>(context);
            // Hands out whole items only: with 6 bytes left and a size of 4, one item. The size
            // must not be 0.
            const size_t items = std::min(count, (stream.given - stream.position) / size);
            std::copy_n(stream.bytes.begin() + ptrdiff_t(stream.position), items * size, static_cast<uint8_t*>(buffer));
            stream.position += items * size;
            return items;
        };
        io.getChar = [](void* context) {
            auto& stream = *static_cast<PortionedBytes*>(context);
            return stream.position < stream.given ? int(stream.bytes[stream.position++]) : -1;
        };
        io.isEnd = [](void* context) {
            const auto& stream = *static_cast<PortionedBytes*>(context);
            // Compares with all bytes, not with given, so a pause is no end.
            return int(stream.position == stream.bytes.size());
        };
        return io;
    }
};
