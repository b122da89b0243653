#include "engine/PageNotices.h"

PageNotices& Eng_PageNotices() {
    static PageNotices notices;
    return notices;
}
