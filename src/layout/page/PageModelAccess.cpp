/*
 * Answers the calls of a PageAccessTable straight from a PageContext: a number is looked up on
 * each call, and the record found is read or changed in place. Text blocks hang in a chain, while
 * tables, pictures and rulings lie in containers of their own, so a number is searched only among
 * the records that the method is about. Blocks point at the record of their table, which is why
 * tables are removed and changed with care for those pointers. Only the blocks under construction
 * in zoneBlocks_ are kept outside the page, until they are appended or cleared.
 */
#include "layout/page/PageModelAccess.h"

#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "imaging/rects/BoxUnion.h"
#include "pagetext/FontTable.h"
#include "pagetext/PageModelChains.h"
#include "pagetext/TextBlockJoin.h"
#include "pagetext/TextBlockSplit.h"

#include <algorithm>

namespace {

// The first record whose member id equals number, or null. The pointer leads into the container
// itself, so writing through it changes the page.
template<class Records, class Id> auto* findRecord(Records& records, int number, Id id) {
    const auto found = std::ranges::find(records, number, id);
    return found == records.end() ? nullptr : &*found;
}

class PageModelAccess final : public PageAccessTable {
public:
    explicit PageModelAccess(PageContext& page) : page_(page) {}

    Box GetPageBox() override { return page_.text; }

    std::vector<PageBlock> Blocks() override {
        std::vector<PageBlock> blocks;
        // Blocks come in the order of the chain, which SetReadingOrder rebuilds. A cell tells its
        // table by the linked record, not by linkZoneId.
        for (const TextBlockRecord* block = page_.blocks.first; block; block = block->next)
            blocks.push_back({block->objectId, block->layout.kind, block->zoneRecord ? block->zoneRecord->zoneId : -1});
        return blocks;
    }

    std::vector<PageRule> Rulings() override {
        std::vector<PageRule> rules;
        // A ruling that SetRulingStyle has given a gap other than 0, or put in a text, is missing
        // from the next list.
        for (const PageRuling& ruling : page_.rulings)
            if (ruling.inRegion && !ruling.inText && ruling.gap == 0)
                rules.push_back({.id = ruling.sequence,
                                 .isHorizontal = ruling.horizontal,
                                 .x = ruling.x,
                                 .y = ruling.y,
                                 .length = ruling.length,
                                 .thickness = ruling.thickness});
        return rules;
    }

    std::vector<PagePicture> Pictures() override {
        std::vector<PagePicture> pictures;
        for (const ZoneEntry& entry : page_.zoneEntries) pictures.push_back({entry.objectId, entry.box});
        return pictures;
    }

    std::optional<Box> GetBlockBox(int number) override {
        const TextBlockRecord* block = findBlock(page_, number);
        return block ? std::optional(block->text) : std::nullopt;
    }
    std::optional<Box> GetOuterBox(int number) override {
        const TextBlockRecord* block = findBlock(page_, number);
        return block ? std::optional(block->box) : std::nullopt;
    }
    void SetOuterBox(int number, const Box& box) override {
        if (TextBlockRecord* block = findBlock(page_, number)) block->box = box;
    }
    void SetBorders(int number, const Borders& borders) override {
        if (TextBlockRecord* block = findBlock(page_, number)) block->borders = borders;
    }

    std::optional<Box> GetRegionBox(int number) override {
        // Only zoneEntries are searched here, and the answer is layoutBox, whereas Pictures()
        // tells the entry's other box. SetRegionBox changes layoutBox alone, so the list of
        // pictures keeps its boxes.
        const ZoneEntry* entry = findRecord(page_.zoneEntries, number, &ZoneEntry::objectId);
        return entry ? std::optional(entry->layoutBox) : std::nullopt;
    }
    void SetRegionBox(int number, const Box& box) override {
        if (ZoneEntry* entry = findRecord(page_.zoneEntries, number, &ZoneEntry::objectId)) entry->layoutBox = box;
    }

    bool IsMarkedBlock(int number) override {
        const TextBlockRecord* block = findBlock(page_, number);
        return block && block->isInverted;
    }
    // The text mark is a bit in the block's layout flags, so SetBlockFlag with the same bit has
    // the same effect as SetTextBlock.
    bool IsTextBlock(int number) override { return TestBlockFlag(number, LayoutFlag::Text); }
    void SetTextBlock(int number, bool isText) override { SetBlockFlag(number, LayoutFlag::Text, isText); }
    int GetBlockKind(int number) override {
        const LayoutValues* values = GetBlockValues(number);
        return values ? values->kind : int(LayoutKind::Text);
    }
    void SetBlockKind(int number, int kind) override {
        if (LayoutValues* values = GetBlockValues(number)) values->kind = kind;
    }
    // Hands out the block's own values, not a copy: what a caller writes through the pointer is on
    // the page at once. The flag, kind and point methods all go through here, and thus do nothing
    // for an unknown number.
    LayoutValues* GetBlockValues(int number) override {
        TextBlockRecord* block = findBlock(page_, number);
        return block ? &block->layout : nullptr;
    }
    void SetBlockPoints(int number, std::span<const ColumnSpan> spans) override {
        if (LayoutValues* values = GetBlockValues(number)) values->points.assign(spans.begin(), spans.end());
    }
    int GetBlockAlignment(int number) override {
        const TextBlockRecord* block = findBlock(page_, number);
        return block ? block->alignment : int(BlockAlignment::Unknown);
    }
    void SetBlockAlignment(int number, int alignment) override {
        if (TextBlockRecord* block = findBlock(page_, number)) block->alignment = alignment;
    }

    int GetBlockFont(int number) override {
        const TextBlockRecord* block = findBlock(page_, number);
        return block ? Fa_DominantFont(*block) : 0;
    }
    TextLook GetFontStyle(int number) override {
        const FontTableEntry& font = Fa_Font(number);
        // textHeight and strokeMeasure stay at -1, since the font table settles size and boldness.
        // As isBold is set, callers have no need to judge by strokes.
        return {.size = font.pointSize,
                .isBold = font.isBold(),
                .isSlanted = font.isItalic(),
                .hasFixedPitch = font.pitch != variablePitch};
    }
    TextLook GetBlockFontInfo(int number) override { return GetFontStyle(GetBlockFont(number)); }
    int GetBlockLineCount(int number) override { return int(Lines(number).size()); }
    std::vector<LineEnds> Lines(int number) override {
        std::vector<LineEnds> ends;
        const TextBlockRecord* block = findBlock(page_, number);
        // An unknown block starts the loop with null and so gives an empty list, which makes
        // GetBlockLineCount 0.
        for (const PageLine* line = block ? block->lines.first : nullptr; line; line = line->next)
            ends.push_back({line->left, line->right});
        return ends;
    }

    std::vector<PageWord> Words(int number) override {
        std::vector<PageWord> words;
        const TextBlockRecord* block = findBlock(page_, number);
        for (const PageLine* line = block ? block->lines.first : nullptr; line; line = line->next) {
            // A line without a first character has no words to tell. Its number is still used up,
            // because numbers come from line->index and not from a count of the words.
            if (line->firstChar < 0) continue;
            words.push_back({line->index + 1, inTenths(line->firstWord.box)});
            // The line itself holds its first word, and each later one hangs on the gap before it.
            // Markup whose gapRight is unset is passed over, as no word is taken from it.
            for (const WhiteMarkup* gap = line->markup.first; gap; gap = gap->next)
                if (gap->gapRight != unset) words.push_back({line->index + 1, inTenths(gap->word.box)});
        }
        return words;
    }

    // Links the block to the table, or frees it from its table if zone names none. The pointer,
    // linkZoneId and the Cell flag are changed together and must stay in step. In the second case
    // the answer is false although the block was changed; FreeZoneRecord relies on that way of
    // unlinking.
    bool SetBlockOrderLink(int number, int zone) override {
        TextBlockRecord* block = findBlock(page_, number);
        if (!block) return false;
        block->zoneRecord = findRecord(page_.zoneRecords, zone, &ZoneRecord::zoneId);
        block->linkZoneId = block->zoneRecord ? zone : noZone;
        // The table's box takes in the box of its new cell. Nothing here makes it smaller again
        // when a cell leaves.
        if (block->zoneRecord) Box_Union(block->zoneRecord->box, block->box);
        SetBlockFlag(number, LayoutFlag::Cell, block->zoneRecord);
        return block->zoneRecord;
    }
    int BuildZoneList() override {
        // The number is picked before the record is added, so that the new record's own number
        // plays no part in the search.
        const int number = lowestFreeNumber(page_);
        page_.zoneRecords.emplace_back().zoneId = number;
        return number;
    }
    void FreeZoneRecord(int number) override {
        // Cells are unlinked before the record goes, otherwise their zoneRecord would point at a
        // removed one. They stay in the chain of blocks.
        for (TextBlockRecord* block = page_.blocks.first; block; block = block->next)
            if (block->zoneRecord && block->zoneRecord->zoneId == number) SetBlockOrderLink(block->objectId, noZone);
        page_.zoneRecords.remove_if([number](const ZoneRecord& zone) { return zone.zoneId == number; });
    }
    std::optional<ZoneRecord> GetZone(int number) override {
        const ZoneRecord* zone = findRecord(page_.zoneRecords, number, &ZoneRecord::zoneId);
        // This is a copy: changes to it reach the page only through SetZone.
        return zone ? std::optional(*zone) : std::nullopt;
    }
    void SetZone(const ZoneRecord& changed) override {
        // The record is overwritten where it lies, so the pointers that cells hold to it remain
        // good. All fields are replaced, hence a caller should start from what GetZone gave.
        if (ZoneRecord* zone = findRecord(page_.zoneRecords, changed.zoneId, &ZoneRecord::zoneId)) *zone = changed;
    }

    void SetRulingStyle(int number, int gap, bool isInText) override {
        PageRuling* ruling = findRecord(page_.rulings, number, &PageRuling::sequence);
        if (!ruling) return;
        ruling->gap = gap;
        ruling->inText = isInText;
    }

    bool JoinBlocks(int first, int second) override { return Zone_JoinTextBlocks(page_, first, second); }

    std::optional<int> SplitBlock(int number, SplitAt side, int position) override {
        return side == SplitAt::Line ? splitAfterLine(page_, number, position) : splitAtColumn(page_, number, position);
    }
    void DeleteBlock(int number) override {
        if (const TextBlockRecord* block = findBlock(page_, number)) unlink(page_.blocks, *block);
    }
    bool MakeZoneRecord(int number, int zone, int firstWord, int lastWord) override {
        return zoneBlocks_.take(number, zone, firstWord, lastWord);
    }
    void FreeZoneRecords() override { zoneBlocks_.appendToPage(); }
    void ResetZoneRecords() override { zoneBlocks_.clear(); }

    // Puts the named blocks first and the rest behind them as they stood, then builds the chain
    // anew. Unknown numbers are skipped, and a number given twice counts at its first place.
    void SetReadingOrder(std::span<const int> numbers) override {
        std::vector<TextBlockRecord*> order;
        const auto append = [&](TextBlockRecord* block) {
            if (block && std::ranges::find(order, block) == order.end()) order.push_back(block);
        };
        for (const int number : numbers) append(findBlock(page_, number));
        for (TextBlockRecord* block = page_.blocks.first; block; block = block->next) append(block);
        // The blocks share out the sequence numbers they already have, so those of pictures stay
        // untouched. With A, B, C at 1, 4, 5 and a picture at 2, the order C, A gives C 1, A 4 and
        // B 5.
        std::vector<int> places; // between those of the pictures
        for (const TextBlockRecord* block : order) places.push_back(block->zoneSequence);
        std::ranges::sort(places);
        // Emptied only now, since the loop above still walks the old chain. Every block is in
        // order by then, so none is lost.
        page_.blocks = {};
        for (size_t i = 0; i < order.size(); ++i) {
            TextBlockRecord* block = order[i];
            block->zoneSequence = places[i];
            // Cut off the old successor before linking, or the block would bring its former
            // neighbours along.
            block->next = nullptr;
            link(page_.blocks, *block);
        }
    }

private:
    static constexpr int noZone = -2;

    // Word boxes are in pixels or already in tenths of a millimetre, depending on the parameter.
    // Pixels are converted by axis, as the two resolutions may differ.
    Box inTenths(const Box& word) const {
        if (!Eng_GetParam(Param::BoxesInPixels)) return word;
        return {.left = tenthsOfMm(word.left, page_.xResolution),
                .top = tenthsOfMm(word.top, page_.yResolution),
                .right = tenthsOfMm(word.right, page_.xResolution),
                .bottom = tenthsOfMm(word.bottom, page_.yResolution)};
    }

    PageContext& page_;
    // Must be declared after page_, from which it is initialised.
    ZoneBlocks zoneBlocks_{page_};
};

} // namespace

std::unique_ptr<PageAccessTable> pageModelAccess(PageContext& page) { return std::make_unique<PageModelAccess>(page); }
