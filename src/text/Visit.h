#pragma once

// A word goes through the passes up to three times.
enum class Visit { First, Again, Last };

// One value for each visit.
template<class T> struct ByVisit {
    T values[3];
    constexpr T& operator[](Visit visit) { return values[int(visit)]; }
    constexpr const T& operator[](Visit visit) const { return values[int(visit)]; }
};
