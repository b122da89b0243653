#include "classify/CandidateMemory.h"

#include "imaging/rects/BoxSize.h"
#include "text/ActiveChars.h"
#include "text/ChunkRuns.h"

#include <algorithm>

namespace {

CandidateMemory* current = nullptr;

constexpr int sideBits = 10; // larger ink is not remembered

// Counts the chunk's ink on the way, as the matcher would.
std::u32string questionFor(SChunk& chunk, std::initializer_list<int> circumstances) {
    constexpr size_t usualLength = 128;
    const Box box = chunk.box;
    std::u32string question;
    question.reserve(usualLength);
    question.append(circumstances.begin(), circumstances.end());
    question += {char32_t(Box_Width(box)), char32_t(Box_Height(box))};
    int ink = 0;
    forEachInkRun(chunk, [&](int row, int first, int last) {
        question += char32_t((row - box.top) << 2 * sideBits | (first - box.left) << sideBits | (last - box.left));
        ink += last - first + 1;
    });
    chunk.ink = ink;
    return question;
}

}

CandidateMemory::CandidateMemory() { current = this; }
CandidateMemory::~CandidateMemory() { current = nullptr; }

ShapeVerdict CandidateMemory::recall(SChunk& chunk, std::initializer_list<int> circumstances,
                                     const std::function<ShapeVerdict()>& find) {
    constexpr size_t longestOfAll = 200000;
    if (!current || std::max(Box_Width(chunk.box), Box_Height(chunk.box)) > 1 << sideBits) return find();
    if (current->activation != Lang_CharActivation() || current->questionsLength > longestOfAll) {
        current->activation = Lang_CharActivation();
        current->questionsLength = 0;
        current->answers.clear();
    }
    std::u32string question = questionFor(chunk, circumstances);
    if (const auto known = current->answers.find(question); known != current->answers.end()) return known->second;
    current->questionsLength += question.size();
    return current->answers.emplace(std::move(question), find()).first->second;
}
