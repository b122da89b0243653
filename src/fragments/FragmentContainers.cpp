#include "fragments/FragmentContainers.h"

#include "imaging/rects/BoxSize.h"

#include <algorithm>

namespace OCR {

template<class Sequence> Box FragmentSequence<Sequence>::getBoundingBox() const {
    Box all{};
    bool isFirst = true;
    for (const SmartFragmentPointer& fragment : *this) {
        const Box& box = fragment->box;
        const Box own{Box_Top(box), Box_Bottom(box), box.left, box.right};
        if (isFirst) all = own;
        isFirst = false;
        all = {std::min(all.top, own.top), std::max(all.bottom, own.bottom), std::min(all.left, own.left),
               std::max(all.right, own.right)};
    }
    return all.bottom < all.top || all.right < all.left ? Box{} : all;
}

template<class Sequence> int64_t FragmentSequence<Sequence>::getTotalCount() const {
    int64_t ink = 0;
    for (const SmartFragmentPointer& fragment : *this) ink += fragment->ink;
    return ink;
}

template<class Sequence> void FragmentSequence<Sequence>::releaseRuns() {
    for (const SmartFragmentPointer& fragment : *this) fragment->runs = {};
}

template class FragmentSequence<std::vector<SmartFragmentPointer>>;
template class FragmentSequence<std::list<SmartFragmentPointer>>;

}

void Frag_SortListByLeft(OCR::FragmentList& fragments) {
    fragments.sort([](const auto& a, const auto& b) { return a->box.left < b->box.left; });
}

OCR::FragmentList::iterator moveFragment(OCR::FragmentList& from, OCR::FragmentList::iterator place,
                                         OCR::FragmentList& to) {
    const auto next = std::next(place);
    to.splice(to.end(), from, place);
    return next;
}
