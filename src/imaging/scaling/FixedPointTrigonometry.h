#pragma once

// Sine and arctangent in whole numbers. An angle of 32768 is a full turn; a sine of 32768 is 1.

// For angles of -32768 to 32768; BadArgument beyond.
int Ip_FxpSin(int angle, int& sine);
// The angle of the point (x, y), from -16384 to 16384. BadArgument with 32769 for a coordinate of 32768 or more, and
// with 0 for the origin.
int Ip_FxpAtan2(int x, int y, int& angle);
