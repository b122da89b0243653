#include "pagetext/PageTextModel.h"

PageContext& Out_PageModel() {
    static PageContext page;
    return page;
}
