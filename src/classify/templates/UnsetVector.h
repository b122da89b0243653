#pragma once

// Vectors for large data that are filled in at once: making them larger leaves what is new as it is.

#include <cstdint>
#include <memory>
#include <new>
#include <utility>
#include <vector>

template<class T> struct UnsetAllocator : std::allocator<T> {
    template<class Other> struct rebind { using other = UnsetAllocator<Other>; };
    template<class Element, class... Arguments> void construct(Element* place, Arguments&&... arguments) {
        if constexpr (sizeof...(Arguments) == 0)
            ::new (static_cast<void*>(place)) Element;
        else
            ::new (static_cast<void*>(place)) Element(std::forward<Arguments>(arguments)...);
    }
};
template<class T> using UnsetVector = std::vector<T, UnsetAllocator<T>>;
using FileBytes = UnsetVector<uint8_t>;
