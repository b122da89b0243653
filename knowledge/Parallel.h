// Work in several threads whose results do not depend on how many there are.
#pragma once

#include <atomic>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace maker {

// How many threads to use; the command line may lower it.
inline int threadCount = int(std::thread::hardware_concurrency());
inline void setThreadCount(int count) {
    if (count > 0) threadCount = count; // else: one for each core
}

// Calls work(0) to work(count - 1), each once, in any order. Each call must write to places of its own.
template<class Work> void inParallel(int count, const Work& work) {
    std::atomic<int> next = 0;
    std::exception_ptr failure;
    std::mutex failureLock;
    const auto run = [&] {
        try {
            for (int i = next++; i < count; i = next++) work(i);
        } catch (...) {
            const std::lock_guard lock(failureLock);
            if (!failure) failure = std::current_exception();
            next = count;
        }
    };
    std::vector<std::thread> threads;
    for (int i = 1; i < threadCount && i < count; ++i) threads.emplace_back(run);
    run();
    for (std::thread& thread : threads) thread.join();
    if (failure) std::rethrow_exception(failure);
}

}
