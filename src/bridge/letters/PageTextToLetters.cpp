#include "bridge/letters/InkMeasure.h"
#include "bridge/letters/PageLetters.h"
#include "bridge/letters/TAVOObj.h"
#include "bridge/letters/WarningsLog.h"
#include "bridge/module/BridgeLog.h"
#include "host/CodePages.h"
#include "host/HostSettings.h"
#include "imaging/rects/BoxSize.h"
#include "text/Signs.h"

#include <algorithm>
#include <optional>
#include <string>

using namespace hostara;

namespace {

constexpr int leaderDoubt = 20;
constexpr int heightWithoutFont = 64, hyphenWithoutFont = 20; // tenths of a millimetre

char16_t ReplaceTypographicChar(char16_t code) {
    switch (code) {
    case 0x2013:
    case 0x2014: return u'-';
    case 0x00BE:
    case 0x00F7: return unreadCharacter;
    default: return code;
    }
}

// Letters whose ink ends below or above the baseline say nothing of it.
bool standsOnBaseline(char16_t code) {
    return std::u16string_view(u",(){}/Qjgpq").find(code) == std::u16string_view::npos;
}

int toPixels(int64_t tenthsOfMm, int dpi) { return int(std::clamp<int64_t>(tenthsOfMm * dpi / 254, -65535, 65535)); }

class LetterWalk {
public:
    LetterWalk(const Page& page, int codePage, uint32_t letterLimit)
        : page_(page), codePage_(codePage), limit_(letterLimit),
          correctsBaseline_(settingInt("qvx_correct_char_baseline", 1) != 0),
          measuresHyphens_(settingInt("qvx_exact_hyphen_box", 1) != 0),
          keepsCurvedQuotes_(settingInt("typographic-quotes", 1) != 0) {}

    std::vector<Letter> walk(const ZoneList& zones) {
        for (const TAVO_TZONE& zone : zones)
            if (!walkZone(zone)) break;
        if (!letters_.empty()) letters_.back().flags |= LetterFlag::EndsPage;
        return std::move(letters_);
    }

private:
    // False once all letters that the reader counted are made.
    bool walkZone(const TAVO_TZONE& zone) {
        auto line = zone.lines.begin();
        if (line != zone.lines.end()) startLine(*line, zone);
        for (const TAVO_CBOX& box : zone.boxes) {
            if (made_ == limit_) return false;
            if (box.baseline != -1) lineBaseline_ = runningBaseline_ = box.baseline;
            if (box.spacesBefore != TAVO_CBOX::opensLine) addCharacter(box);
            pendingSpaces_ = 0;
            if (box.leader) BuildLetterList(box);
            if (box.hasHyphen && !letters_.empty()) {
                if (made_ == limit_) return false;
                addHyphen(box);
            }
            if (box.endsLine && line != zone.lines.end() && ++line != zone.lines.end()) startLine(*line, zone);
        }
        return true;
    }

    void startLine(const TAVO_STLINE& line, const TAVO_TZONE& zone) {
        lineBaseline_ = runningBaseline_ = line.baseline;
        zone_ = GetZoneID(line, zone);
    }

    int GetZoneID(const TAVO_STLINE& line, const TAVO_TZONE& zone) const {
        for (size_t k = size_t(std::max(zone.order, 0)); k < page_.zones.size(); ++k) {
            const Zone& candidate = page_.zones[k];
            if (candidate.kind != ZoneKind::Ignored && candidate.module == thisModule &&
                candidate.contains(line.start, line.baseline))
                return int(k);
        }
        tavoWarning("Warning in GetZoneID(): Can't find zone for line start: left=%u; baseline=%u -> "
                    "pZoneObj->GetOutputOrder() is used\n",
                    unsigned(line.start), unsigned(line.baseline));
        return zone.order;
    }

    int sizeOf(const TAVO_CBOX& box) const {
        const int size = box.font ? toPixels(box.font->height(), page_.image.xDpi) : 0;
        return size ? size : box.sizeByte * page_.image.xDpi / 100;
    }

    void addCharacter(const TAVO_CBOX& box) {
        Letter letter;
        letter.left = box.box.left;
        letter.top = box.box.top;
        letter.width = std::max(Box_Width(box.box), 0);
        letter.height = Box_Height(box.box);
        letter.style = box.style;
        letter.size = sizeOf(box);
        letter.zone = zone_;
        setCode(letter, box.character, codePage_);
        letter.doubt = letter.code == unreadCharacter ? unreadDoubt : box.doubt;
        letter.baseline = baselineOf(box, letter);
        const bool isBehindLeader = leaderTouch_ && followsWhite(letter, *leaderTouch_);
        leaderTouch_.reset();
        addSpacesBefore(letter, pendingSpaces_ | box.spacesBefore | int(isBehindLeader));
        if (box.endsLine && !box.hasHyphen && !box.leader)
            letter.flags |= LetterFlag::EndsLine | (letter.code == u'-' ? 0 : LetterFlag::EndsWord);
        if (box.leader) letter.flags |= LetterFlag::EndsWord;
        letters_.push_back(std::move(letter));
        ++made_;
    }

    static char16_t unicodeOf(int character, int codePage) {
        if (const char16_t square = Sign::unicodeOfSquare(character)) return square;
        const bool isUnread = character == 1 || character == 2 || (character >= 0x10 && character <= 0x12);
        char16_t code = 0;
        return !isUnread && toUnicode(codePage, uint8_t(character), code) ? code : unreadCharacter;
    }

    // What was replaced is the alternative.
    void setCode(Letter& letter, int character, int codePage) const {
        const int wanted = keepsCurvedQuotes_ ? character : Sign::straightForm(character);
        const char16_t code = unicodeOf(character, codePage);
        letter.code = ReplaceTypographicChar(unicodeOf(wanted, codePage));
        if (letter.code != code) LetterContainer::addAlternative(letter, code);
    }

    int baselineOf(const TAVO_CBOX& box, const Letter& letter) {
        if (runningBaseline_ == 0) {
            tavoWarning("Warning in baseline detection: there is no initial baseline info, letter height is used\n");
            lineBaseline_ = runningBaseline_ = letter.top + letter.height - 1;
            return letter.top + letter.height;
        }
        if (!correctsBaseline_ || box.baseline != -1) return lineBaseline_ + 1;
        if (std::abs(runningBaseline_ - box.box.bottom) < letter.height / 5 && standsOnBaseline(letter.code))
            runningBaseline_ = box.box.bottom;
        return (std::abs(runningBaseline_ - lineBaseline_) <= 2 ? lineBaseline_ : runningBaseline_) + 1;
    }

    // Words whose boxes touch keep their space, with no width.
    void addSpacesBefore(const Letter& letter, int count) {
        if (count <= 0 || letters_.empty()) return;
        Letter& previous = letters_.back();
        previous.flags |= LetterFlag::EndsWord;
        Letter space;
        space.left = previous.left + previous.width;
        space.width = std::max(letter.left - space.left, 0);
        space.code = u' ';
        space.spaces = count;
        space.zone = zone_;
        letters_.push_back(std::move(space));
    }

    InkWindow windowOf(const TAVO_CBOX& box, int left, int lengthInTenths) const {
        const int height = box.font && box.font->height() > 0 ? box.font->height() : heightWithoutFont;
        return {left, toPixels(lengthInTenths, page_.image.xDpi), runningBaseline_,
                toPixels(height, page_.image.yDpi) * 7 / 8};
    }

    void followBaseline(const InkGlyph& glyph, int windowHeight) {
        if (std::abs(runningBaseline_ - glyph.bottom) < windowHeight / 5) runningBaseline_ = glyph.bottom;
    }

    // The letter stands further behind the last one than that.
    bool followsWhite(const Letter& letter, int touch) const {
        if (letters_.empty() || letters_.back().flags & LetterFlag::EndsLine) return false;
        return letter.left - letters_.back().left - letters_.back().width > touch;
    }

    // Makes letters of the leader's glyphs as the image shows them. A leader without ink is still a gap between words.
    void BuildLetterList(const TAVO_CBOX& box) {
        const TAVO_LEADER& leader = *box.leader;
        const std::string& text = leader.text;
        const int character = text.empty() ? ' ' : uint8_t(text.front());
        const InkWindow window = windowOf(box, toPixels(std::max(leader.left, 0), page_.image.xDpi) + 1, leader.width);
        const int most = int(std::min<int64_t>(box.leaderGlyphs, int64_t(limit_) - int64_t(made_)));
        const std::vector<InkGlyph> glyphs = findGlyphs(page_.image, window, most, GlyphBottom::FirstBlankRow);
        const int touch = 3 * window.height / 8;
        for (const InkGlyph& glyph : glyphs) {
            if (character != ',' && character != '-') followBaseline(glyph, window.height);
            Letter letter = glyphLetter(glyph, box);
            setCode(letter, character, CodePage::Western);
            letter.doubt = leaderDoubt;
            if (&glyph == &glyphs.front() && followsWhite(letter, touch)) addSpacesBefore(letter, 1);
            letters_.push_back(std::move(letter));
            ++made_;
        }
        if (letters_.empty() || (glyphs.empty() && letters_.back().flags & LetterFlag::EndsLine)) return;
        letters_.back().flags |= LetterFlag::EndsWord | (box.endsLine ? LetterFlag::EndsLine : 0);
        if (glyphs.empty())
            pendingSpaces_ = 1;
        else
            leaderTouch_ = touch;
    }

    Letter glyphLetter(const InkGlyph& glyph, const TAVO_CBOX& box) const {
        Letter letter;
        letter.left = glyph.left;
        letter.width = glyph.width;
        letter.top = glyph.top;
        letter.height = glyph.bottom - glyph.top;
        letter.baseline = runningBaseline_;
        letter.style = box.style;
        letter.size = sizeOf(box);
        letter.zone = letters_.empty() ? zone_ : letters_.back().zone;
        return letter;
    }

    void addHyphen(const TAVO_CBOX& box) {
        const Letter& last = letters_.back();
        const int left = last.left + last.width;
        std::optional<Letter> hyphen = measuresHyphens_ ? measuredHyphen(box, left) : std::nullopt;
        if (!hyphen) {
            hyphen = last;
            hyphen->left = left;
            hyphen->top = box.box.top;
            hyphen->height = Box_Height(box.box);
            const int width =
                box.font ? int(int64_t(box.font->leaderUnit()) * page_.image.xDpi / 25400) : 2 * last.height;
            hyphen->width = std::clamp(width, 1, std::max(page_.image.width - left, 1));
        }
        hyphen->code = u'-';
        hyphen->zone = zone_;
        hyphen->alternatives.clear();
        hyphen->doubt = last.doubt;
        hyphen->flags = last.flags | (box.endsLine ? LetterFlag::EndsLine : 0);
        letters_.push_back(std::move(*hyphen));
        ++made_;
    }

    std::optional<Letter> measuredHyphen(const TAVO_CBOX& box, int left) {
        const int length = box.font ? box.font->leaderUnit() / 100 : hyphenWithoutFont;
        const auto glyphs = findGlyphs(page_.image, windowOf(box, left, length), 1, GlyphBottom::LastInk);
        if (glyphs.empty()) return std::nullopt;
        return glyphLetter(glyphs.front(), box);
    }

    const Page& page_;
    int codePage_;
    size_t limit_, made_ = 0; // letters that are no spaces
    bool correctsBaseline_, measuresHyphens_, keepsCurvedQuotes_;
    std::vector<Letter> letters_;
    int zone_ = 0, lineBaseline_ = 0, runningBaseline_ = 0, pendingSpaces_ = 0;
    std::optional<int> leaderTouch_; // behind a leader: white of more pixels is a space
};

// A hyphen that ends a line joins the word to the next line; a dash after a space does not.
void handOver(std::vector<Letter> list, LetterContainer& letters) {
    bool afterBreak = true;
    const Letter* previous = nullptr;
    for (size_t i = 0; i < list.size(); previous = &list[i++]) {
        Letter& letter = list[i];
        const bool endsLine = letter.flags & LetterFlag::EndsLine;
        if (letter.code == u'-') {
            letters.addLetter(letter);
            const bool spaceFollows = i + 1 < list.size() && list[i + 1].code == u' ';
            if (endsLine && !spaceFollows && (!previous || previous->code == u' ' || afterBreak)) letters.addLineEnd();
            afterBreak = endsLine;
        } else if (endsLine) {
            letter.flags = (letter.flags & ~unsigned(LetterFlag::EndsLine)) | LetterFlag::EndsWord;
            if (letter.code != u' ') letters.addLetter(letter);
            letters.addLineEnd();
            afterBreak = true;
        } else if (letter.code == u' ') {
            if (!afterBreak) letters.addSpace(letter.left + letter.width, letter.spaces, false);
        } else {
            letters.addLetter(letter);
            afterBreak = false;
        }
    }
}

}

bool ParseTAVO(std::string_view text, int codePage, Page* hostPage, LetterContainer& letters) {
    const LogContext log("ParseTAVO", "TAVOObj");
    LogEnter(log, "TAVOBuff=%p BuffSize=%d hPage=%p lpLC=%p", static_cast<const void*>(text.data()), int(text.size()),
             static_cast<void*>(hostPage), static_cast<void*>(&letters));
    const Page* page = checkPage(hostPage);
    if (!page) {
        LogMessage2(log, "Invalid page!");
        LogReturn(log, 0);
        return false;
    }
    openWarningsLog();
    Record::PageStart pageRecord{};
    ZoneList zones;
    FontList fonts;
    uint32_t letterCount = 0;
    ParseTavo2Obj(text, pageRecord, zones, fonts, letterCount);
    std::vector<Letter> list = LetterWalk(*page, codePage, letterCount).walk(zones);
    closeWarningsLog();
    handOver(std::move(list), letters);
    LogExit(log, 0);
    return true;
}
