#include "host/WideOperations.h"

#if defined(__x86_64__)
bool hostara::usesWideOperations = __builtin_cpu_supports("x86-64-v3");
#else
bool hostara::usesWideOperations = false;
#endif
