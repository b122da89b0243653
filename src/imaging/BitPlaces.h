#pragma once

// Lists where bits are set without a branch for each, which no processor could foresee.

#include <array>
#include <cstdint>
#include <cstring>

enum class BitOrder { FromTop, FromBottom };

template<class Place, BitOrder order> class BitPlaces {
public:
    // Writes `first` and so much more as the bit's place in the byte, for each that is set. Gives the new end of the
    // list, which needs room for all eight.
    static Place* append(uint8_t bits, Place first, Place* end) {
        Place places __attribute__((vector_size(8 * sizeof(Place))));
        std::memcpy(&places, &table.places[bits], sizeof places);
        places += first;
        std::memcpy(end, &places, sizeof places);
        return end + table.counts[bits];
    }

private:
    struct Table {
        alignas(32) std::array<Place, 8> places[256];
        uint8_t counts[256];
    };
    static constexpr Table table = [] {
        Table all{};
        for (int bits = 0; bits < 256; ++bits)
            for (Place place = 0; place < 8; ++place)
                if (bits >> (order == BitOrder::FromTop ? 7 - place : place) & 1)
                    all.places[bits][all.counts[bits]++] = place;
        return all;
    }();
};
