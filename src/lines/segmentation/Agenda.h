#pragma once

// What is still to be done for a word, most urgent first.

#include <cstddef>
#include <optional>
#include <vector>

struct Candidate;

constexpr int urgent = 1000; // the highest priority

enum class TaskKind { Classify, Reexamine, Rank };

struct Task {
    int priority;
    TaskKind kind;
    Candidate* candidate; // null: the best one that is not classified yet
};

class Agenda {
public:
    // A task that is there already only becomes as urgent as this.
    void Wc_QueueClassify(Candidate*, int priority);
    void Wc_QueueReexamine(Candidate*, int priority);
    void Wc_QueueRanking(int priority); // once for each priority

    // Among equals the one that waits longest. It stays until it is removed. Empty: none is left.
    std::optional<Task> Wc_NextTask();
    void Wc_RemoveTask(); // the one that was asked for last

private:
    std::vector<Task> tasks;
    size_t current = 0;
    void queue(TaskKind, Candidate*, int priority);
};
