#pragma once

// Most processors of today count bits and work on 32 bytes at a time, but a build must run on the others, too. The
// loops of networks and templates are written by hand for them: look for "avx2".

namespace hostara {

extern bool usesWideOperations; // where the processor has them. Tests try the plain way, too

#if defined(__x86_64__)

template<class Work> [[gnu::target("avx2,bmi,bmi2,lzcnt,popcnt"), gnu::flatten]] auto inWideForm(Work work) {
    return work();
}

// The work is compiled twice, with all that it calls in the same file, and done in the form that suits the processor.
// Both give the same.
template<class Work> auto inFastestForm(Work work) { return usesWideOperations ? inWideForm(work) : work(); }

#else

template<class Work> auto inFastestForm(Work work) { return work(); }

#endif

}
