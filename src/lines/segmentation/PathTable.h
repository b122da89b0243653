#pragma once

// The best ways to read a word: rows of candidates from its first place to its last, by how well they score for their
// width.

#include <cstddef>
#include <vector>

struct Candidate;
struct Guess;
struct Lattice;
struct SChunk;

// What all characters of a word may be. Marks stand in every kind.
enum class SpellingKind { Any, Number, Capitals };

// The best reading that fits the kind; null: there is none.
Guess* readingOfKind(const SChunk&, SpellingKind);

// What the candidate is worth within a path, when it reads so; up to 1000.
int pointsFor(const Lattice&, const Candidate&, const Guess& reading);

class PathTable {
public:
    // Finds the `wanted` best paths, or fewer. Candidates that were not read yet count as if they had scored
    // `scoreOfUnread`.
    void Wc_RankPaths(const Lattice&, int wanted, SpellingKind = SpellingKind::Any, int scoreOfUnread = 0);

    int found() const; // paths
    int meanOf(int place) const { return entries.back()[size_t(place)].mean; }
    // From left to right; 0 is the best path.
    std::vector<Candidate*> path(int place) const;

private:
    // A path to some position, and the candidate that it ends with.
    struct Entry {
        int total, mean, width;
        Candidate* last;
        int placeBefore; // of the path that it continues, at the candidate's start
    };
    std::vector<std::vector<Entry>> entries; // by position, best first

    void extend(Candidate&, int points, int width, int wanted);
};
