#pragma once

// Keeps a processor fault in the module's own code from ending the host.

#include <functional>

// Does the work; false when a processor fault of this thread in this module broke it off. Memory may be broken then:
// nothing that the work held is cleaned up, and the engine must not be used again. Exceptions pass.
// All other faults, and signals that somebody sent, are answered as the host wants. Its handlers are as it left them
// afterwards. Sanitizer builds have their own handlers and keep them.
bool endsWithoutFault(const std::function<void()>& work);

// It returned false once.
bool hasFaulted();
