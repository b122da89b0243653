#include "engine/PageGeometry.h"
#include "engine/RegionObject.h"
#include "fragments/ComponentExtraction.h"
#include "pipeline/regions/ObjectArea.h"
#include "pipeline/wholepage/RunClass.h"

namespace {

std::shared_ptr<FragmentSource> Obj_BuildComponents(const RegionObject& region) {
    auto source = std::make_shared<FragmentSource>();
    Frag_InitSource(*source, Eng_PageSpanAllocator(), connectivityOfPrint());
    const ObjectArea area = Pg_GetObjectRunSet(region.handle);
    Frag_SetSourceBitmap(*source, area.runs, 0, area.rowShift, 0, 0);
    source->inverted = region.mark == ObjectMark::Inverted;
    return source;
}

}

SpanAllocator& Eng_PageSpanAllocator() {
    static SpanAllocator page;
    page.image = Eng_Page().rows;
    return page;
}

FragmentSource& Obj_GetComponents(int handle) {
    RegionObject& region = *Obj_At(handle);
    if (!region.components) region.components = Obj_BuildComponents(region);
    return *region.components;
}
