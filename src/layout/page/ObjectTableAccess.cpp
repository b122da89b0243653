/*
 * Lets the layout code read and change the object table of the engine through PageAccessTable.
 * Boxes, rulings, words and zone bounds go out in tenths of a millimetre and come back into
 * pixels, so the layout need not know the resolution. The constructor gives every zone a layout
 * record, and the methods that change a block's values reach it through GetBlockValues, which is
 * null without one. The kind in that record and the type of the object are two views of one block,
 * which the setters keep in step.
 */
#include "layout/page/ObjectTableAccess.h"

#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "engine/Rulings.h"
#include "fragments/GroupMetrics.h"
#include "fragments/RegionGroups.h"
#include "pipeline/regions/MergingSteps.h"
#include "pipeline/regions/ObjectMerging.h"
#include "pipeline/text/ObjectRunStats.h"

#include <algorithm>

namespace {

// Each direction has its own resolution: 100 pixels are 127 tenths at 200 dpi, but 254 at 100 dpi.
int across(int pixels) { return tenthsOfMm(pixels, Eng_Page().xDpi); }
int down(int pixels) { return tenthsOfMm(pixels, Eng_Page().yDpi); }
// An inch has 254 tenths, and adding half of that rounds to the nearest pixel: 100 tenths at 300
// dpi give 30127 / 254, so 118. The product is taken in 64 bits so that it cannot overflow.
int pixels(int tenths, int dpi) { return int((int64_t{tenths} * dpi + 127) / 254); }

Box inTenths(const Box& box) {
    return {.left = across(box.left), .top = down(box.top), .right = across(box.right), .bottom = down(box.bottom)};
}

Box inPixels(const Box& tenths) {
    const int xDpi = Eng_Page().xDpi, yDpi = Eng_Page().yDpi;
    return {.left = pixels(tenths.left, xDpi),
            .top = pixels(tenths.top, yDpi),
            .right = pixels(tenths.right, xDpi),
            .bottom = pixels(tenths.bottom, yDpi)};
}

bool isRulingZone(const RegionObject& zone) {
    return zone.type == ObjectType::VerticalRuling || zone.type == ObjectType::HorizontalRuling;
}

// Chained zones are no blocks of their own; SetBlockKind reaches them from the first one through
// chainNext.
bool isBlock(const RegionObject& zone) { return !isRulingZone(zone) && zone.type != ObjectType::Chained; }

std::vector<int> zonesThat(bool (*holds)(const RegionObject&)) {
    std::vector<int> zones = Obj_Handles(Select::Zone);
    std::erase_if(zones, [&](int handle) { return !holds(*Obj_At(handle)); });
    return zones;
}

// The kind as the object's type has it, which its finder set.
int kindByType(const RegionObject& object) {
    switch (object.type) {
    case ObjectType::Headline: return LayoutKind::Headline;
    case ObjectType::TimeStamp: return LayoutKind::TimeStamp;
    default: return LayoutKind::Text;
    }
}

// A chained zone keeps its type, whatever its kind, as the type is what marks it as part of a
// chain. The default depends on the order of the LayoutKind constants: a kind without a case
// becomes a footer from LayoutKind::Footer upwards and a header below it, so a new kind needs a
// case here.
int typeByKind(const LayoutValues& values, int type) {
    if (type == ObjectType::Chained) return type;
    switch (values.kind) {
    case LayoutKind::CaptionOrInset: return values.reference > 0 ? ObjectType::Caption : ObjectType::Inset;
    case LayoutKind::TimeStamp: return ObjectType::TimeStamp;
    case LayoutKind::Headline: return ObjectType::Headline;
    case LayoutKind::Undefined: return ObjectType::Undefined;
    case LayoutKind::Text: return type == ObjectType::ClassMaskZone ? type : ObjectType::Plain; // specks still go
    default: return values.kind >= LayoutKind::Footer ? ObjectType::Footer : ObjectType::Header;
    }
}

// A record that is there already keeps its values. Flags are only added, so one set earlier stays
// even if the type has changed since.
void giveLayout(RegionObject& zone) {
    if (!zone.layout) {
        zone.layout = std::make_shared<LayoutRecord>();
        LayoutValues& values = zone.layout->values;
        values.columnValue = values.startColumn = values.endColumn = values.startRow = values.endRow = -1;
    }
    if (zone.type == ObjectType::Chained) {
        zone.layout->values.flags |= LayoutFlag::Cell;
        zone.layout->orderLink = zone.chainHead;
    }
    if (zone.type == ObjectType::Headline) zone.layout->values.flags |= LayoutFlag::Headline;
    if (Obj_IsTextType(zone.handle)) zone.layout->values.flags |= LayoutFlag::Text;
}

class ObjectTableAccess final : public PageAccessTable {
public:
    // Zones that are made later get no record from this access.
    ObjectTableAccess() {
        for (const int handle : Obj_Handles(Select::Zone)) giveLayout(*Obj_At(handle));
    }

    Box GetPageBox() override {
        return {.left = 0, .top = 0, .right = across(Eng_Page().width), .bottom = down(Eng_Page().height)};
    }

    std::vector<PageBlock> Blocks() override {
        std::vector<PageBlock> blocks;
        for (const int handle : zonesThat(isBlock)) blocks.push_back({handle, kindByType(*Obj_At(handle))});
        return blocks;
    }

    std::vector<PageRule> Rulings() override {
        std::vector<PageRule> rules;
        int id = 0;
        for (const bool isHorizontal : {true, false})
            for (const RulingRecord& ruling : isHorizontal ? Eng_GetHorizontalRulings() : Eng_GetVerticalRulings()) {
                const auto& box = ruling.box;
                // Counted before the test, so that an id is the place in the two lists, horizontal
                // ones first. With 4 horizontal rulings the second vertical one is 6, even if some
                // before it stand in text and are left out.
                ++id;
                if (Eng_IsInText(ruling, isHorizontal)) continue;
                rules.push_back({.id = id,
                                 .isHorizontal = isHorizontal,
                                 .x = across((box.left + box.right) / 2),
                                 .y = down((box.top + box.bottom) / 2),
                                 .length = isHorizontal ? across(box.right - box.left) : down(box.bottom - box.top),
                                 .thickness = 1});
            }
        return rules;
    }

    std::vector<PagePicture> Pictures() override {
        std::vector<PagePicture> pictures;
        for (const int handle : Obj_Handles(Select::Picture)) pictures.push_back({handle, *GetRegionBox(handle)});
        return pictures;
    }

    std::optional<Box> GetRegionBox(int handle) override {
        const RegionObject* object = Obj_At(handle);
        return object ? std::optional(inTenths(object->outline.box)) : std::nullopt;
    }
    // At 600 dpi a tenth covers more than two pixels, so a box that is read and written back need
    // not land on the same pixels.
    void SetRegionBox(int handle, const Box& box) override { Pg_SetObjectBox(handle, inPixels(box)); }

    bool IsMarkedBlock(int block) override {
        const RegionObject* object = Obj_At(block);
        return object && object->mark == ObjectMark::Inverted;
    }

    bool IsTextBlock(int block) override { return TestBlockFlag(block, LayoutFlag::Text) || Obj_IsTextType(block); }
    // Flag and type must change together, because IsTextBlock is content with either of them.
    void SetTextBlock(int block, bool isText) override {
        if (!GetBlockValues(block)) return;
        SetBlockFlag(block, LayoutFlag::Text, isText);
        Obj_At(block)->type = isText ? ObjectType::Text : ObjectType::Plain;
    }

    int GetBlockKind(int block) override {
        const LayoutValues* values = GetBlockValues(block);
        if (!values) return LayoutKind::Text;
        const int kind = kindByType(*Obj_At(block));
        // A headline or time stamp by type wins over the stored kind; the stored one counts only
        // where the type says nothing special.
        return kind == LayoutKind::Text ? values->kind : kind;
    }

    void SetBlockKind(int block, int kind) override {
        LayoutValues* values = GetBlockValues(block);
        if (!values) return;
        // Stored first, since typeByKind reads the kind from these values. For a caption or inset
        // it reads the reference too, so that must be set before the call.
        values->kind = kind;
        RegionObject& object = *Obj_At(block);
        if (!Obj_IsTextType(block)) {
            object.type = typeByKind(*values, object.type);
            return;
        }
        // An object of a text type keeps its type, unless it becomes a caption.
        values->flags |= LayoutFlag::Text;
        if (kind != LayoutKind::CaptionOrInset) return;
        object.type = ObjectType::TextCaption;
        // The rest of the chain takes the kind but not the type. The count of steps ends the loop
        // even if the links run in a circle.
        for (int next = object.chainNext, steps = 0; next > 0 && steps < highestHandle && Obj_At(next); ++steps) {
            if (LayoutValues* chained = GetBlockValues(next)) chained->kind = kind;
            next = Obj_At(next)->chainNext;
        }
    }

    // The pointer leads into the object's own record: writing through it changes the block, and it
    // must not be kept longer than that record. Null stands for a missing object as well as for
    // one without a record.
    LayoutValues* GetBlockValues(int block) override {
        const RegionObject* object = Obj_At(block);
        return object && object->layout ? &object->layout->values : nullptr;
    }

    void SetBlockPoints(int block, std::span<const ColumnSpan> spans) override {
        LayoutValues* values = GetBlockValues(block);
        if (!values) return;
        const int dpi = Eng_Page().xDpi;
        // The new spans replace the old ones, and an empty list leaves none. They are stored in
        // pixels, unlike what the caller passes, so whoever reads them through GetBlockValues gets
        // pixels.
        values->points.clear();
        for (const ColumnSpan& span : spans)
            values->points.push_back({pixels(span.first, dpi), pixels(span.last, dpi)});
    }

    TextLook GetBlockFontInfo(int block) override {
        constexpr int leastSlanted = 41, surelySlanted = 50;
        TextLook font;
        const RegionObject* object = Obj_At(block);
        if (!object || !object->runStats) return font;
        const ObjectRunStats& stats = *object->runStats;
        // A letter height of 0 means that none was measured, and the line height stands in.
        font.textHeight = down(stats.letterHeight ? stats.letterHeight : stats.lineHeight);
        font.strokeMeasure = stats.strokeLength;
        // Both must hold: a share of 41 percent with a score of 49 is not slanted.
        font.isSlanted = stats.slantPercent >= leastSlanted && stats.slantScore >= surelySlanted;
        return font;
    }

    int GetBlockLineCount(int block) override {
        const RegionObject* object = Obj_At(block);
        // Never less than 1, also for a missing object or one without statistics.
        return object && object->runStats ? std::max(object->runStats->lineCount, 1) : 1;
    }

    std::vector<PageWord> Words(int block) override {
        std::vector<PageWord> words;
        const std::shared_ptr<FragmentGroupList> groups = Grp_GetRegionFragmentGroups(block);
        int line = 0;
        for (FragmentGroupRecord& group : groups->records) {
            // Each group counts as a line, from 1, and one without words still takes its number.
            ++line;
            for (size_t word = 0; word < group.wordStarts.size(); ++word) {
                OCR::FragmentVector fragments;
                words.push_back({line, inTenths(Frag_CollectGroupFragments(group, word, fragments))});
            }
        }
        return words;
    }

    bool SetBlockOrderLink(int block, int zone) override {
        if (!GetBlockValues(block)) return false;
        Obj_At(block)->layout->orderLink = zone;
        return true;
    }
    std::optional<ZoneRecord> GetZone(int handle) override {
        const RegionObject* object = Obj_At(handle);
        if (!object || !object->zone) return {};
        // A copy, so changes reach the table only through SetZone, which finds the object by the
        // zoneId set here.
        ZoneRecord zone = *object->zone;
        zone.zoneId = handle;
        zone.box = inTenths(zone.box);
        for (int& bound : zone.columnBounds) bound = across(bound);
        for (int& bound : zone.rowBounds) bound = down(bound);
        return zone;
    }
    // The whole record is replaced, not just the box and the bounds. Start from what GetZone
    // returned, or the other fields are lost.
    void SetZone(const ZoneRecord& changed) override {
        const RegionObject* object = Obj_At(changed.zoneId);
        if (!object || !object->zone) return;
        ZoneRecord zone = changed;
        zone.box = inPixels(zone.box);
        for (int& bound : zone.columnBounds) bound = pixels(bound, Eng_Page().xDpi);
        for (int& bound : zone.rowBounds) bound = pixels(bound, Eng_Page().yDpi);
        *object->zone = zone;
    }

    // The first block stays and takes in the second. Blocks with different marks and objects of a
    // text type are refused before anything has changed.
    bool JoinBlocks(int first, int second) override {
        if (!GetBlockValues(first) || !GetBlockValues(second)) return false;
        RegionObject &kept = *Obj_At(first), &gone = *Obj_At(second);
        if (kept.mark != gone.mark || Obj_IsTextType(first) || Obj_IsTextType(second)) return false;
        const bool isHeadline = kept.type == ObjectType::Headline;
        const bool isOneOfThem = isHeadline != (gone.type == ObjectType::Headline);
        if (isOneOfThem && Eng_GetParam(Param::HeadlinesStay) == 1) return false;
        const RegionObject& stronger = isHeadline ? gone : kept; // a headline in a text is text
        // Copied before the merge, because stronger may be the object that goes. If a headline
        // takes in a plain text, these are the values of the text, and the headline gets them
        // afterwards.
        const int type = stronger.type, kind = stronger.layout->values.kind, handles[] = {first, second};
        if (Pg_MergeZoneList(handles, {.takesRulings = true, .staysWhole = true}) < 0) return false;
        if (isOneOfThem) {
            kept.type = type;
            kept.layout->values.kind = kind;
        }
        return true;
    }

    // Marks, text types and headlines are not compared here as in JoinBlocks, so the caller has to
    // choose blocks that belong together.
    bool JoinBlockList(std::span<const int> blocks) override {
        return Pg_MergeZoneList(blocks, {.takesRulings = true, .staysWhole = true}) >= 0;
    }

    void ExcludeBlock(int block) override {
        // Told before the change, so that the watcher still finds the block as it was.
        if (Pg_MergeWatch()) Pg_MergeWatch()("dirt beside the text", block, 0);
        Obj_SetAttr(block, ObjectAttribute::Class, Select::Excluded);
        if (RegionObject* object = Obj_At(block)) object->type = ObjectType::Excluded;
    }

    std::optional<ObjectReading> QueryObject(int block) override { return La_ObjectReader()(block); }

    // Blocks that the caller leaves out follow behind the given ones, then pictures, then rulings.
    // For {7, 3} on a page that also has block 5 and picture 9, the places are 7, 3, 5, 9,
    // numbered from 1. A chained zone gets a place only if it is given.
    void SetReadingOrder(std::span<const int> blocks) override {
        std::vector<int> all(blocks.begin(), blocks.end());
        for (const std::vector<int>& others :
             {zonesThat(isBlock), Obj_Handles(Select::Picture), zonesThat(isRulingZone)})
            for (const int handle : others)
                if (std::ranges::find(all, handle) == all.end()) all.push_back(handle);
        int place = 0;
        for (const int handle : all) Obj_SetAttr(handle, ObjectAttribute::Order, ++place);
    }
};

} // namespace

std::unique_ptr<PageAccessTable> objectTableAccess() { return std::make_unique<ObjectTableAccess>(); }

// The reference lets a caller set the reader by assignment, for all accesses at once. It starts
// with a function that reads nothing, so QueryObject can call it without a test for null; for that
// reason null must not be assigned.
ObjectReader& La_ObjectReader() {
    static ObjectReader reader = [](int) { return std::optional<ObjectReading>(); };
    return reader;
}
