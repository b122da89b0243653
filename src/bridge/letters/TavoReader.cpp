#include "bridge/letters/TAVOObj.h"
#include "bridge/letters/TaggedFields.h"
#include "bridge/letters/WarningsLog.h"
#include "bridge/module/BridgeLog.h"

#include <algorithm>

namespace {

constexpr int unreadCode = 2, largestPosition = 65535;

class PageTextReader {
public:
    PageTextReader(std::string_view text, Record::PageStart& page, ZoneList& zones, FontList& fonts,
                   uint32_t& letterCount)
        : rest_(text), page_(page), zones_(zones), fonts_(fonts), letterCount_(letterCount) {}

    void read() {
        while (!rest_.empty()) {
            const char c = take();
            if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
            if (c != '[' || rest_.empty()) {
                addCharacter(uint8_t(c));
                continue;
            }
            const char tag = take();
            if (tag == '[')
                addCharacter('[');
            else if (tag == 'Z' || tag == 'g')
                return;
            else
                readRecord(tag);
        }
    }

private:
    char take() {
        const char c = rest_.front();
        rest_.remove_prefix(1);
        return c;
    }

    template<class Record> Record read() {
        Record record{};
        ParseFields(rest_, record);
        return record;
    }

    void readRecord(char tag) {
        switch (tag) {
        case Record::PageStart::letter: ParseFields(rest_, page_); break;
        case Record::ZoneStart::letter: addZone(); break;
        case Record::LineStart::letter: startLine(read<Record::LineStart>()); break;
        case Record::LineEnd::letter:
            read<Record::LineEnd>();
            if (current_) current_->endsLine = true;
            break;
        case Record::Space::letter: addSpaces(read<Record::Space>().widthInCharacters.value_or(0)); break;
        case Record::Confidence::letter:
            pending_.doubt =
                int(std::clamp<int64_t>((810 - int64_t(read<Record::Confidence>().confidence)) * 100 / 730, 0, 100));
            break;
        case 'E': addCharacter(unreadCode); break;
        case 'H':
            if (current_) current_->hasHyphen = true;
            ++letterCount_;
            break;
        case Record::CharacterBox::letter: readBox(); break;
        case Record::WordBox::letter:
            setBaseline(std::clamp(read<Record::WordBox>().baseline, -largestPosition, largestPosition));
            break;
        case Record::Font::letter:
            ParseFields<Record::Font>(rest_, fonts_.emplace_back());
            pending_.takeFont(fonts_.back());
            break;
        case Record::FontChange::letter:
            if (const TAVO_FONTINFO* font = FindById(fonts_, read<Record::FontChange>().font)) pending_.takeFont(*font);
            break;
        case Record::TabLeader::letter: addLeader(); break;
        case 'U': isUnderlined_ = !isUnderlined_; break;
        case 'B':
        case 'S': break;
        default: tavoWarning("Warning in ParseTAVO(): Unhandled tag [%c]\n", tag); skipFields(rest_, tag);
        }
    }

    void readBox() {
        ParseFields<Record::CharacterBox>(rest_, pending_);
        Box& box = pending_.box;
        for (int* side : {&box.left, &box.top, &box.right, &box.bottom}) *side = std::clamp(*side, 0, largestPosition);
    }

    void addZone() {
        TAVO_TZONE zone{};
        ParseFields<Record::ZoneStart>(rest_, zone);
        const bool goesIntoTable = lastZone_ && lastZone_->isTable() && zone.isCell();
        ZoneList& list = goesIntoTable ? lastZone_->cells : zones_;
        const auto place =
            std::ranges::find_if(list, [&](const TAVO_TZONE& other) { return other.order >= zone.order; });
        const auto added = list.insert(place, std::move(zone));
        if (!goesIntoTable) lastZone_ = &*added;
    }

    void startLine(const Record::LineStart& start) {
        TAVO_TZONE* zone = FindZone(zones_, start.zone);
        if (!zone) return;
        lastZone_ = zone;
        const auto toPixels = [](int tenths, int dpi) {
            return int(std::clamp<int64_t>(int64_t(tenths) * dpi / 254, -largestPosition, largestPosition));
        };
        const TAVO_STLINE line{toPixels(start.zoneLeft, page_.xDpi) + toPixels(start.indent, page_.xDpi),
                               toPixels(start.baseline.value_or(0), page_.yDpi)};
        TAVO_CBOX& opening = zone->boxes.emplace_back();
        opening.spacesBefore = TAVO_CBOX::opensLine;
        opening.baseline = line.baseline;
        if (const TAVO_FONTINFO* font = FindById(fonts_, start.font.value_or(0))) {
            opening.takeFont(*font);
            pending_.takeFont(*font);
        }
        pending_.baseline = line.baseline;
        current_ = &opening;
        zone->lines.push_back(line);
    }

    void addSpaces(int count) {
        pending_.spacesBefore = std::min(pending_.spacesBefore + std::clamp(count, 1, 255), 255);
    }

    void setBaseline(int baseline) {
        if (baseline != 0)
            pending_.baseline = baseline;
        else
            tavoWarning("Warning in TVC_WBOX: baseline is 0 -> skipped\n");
    }

    void addLeader() {
        auto leader = std::make_unique<TAVO_LEADER>();
        ParseFields<Record::TabLeader>(rest_, *leader);
        const int glyphs = std::min(leader->glyphCount(pending_.font), 10000);
        if (isUnderlined_ && leader->text.starts_with('_')) {
            addSpaces(glyphs);
        } else if (current_ && !current_->leader) {
            current_->leader = std::move(leader);
            current_->leaderGlyphs = glyphs * 4;
            letterCount_ += uint32_t(current_->leaderGlyphs);
        } else {
            tavoWarning("Warning in ParseTAVO(): Double leader arrived at %u -> the second skipped\n", letterCount_);
        }
    }

    void addCharacter(int code) {
        const Box& box = pending_.box;
        const bool hasBox = box.left || box.top || box.right || box.bottom;
        if (!hasBox) {
            tavoWarning("Warning in ParseTAVO(): No cbox for char [%c] -> skipped\n", code);
            return;
        }
        if (!lastZone_) return;
        pending_.character = code;
        TAVO_CBOX next;
        next.style = pending_.style;
        next.sizeByte = pending_.sizeByte;
        next.font = pending_.font;
        current_ = &lastZone_->boxes.emplace_back(std::move(pending_));
        pending_ = std::move(next);
        ++letterCount_;
    }

    std::string_view rest_;
    Record::PageStart& page_;
    ZoneList& zones_;
    FontList& fonts_;
    uint32_t& letterCount_;
    TAVO_CBOX pending_;            // collects the box, font and spaces of the next character
    TAVO_CBOX* current_ = nullptr; // took the last character, or opened the line
    TAVO_TZONE* lastZone_ = nullptr;
    bool isUnderlined_ = false;
};

}

void ParseTavo2Obj(std::string_view text, Record::PageStart& page, ZoneList& zones, FontList& fonts,
                   uint32_t& letterCount) {
    const LogContext log("ParseTavo2Obj", "TAVOObj");
    LogEnter(log, "TAVOBuff=%p BuffSize=%d lLetterCount=%u", static_cast<const void*>(text.data()), int(text.size()),
             letterCount);
    PageTextReader(text, page, zones, fonts, letterCount).read();
    LogExit(log, 0);
}
