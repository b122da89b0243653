#pragma once

// Linking and finding records of the page text model. Their memory is in the stores of the page.

#include "pagetext/PageTextModel.h"

template<class T> void link(Chain<T>& chain, T& record) {
    (chain.last ? chain.last->next : chain.first) = &record;
    chain.last = &record;
}

template<class T> void unlink(Chain<T>& chain, const T& gone) {
    T* before = nullptr;
    for (T* record = chain.first; record != &gone; record = record->next) before = record;
    (before ? before->next : chain.first) = gone.next;
    if (!gone.next) chain.last = before;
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

// Blocks, regions and tables are numbered together.
int lowestFreeNumber(const PageContext&);
