/*
 * Measures fragment sequences, strips their runs and moves fragments between lists. The template
 * bodies stand here, so a further kind of sequence needs its own instantiation beside the two
 * below.
 */
#include "fragments/FragmentContainers.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

namespace OCR {

template<class Sequence> Box FragmentSequence<Sequence>::getBoundingBox() const {
    Box all;
    for (const SmartFragmentPointer& fragment : *this) {
        const Box& box = fragment->box;
        Box_Union(all, {.left = box.left, .top = Box_Top(box), .right = box.right, .bottom = Box_Bottom(box)});
    }
    return all.bottom < all.top || all.right < all.left ? Box{} : all;
}

template<class Sequence> int64_t FragmentSequence<Sequence>::getTotalCount() const {
    int64_t ink = 0;
    for (const SmartFragmentPointer& fragment : *this) ink += fragment->ink;
    return ink;
}

template<class Sequence> void FragmentSequence<Sequence>::releaseRuns() {
    // The records are shared, so other containers that list them lose the runs too. Box and ink
    // stay, and getTotalCount still answers as before.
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
    // Taken before the splice, since afterwards the successor of place would be the end of the
    // other list.
    const auto next = std::next(place);
    to.splice(to.end(), from, place);
    return next;
}
