#include "bridge/PageDelivery.h"
#include "bridge/PageLanguages.h"
#include "bridge/module/BridgeLog.h"
#include "classify/languages/CharTables.h"
#include "classify/languages/LanguageSets.h"
#include "control/EngineApi.h"
#include "engine/ObjectTable.h"
#include "host/CodePages.h"
#include "host/HostSettings.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <optional>

using namespace hostara;

namespace {

constexpr int pageCharacterSet = 1;

int specOfCharacters(const std::u16string& characters) {
    std::vector<uint8_t> codes;
    for (const char16_t character : characters)
        if (uint8_t code = 0; codes.size() < 256 && fromUnicode(character, pageLanguages().codePage, code) && code != 0)
            codes.push_back(code);
    codes.push_back(0);
    const SpecEntry entries[] = {
        {SpecKind::CharFilter, Lang_RegisterZoneCharFilter(codes)},
        {SpecKind::LanguageSet, Lang_FindCharSetSpec(pageLanguages().charSetSpec)->languageSet}};
    return Lang_RegisterCharSetSpec(entries, LexiconMode::OfLanguages);
}

std::optional<Box> clipped(const PixelRect& rect, const BitImage& image) {
    const Box inclusive{.left = std::max(rect.left, 0),
                        .top = std::max(rect.top, 0),
                        .right = std::clamp(rect.right, 0, image.width) - 1,
                        .bottom = std::clamp(rect.bottom, 0, image.height) - 1};
    if (inclusive.right < inclusive.left || inclusive.bottom < inclusive.top) return std::nullopt;
    return inclusive;
}

// Empty when no part of the zone lies on the page.
Outline outlineOf(const Zone& zone, const BitImage& image) {
    Outline outline{};
    for (const PixelRect& part : zone.parts.empty() ? std::vector{zone.box} : zone.parts) {
        const std::optional<Box> rect = clipped(part, image);
        if (!rect) continue;
        outline.rects.push_back(*rect);
        Box_Union(outline.box, *rect);
    }
    return outline;
}

}

int SetRegionIntoQuorvex(const Page& page) {
    const LogContext log("SetRegionIntoQuorvex", "Quorvex");
    LogEnter(log, "hPage=%p", static_cast<const void*>(&page));
    int taken = 0;
    int lastSet = pageCharacterSet, lastSpec = pageLanguages().charSetSpec;
    for (size_t k = 0; k < page.zones.size(); ++k) {
        const Zone& zone = page.zones[k];
        if (zone.kind == ZoneKind::Ignored || zone.module != thisModule || zone.filling == verticalFilling) continue;
        const Outline outline = outlineOf(zone, page.image);
        if (outline.rects.empty()) continue;
        if (zone.characterSet != lastSet) {
            const auto characters = page.characterSets.find(zone.characterSet);
            lastSet = zone.characterSet;
            lastSpec = lastSet == pageCharacterSet
                           ? pageLanguages().charSetSpec
                           : specOfCharacters(characters == page.characterSets.end() ? u"" : characters->second);
        }
        const AttrEntry attributes[] = {{.id = ObjectAttribute::CharSetSpec, .value = lastSpec},
                                        {.id = ObjectAttribute::Class, .value = Select::Zone},
                                        {.id = ObjectAttribute::Order, .value = int(k)},
                                        {.id = ObjectAttribute::Mark, .value = ObjectMark::MayHoldInverted}};
        if (const int result = D_CreateRegion(Select::NewHandle, attributes, &outline); result < 0) {
            LogMessage2(log, formatted("zone %d is refused: %d", int(k), result).c_str());
            return result;
        }
        ++taken;
    }
    Lang_EnableSubstitutions(settingInt("substitutions", 1) != 0);
    return taken;
}

int addZone(const RectList& parts, int order) {
    for (const int handle : Obj_Handles({Select::Zone, Select::Picture}))
        if (Obj_At(handle)->order >= order) Obj_SetAttr(handle, ObjectAttribute::Order, Obj_At(handle)->order + 1);
    const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Zone},
                                 {.id = ObjectAttribute::OutlineForm, .value = OutlineForm::Rectangles},
                                 {.id = ObjectAttribute::Order, .value = order}};
    const Outline outline{.rects = parts};
    return Obj_SetAttrs(Select::NewHandle, entries, &outline);
}
