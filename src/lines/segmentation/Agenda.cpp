#include "lines/segmentation/Agenda.h"

#include <algorithm>

void Agenda::queue(TaskKind kind, Candidate* candidate, int priority) {
    const auto same =
        std::ranges::find_if(tasks, [&](const Task& task) { return task.kind == kind && task.candidate == candidate; });
    if (same == tasks.end())
        tasks.push_back({priority, kind, candidate});
    else
        same->priority = std::max(same->priority, priority);
}

void Agenda::Wc_QueueClassify(Candidate* candidate, int priority) { queue(TaskKind::Classify, candidate, priority); }
void Agenda::Wc_QueueReexamine(Candidate* candidate, int priority) { queue(TaskKind::Reexamine, candidate, priority); }

void Agenda::Wc_QueueRanking(int priority) {
    const auto isSame = [&](const Task& task) { return task.kind == TaskKind::Rank && task.priority == priority; };
    if (std::ranges::none_of(tasks, isSame)) tasks.push_back({priority, TaskKind::Rank, nullptr});
}

std::optional<Task> Agenda::Wc_NextTask() {
    const auto next = std::ranges::max_element(tasks, {}, &Task::priority);
    current = size_t(next - tasks.begin());
    return next == tasks.end() ? std::nullopt : std::optional(*next);
}

void Agenda::Wc_RemoveTask() { tasks.erase(tasks.begin() + std::ptrdiff_t(current)); }
