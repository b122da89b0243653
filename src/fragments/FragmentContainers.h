#pragma once

// Lists and vectors of shared fragments, with one interface for those who only fill or measure them.

#include "fragments/FragmentRecord.h"

#include <cstdint>
#include <list>
#include <vector>

namespace OCR {

class FragmentContainer {
public:
    virtual ~FragmentContainer() = default;
    virtual Box getBoundingBox() const = 0;
    virtual int64_t getTotalCount() const = 0;
    virtual void append(SmartFragmentPointer) = 0;
    virtual bool isEmpty() const = 0;
    virtual void releaseRuns() = 0;
    virtual void deleteAll() = 0;
};

template<class Sequence> class FragmentSequence : public FragmentContainer, public Sequence {
public:
    using Sequence::Sequence;
    Box getBoundingBox() const override;
    int64_t getTotalCount() const override;
    void append(SmartFragmentPointer fragment) override { this->push_back(std::move(fragment)); }
    bool isEmpty() const override { return this->empty(); }
    void releaseRuns() override;
    void deleteAll() override { this->clear(); }
};

class FragmentVector : public FragmentSequence<std::vector<SmartFragmentPointer>> {
public:
    using FragmentSequence::FragmentSequence;
};

class FragmentList : public FragmentSequence<std::list<SmartFragmentPointer>> {
public:
    using FragmentSequence::FragmentSequence;
};

}

void Frag_SortListByLeft(OCR::FragmentList&); // fragments with the same left column keep their order

// Takes the fragment out of one list and puts it at the end of another. Returns the place after it.
OCR::FragmentList::iterator moveFragment(OCR::FragmentList& from, OCR::FragmentList::iterator, OCR::FragmentList& to);
