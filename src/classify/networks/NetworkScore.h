#pragma once

// The answer of a network's output as the score of a reading, 0 to 1000. Steep where networks hesitate.
constexpr int Cls_NetScoreToScore(int output) {
    if (output < -999) return 0;
    if (output < 0) return 200 + output * 200 / 1000;
    if (output <= 450) return 200 + output * 500 / 450;
    if (output < 2000) return 700 + output * 300 / 2000;
    return 1000;
}
