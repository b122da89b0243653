/*
 * Codes a row by walking it run by run: two or more equal bytes become a repeat, and the single
 * bytes between repeats are gathered and written as plain pieces. A A A B C becomes -2 A, then 1 B
 * C.
 */
#include "output/images/RowCoder.h"
#include <algorithm>

namespace {

constexpr ptrdiff_t longest = 128;

void addPlain(const uint8_t* first, const uint8_t* end, std::string& coded) {
    while (first < end) {
        const ptrdiff_t count = std::min(end - first, longest);
        coded += char(count - 1);
        coded.append(first, first + count);
        first += count;
    }
}

void addRepeat(uint8_t byte, ptrdiff_t rest, std::string& coded) {
    for (; rest > 0; rest -= longest) {
        // A rest of 1, as after the first 128 of 129 equal bytes, gives 0 here, which is the head
        // of one plain byte and so still decodes to that byte.
        coded += char(1 - std::min(rest, longest));
        coded += char(byte);
    }
}

}

void packBits(std::span<const uint8_t> row, std::string& coded) {
    const uint8_t *const end = row.data() + row.size(), *plain = row.data();
    for (const uint8_t* byte = plain; byte < end;) {
        const uint8_t* const repeatEnd = std::find_if(byte, end, [byte](uint8_t other) { return other != *byte; });
        if (repeatEnd - byte > 1) {
            // The single bytes gathered since the last repeat go out first, or the row would lose
            // its order.
            addPlain(plain, byte, coded);
            addRepeat(*byte, repeatEnd - byte, coded);
            plain = repeatEnd;
        }
        byte = repeatEnd;
    }
    addPlain(plain, end, coded);
}
