#pragma once

// Gives the handles of objects one after the other.

struct ObjectSource {
    virtual int next() = 0; // 0: no more

protected:
    ~ObjectSource() = default;
};
