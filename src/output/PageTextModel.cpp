/*
 * Owns the one page model, created at the first call.
 */
#include "output/PageTextModel.h"

PageContext& Out_PageModel() {
    static PageContext page;
    return page;
}
