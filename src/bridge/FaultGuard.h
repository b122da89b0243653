#pragma once

// Turns a processor fault in the module's own code into a C++ exception, so that owners clean up on the way out.

struct ProcessorFault {
    int signal;
};

// As long as it lives, faults of this thread in this module are thrown as ProcessorFault. All others go to the
// handlers that the host had. Sanitizer builds have their own handlers and keep them.
class FaultGuard {
public:
    FaultGuard();
    ~FaultGuard();
    FaultGuard(const FaultGuard&) = delete;
    FaultGuard& operator=(const FaultGuard&) = delete;
};
