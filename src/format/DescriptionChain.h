#pragma once

// The chain on which kept descriptions of one sort stand, the last one used in front.

template<class Description> struct DescriptionChain {
    Description *first, *last;

    void putInFront(Description& description) {
        description.prev = nullptr;
        description.next = first;
        (first ? first->prev : last) = &description;
        first = &description;
    }

    void remove(Description& description) {
        (description.prev ? description.prev->next : first) = description.next;
        (description.next ? description.next->prev : last) = description.prev;
        description.next = description.prev = nullptr;
    }

    void moveToFront(Description& description) {
        remove(description);
        putInFront(description);
    }
};
