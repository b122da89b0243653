/*
 * Reads tagged text in one pass and builds zones, character boxes and fonts from it. Records that
 * describe a character come before it and gather in pending_, which moves into the last zone once
 * the character arrives. Records about what has just been read, such as a hyphen or a line's end,
 * go to current_ instead. Both current_ and lastZone_ point into std::list elements, which stay in
 * place as the lists grow. Page resolution and fonts must be read before the lines that use them.
 */
#include "bridge/BridgeLog.h"
#include "bridge/TAVOObj.h"
#include "bridge/WarningsLog.h"

#include <algorithm>

namespace {

constexpr int unreadCode = 2, largestPosition = 65535;

class PageTextReader {
public:
    PageTextReader(std::string_view text, TAVO_STPAGE& page, ZoneList& zones, FontList& fonts, uint32_t& letterCount)
        : rest_(text), page_(page), zones_(zones), fonts_(fonts), letterCount_(letterCount) {}

    // White space between records means nothing here, since blanks of the text come as h records.
    // A doubled bracket is one character, as is a single one at the very end. Z and g end the
    // reading, whatever follows.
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

    TAVOObj readGeneric(char tag, int fieldCount) {
        TAVOObj record(tag, fieldCount);
        record.ParseFields(rest_);
        return record;
    }

    void readRecord(char tag) {
        switch (tag) {
        case 'p': page_.ParseFields(rest_); break;
        case 't': addZone(); break;
        case 's': startLine(); break;
        case 'y':
            readGeneric(tag, 0);
            if (current_) current_->endsLine = true;
            break;
        case 'h': addSpaces(readGeneric(tag, 5).number(3)); break;
        // Maps 810 to no doubt and 80 to a doubt of 100; 445 gives 50. It holds for the next
        // character alone, as later ones start from the default again.
        case 'q':
            pending_.doubt =
                int(std::clamp<int64_t>((810 - int64_t(readGeneric(tag, 1).number(0))) * 100 / 730, 0, 100));
            break;
        case 'E': addCharacter(unreadCode); break;
        case 'H':
            if (current_) current_->hasHyphen = true;
            ++letterCount_;
            break;
        case 'Y':
            pending_.ParseFields(rest_);
            // The fifth field, the character, is not in the record: addCharacter fills it in.
            for (int side = 0; side < 4; ++side)
                pending_.setNumber(side, std::clamp(pending_.number(side), 0, largestPosition));
            break;
        case 'b': setBaseline(std::clamp(readGeneric(tag, 6).number(4), -largestPosition, largestPosition)); break;
        case 'f':
            fonts_.emplace_back().ParseFields(rest_);
            pending_.takeFont(fonts_.back());
            break;
        // An unknown font leaves the one in force.
        case 'c':
            if (const TAVO_FONTINFO* font = FindById(fonts_, readGeneric(tag, 1).number(0))) pending_.takeFont(*font);
            break;
        case 'l': addLeader(); break;
        case 'U': isUnderlined_ = !isUnderlined_; break;
        case 'B':
        case 'S': break;
        default: tavoWarning("Warning in ParseTAVO(): Unhandled tag [%c]\n", tag); readGeneric(tag, 0);
        }
    }

    void addZone() {
        TAVO_TZONE zone;
        zone.ParseFields(rest_);
        // A cell does not become the last zone, so the table stays there for the cells that follow
        // it.
        const bool goesIntoTable = lastZone_ && lastZone_->isTable() && zone.isCell();
        ZoneList& list = goesIntoTable ? lastZone_->cells : zones_;
        // Keeps the list sorted by order. Of zones with the same order, the one read later comes
        // first.
        const auto place =
            std::ranges::find_if(list, [&](const TAVO_TZONE& other) { return other.order() >= zone.order(); });
        const auto added = list.insert(place, std::move(zone));
        if (!goesIntoTable) lastZone_ = &*added;
    }

    void startLine() {
        TAVO_STLINE line;
        line.ParseFields(rest_);
        // For a cell this is its table, so the lines and characters of cells gather in the table
        // itself. A line of an unknown zone is dropped, and characters after it stay with the zone
        // before.
        TAVO_TZONE* zone = FindZone(zones_, line.zone());
        if (!zone) return;
        lastZone_ = zone;
        const auto toPixels = [&](int field, int dpi) {
            // An inch has 254 tenths of a millimetre: 508 at 300 dpi becomes 600 pixels.
            const int64_t pixels = int64_t(line.number(field)) * dpi / 254;
            line.setNumber(field, int(std::clamp<int64_t>(pixels, -largestPosition, largestPosition)));
        };
        toPixels(1, page_.xDpi());
        toPixels(2, page_.xDpi());
        toPixels(4, page_.yDpi());
        // A box without a character that marks the start of the line. It is not counted as a
        // letter, but it is current, so a leader that opens the line has something to hang on.
        TAVO_CBOX& opening = zone->boxes.emplace_back();
        opening.spacesBefore = TAVO_CBOX::opensLine;
        opening.baseline = line.baseline();
        if (const TAVO_FONTINFO* font = FindById(fonts_, line.font())) {
            opening.takeFont(*font);
            pending_.takeFont(*font);
        }
        pending_.baseline = line.baseline();
        current_ = &opening;
        zone->lines.push_back(std::move(line));
    }

    void addSpaces(int count) {
        // Each record adds at least one space, even with a count of 0, and the sum stops at 255.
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
        leader->ParseFields(rest_);
        const int glyphs = std::min(leader->glyphCount(pending_.font), 10000);
        // Underscores within underlined text become spaces, and these go to the next character
        // rather than the last.
        if (isUnderlined_ && leader->text(0).starts_with('_')) {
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
        // Four zeros mean that no box came since the last character. The pending font and spaces
        // are kept for the next one that has a box.
        const bool hasBox = pending_.left() || pending_.top() || pending_.right() || pending_.bottom();
        if (!hasBox) {
            tavoWarning("Warning in ParseTAVO(): No cbox for char [%c] -> skipped\n", code);
            return;
        }
        if (!lastZone_) return;
        pending_.setNumber(4, code);
        // Only the font and what was taken from it pass on to the next character. Box, spaces,
        // doubt and baseline start anew, so each character needs a box record of its own.
        TAVO_CBOX next;
        next.style = pending_.style;
        next.sizeByte = pending_.sizeByte;
        next.font = pending_.font;
        current_ = &lastZone_->boxes.emplace_back(std::move(pending_));
        pending_ = std::move(next);
        ++letterCount_;
    }

    std::string_view rest_;
    TAVO_STPAGE& page_;
    ZoneList& zones_;
    FontList& fonts_;
    uint32_t& letterCount_;
    TAVO_CBOX pending_;            // collects the box, font and spaces of the next character
    TAVO_CBOX* current_ = nullptr; // took the last character, or opened the line
    TAVO_TZONE* lastZone_ = nullptr;
    bool isUnderlined_ = false;
};

}

void ParseTavo2Obj(std::string_view text, TAVO_STPAGE& page, ZoneList& zones, FontList& fonts, uint32_t& letterCount) {
    const LogContext log("ParseTavo2Obj", "TAVOObj");
    LogEnter(log, "TAVOBuff=%p BuffSize=%d lLetterCount=%u", static_cast<const void*>(text.data()), int(text.size()),
             letterCount);
    // The boxes keep pointers to the fonts, so the caller must keep the font list as long as the
    // zones.
    PageTextReader(text, page, zones, fonts, letterCount).read();
    LogExit(log, 0);
}
