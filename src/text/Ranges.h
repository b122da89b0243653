#pragma once

// The lists of lines, words and chunks, for range-for. The body may change an element but not take it out of its list.

#include "text/Guess.h"
#include "text/SChunk.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <cstddef>
#include <iterator>

// Elements that are linked by `next`.
template<class T> class LinkedRange {
public:
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = T;
        using difference_type = ptrdiff_t;
        using pointer = T*;
        using reference = T&;

        Iterator() = default;
        explicit Iterator(T* element) : element(element) {}
        T& operator*() const { return *element; }
        T* operator->() const { return element; }
        Iterator& operator++() {
            element = element->next;
            return *this;
        }
        Iterator operator++(int) {
            const Iterator before = *this;
            ++*this;
            return before;
        }
        bool operator==(const Iterator&) const = default;

    private:
        T* element = nullptr;
    };

    explicit LinkedRange(T* first) : first(first) {}
    Iterator begin() const { return Iterator(first); }
    Iterator end() const { return {}; }
    bool empty() const { return !first; }

private:
    T* first;
};

inline LinkedRange<WordChunk> wordsOf(const TextLine& line) { return LinkedRange(line.firstWord); }
inline LinkedRange<SChunk> chunksOf(const WordChunk& word) { return LinkedRange(word.schunks); }
// Best first.
inline LinkedRange<Guess> readingsOf(const SChunk& chunk) { return LinkedRange(chunk.guesses); }
