#include "engine/Parameters.h"

#include "engine/Attributes.h"
#include "engine/EngineState.h"
#include "engine/PageGeometry.h"

#include <array>
#include <string>

namespace {

constexpr int highestParam = int(Param::Proofreading);
constexpr int firstText = 44, lastText = 63;

struct Default {
    Param id;
    int value;
};
// All others start at 0. Those without a name are only kept for callers that ask for them.
constexpr Default defaults[] = {{Param::SmallestType, 5},
                                {Param::LargestType, 72},
                                {Param(3), 1},
                                {Param(4), 1},
                                {Param(5), 32},
                                {Param::JoinedBlocksSkew, 55},
                                {Param::LargestSkew, 109},
                                {Param::WeakConfidence, 600},
                                {Param::HighestConfidence, 999},
                                {Param::SequenceLimit, -30000},
                                {Param::Mode, ReadingMode::Ordinary},
                                {Param::Reread, 1},
                                {Param::HostPolls, 1},
                                {Param::CallerZones, 1},
                                {Param::ReducedLayout, 1},
                                {Param::DefaultFormat, 102},
                                {Param::LineEnds, 1},
                                {Param(33), 100},
                                {Param(34), 1000},
                                {Param::RewriteLines, 1},
                                {Param::PdfMode, PdfMode::TextAndWordPictures},
                                {Param::MarginWidth, 6},
                                {Param::CheckZones, 1},
                                {Param::Articles, 1},
                                {Param::Proofreading, 1}};

struct ParameterValues {
    std::array<int, highestParam + 1> numbers{};
    std::array<std::string, lastText - firstText + 1> texts;

    ParameterValues() {
        for (auto [id, value] : defaults) numbers[int(id)] = value;
    }
};

ParameterValues parameters;

bool isText(int id) { return id >= firstText && id <= lastText; }

AttrSlot slotOf(int id) {
    if (id < 1 || id > highestParam) return {};
    if (isText(id)) return &parameters.texts[id - firstText];
    return &parameters.numbers[id];
}

int lockingFlags(int id) {
    switch (id) {
    case 3:
    case 4:
    case 5: return Engine::Recognising;
    case int(Param::Mode):
    case int(Param::Reread): return Engine::Recognising | Engine::Prepared;
    default: return 0;
    }
}

} // namespace

int Eng_GetParam(Param id) { return parameters.numbers[int(id)]; }

void Eng_SetParam(Param id, int value) { Eng_SetParamEntry({.id = int(id), .value = value}); }

bool readsPoorPrint() { return Eng_Page().isPoorPrint || Eng_GetParam(Param::Mode) == ReadingMode::PoorPrint; }

const char* Eng_GetParamText(Param id) {
    if (!isText(int(id))) return nullptr;
    const std::string& text = parameters.texts[int(id) - firstText];
    return text.empty() ? nullptr : text.c_str();
}

int Eng_SetParamEntry(const AttrEntry& entry) { return Att_Set(entry, slotOf(entry.id), lockingFlags(entry.id)); }

void Eng_SetParamDefaults() { parameters = {}; }
