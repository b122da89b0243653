#pragma once

#include <vector>

struct Candidate;
struct Guess;
struct Lattice;

// A way through the lattice that spells a word of the lexicons, with the reading of each candidate.
struct KnownWord {
    std::vector<Candidate*> path;
    std::vector<Guess*> readings;
    int mean = 0; // of its points, as PathTable counts them
};

// The best one; without a path when there is none.
KnownWord findKnownWord(const Lattice&);
