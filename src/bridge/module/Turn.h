#pragma once

#include <atomic>

// One call of the host at a time: not from one of its call-backs, nor from another thread. False while another call has
// the turn.
class Turn {
public:
    Turn() : isMine(!isTaken.exchange(true)) {}
    ~Turn() {
        if (isMine) isTaken = false;
    }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;
    explicit operator bool() const { return isMine; }

private:
    static inline std::atomic<bool> isTaken;
    bool isMine;
};
