#pragma once

#include <ctime>

// Processor time, so that a busy machine does no harm. Instrumented code may take five times as long.
class TimeLimit {
public:
    explicit TimeLimit(double seconds) : end(std::clock() + seconds * slowdown * CLOCKS_PER_SEC) {}
    bool isKept() const { return std::clock() < end; }

private:
#ifdef __SANITIZE_ADDRESS__
    static constexpr int slowdown = 5;
#else
    static constexpr int slowdown = 1;
#endif
    double end;
};
