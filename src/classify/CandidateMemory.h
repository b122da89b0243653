#pragma once

// On a page that was never on paper, a few hundred shapes come again and again, pixel for pixel. What templates and
// networks said of one is remembered while such a memory exists. There is one at a time, and the page and the engine's
// parameters must stay the same meanwhile.

#include "classify/templates/TemplateMatcher.h"

#include <functional>
#include <initializer_list>
#include <string>
#include <unordered_map>

struct ShapeVerdict {
    CandidateList list;
    int best = 0; // score
};

class CandidateMemory {
public:
    CandidateMemory();
    ~CandidateMemory();
    CandidateMemory(const CandidateMemory&) = delete;
    CandidateMemory& operator=(const CandidateMemory&) = delete;

    // What `find` gives, or gave for the same ink and enabled characters. `circumstances` are all else that it depends
    // on.
    static ShapeVerdict recall(SChunk&, std::initializer_list<int> circumstances,
                               const std::function<ShapeVerdict()>& find);

private:
    int activation = 0;
    size_t questionsLength = 0;
    std::unordered_map<std::u32string, ShapeVerdict> answers;
};
