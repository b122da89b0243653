#pragma once

#include <ctime>

// To catch a hang or a square law. Ten times the usual time is enough: it is processor time, but on a busy machine that
// may double, too. Instrumented code may take five times as long.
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
