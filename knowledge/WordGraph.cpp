#include "WordGraph.h"

#include <algorithm>
#include <stdexcept>
#include <unordered_map>

namespace maker {

namespace {

struct StateHash {
    size_t operator()(const WordState& state) const {
        size_t hash = state.categories;
        for (const WordState::Edge& edge : state.edges)
            hash = (hash ^ (size_t(edge.target) << 8 | edge.letter)) * 0x9E3779B97F4A7C15 >> 1;
        return hash;
    }
};

class Builder {
public:
    WordGraph build(const std::vector<std::string>& words, uint32_t categories) {
        path.resize(1);
        std::string before;
        for (const std::string& word : words) {
            const size_t common = size_t(std::ranges::mismatch(before, word).in1 - before.begin());
            if (common == word.size()) throw std::runtime_error("the word list is not sorted");
            closeDownTo(common);
            for (size_t i = common; i < word.size(); ++i) path.push_back({});
            path.back().categories = categories;
            before = word;
            letters = word;
        }
        closeDownTo(0);
        // The start is made last; it moves to the front.
        graph.states.push_back(std::move(path[0]));
        const int last = int(graph.states.size()) - 1;
        std::swap(graph.states[0], graph.states[size_t(last)]);
        for (WordState& state : graph.states)
            for (WordState::Edge& edge : state.edges)
                if (edge.target == 0) edge.target = last;
        return std::move(graph);
    }

private:
    // States beyond the common start of two neighbouring words get no more edges: equal ones join.
    void closeDownTo(size_t depth) {
        while (path.size() > depth + 1) {
            WordState state = std::move(path.back());
            path.pop_back();
            const auto [known, isNew] = places.try_emplace(state, int(graph.states.size()));
            if (isNew) graph.states.push_back(std::move(state));
            path.back().edges.push_back({WordLetter(letters[path.size() - 1]), known->second});
        }
    }

    WordGraph graph;
    std::unordered_map<WordState, int, StateHash> places;
    std::vector<WordState> path; // of the word added last
    std::string letters;
};

}

int WordGraph::follow(int state, WordLetter letter) const {
    for (const WordState::Edge& edge : states[size_t(state)].edges)
        if (edge.letter == letter) return edge.target;
    return -1;
}

void WordGraph::link(int from, WordLetter letter, int to) {
    std::vector<WordState::Edge>& edges = states[size_t(from)].edges;
    const auto place = std::ranges::lower_bound(edges, letter, {}, &WordState::Edge::letter);
    edges.insert(place, {letter, to});
}

WordGraph buildWordGraph(const std::vector<std::string>& words, uint32_t categories) {
    return Builder().build(words, categories);
}

}
