// Plain answers for what is not built yet around characters, languages and lexicons.

#include "classify/CyrillicCheck.h"

const Network& cyrillicNetwork() {
    static const Network none;
    return none;
}
