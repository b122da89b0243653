// After a processor fault, static data of the module may be broken: at exit it is left as it is. The linker puts
// __wrap___cxa_atexit in the place of __cxa_atexit, with which compilers ask for the destruction of each static object.

#include "bridge/module/FaultGuard.h"

#include <cstdlib>

namespace {

struct StaticObject {
    void (*destroy)(void*);
    void* address;
};

void destroyUnlessBroken(void* record) {
    if (hasFaulted()) return;
    const StaticObject object = *static_cast<StaticObject*>(record);
    std::free(record);
    object.destroy(object.address);
}

} // namespace

extern "C" {

int __real___cxa_atexit(void (*destroy)(void*), void* address, void* library);

// Visible, as shared libraries that the linker sees ask for it, too.
[[gnu::visibility("default")]] int __wrap___cxa_atexit(void (*destroy)(void*), void* address, void* library) {
    auto* const object = static_cast<StaticObject*>(std::malloc(sizeof(StaticObject)));
    if (!object) return __real___cxa_atexit(destroy, address, library);
    *object = {destroy, address};
    return __real___cxa_atexit(destroyUnlessBroken, object, library);
}
}
