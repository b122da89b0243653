#pragma once

// How the engine leaves when it cannot go on.

// Thrown by Eng_RaiseError alone. The engine must be shut down whole afterwards.
struct EngineFatalError {
    int code;
};

// A stop deep inside the page run.
struct RunCancelled {};

[[noreturn]] void Eng_RaiseError(int code);
[[noreturn]] void Eng_RaiseOutOfMemory();
