#pragma once

// Sending records to the page text model. Numbers are sent as int, letters as uint8_t.

#include "engine/PageGeometry.h"
#include "imaging/rects/Rect.h"
#include "output/PageRecordReceiver.h"

#include <utility>

template<class... Fields> void sendRecord(char letter, Fields&&... fields) {
    static PageRecord record;
    record.letter = uint8_t(letter);
    record.fields.clear();
    (record.fields.emplace_back(std::forward<Fields>(fields)), ...);
    ReceiveTavoRecord(record);
}

inline int tenthsAcross(int pixels) { return tenthsOfMm(pixels, Eng_Page().xDpi); }
inline int tenthsDown(int pixels) { return tenthsOfMm(pixels, Eng_Page().yDpi); }
inline Rect tenthsOf(const Rect& pixels) {
    return {tenthsAcross(pixels.left), tenthsDown(pixels.top), tenthsAcross(pixels.right), tenthsDown(pixels.bottom)};
}
