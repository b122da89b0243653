#pragma once

// Linking and finding records of the page text model. Their memory is in the stores of the page.

#include "pagetext/PageTextModel.h"

template<class T> void link(Chain<T>& chain, T& record) {
    (chain.last ? chain.last->next : chain.first) = &record;
    chain.last = &record;
}

template<class T> T& appendNew(Chain<T>& chain, std::deque<T>& store) {
    T& record = store.emplace_back();
    link(chain, record);
    return record;
}

inline TextBlockRecord* findBlock(const PageContext& page, int number) {
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next)
        if (block->objectId == number) return block;
    return nullptr;
}
