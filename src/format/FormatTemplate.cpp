#include "format/FormatTemplate.h"

#include "engine/EngineErrors.h"
#include "format/FuzzyAverages.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "format/tables/RelationTables.h"
#include "format/tables/TabStyles.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <charconv>
#include <list>
#include <optional>

namespace {

constexpr std::string_view version = "FA.11.0", blanks = " \t";

void require(bool isRight) {
    if (!isRight) Eng_RaiseError(TemplateError::BadLine);
}

std::string_view withoutBlanksBefore(std::string_view text) {
    return text.substr(std::min(text.find_first_not_of(blanks), text.size()));
}

struct Statement {
    std::string_view key, text; // what stands behind '='
    std::vector<int> values;    // the same as numbers, up to the first that is none

    bool is(std::string_view name, size_t valueCount) const { return key == name && values.size() == valueCount; }
};

std::vector<int> numbersIn(std::string_view text) {
    std::vector<int> numbers;
    for (text = withoutBlanksBefore(text); !text.empty(); text = withoutBlanksBefore(text)) {
        const std::string_view word = text.substr(0, text.find_first_of(blanks));
        const char* end = word.data() + word.size();
        int number = 0;
        const auto [last, error] = std::from_chars(word.data(), end, number);
        if (error != std::errc() || last != end) break;
        numbers.push_back(number);
        text.remove_prefix(word.size());
    }
    return numbers;
}

// Sets the member that has the key's name.
template<class Record> struct Field {
    std::string_view key;
    int Record::*member;
};
template<class Record, size_t count>
bool setField(Record& record, const Field<Record> (&fields)[count], const Statement& statement) {
    const auto field = std::ranges::find(fields, statement.key, &Field<Record>::key);
    if (field == std::end(fields) || statement.values.size() != 1) return false;
    record.*field->member = statement.values[0];
    return true;
}

class TemplateReader {
public:
    explicit TemplateReader(std::string_view text) : rest_(text) {}

    void read() {
        for (Statement line = needed(); line.key != "END"; line = needed())
            if (line.key == "VERSION" && line.text != version) Eng_RaiseError(TemplateError::OtherVersion);
        while (const std::optional<Statement> statement = next()) {
            if (statement->is("end", 0)) return;
            require(readStatement(*statement));
        }
    }

private:
    std::string_view nextLine() {
        const size_t end = std::min(rest_.find('\n'), rest_.size());
        std::string_view line = rest_.substr(0, end);
        rest_.remove_prefix(std::min(end + 1, rest_.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        return line;
    }

    std::optional<Statement> next() {
        while (!rest_.empty()) {
            const std::string_view line = withoutBlanksBefore(nextLine());
            if (line.empty() || line[0] == '#') continue;
            const size_t equals = std::min(line.find('='), line.size());
            const std::string_view text = line.substr(std::min(equals + 1, line.size()));
            return Statement{line.substr(0, equals), text, numbersIn(text)};
        }
        return {};
    }

    Statement needed() {
        std::optional<Statement> statement = next();
        require(statement.has_value());
        return std::move(*statement);
    }

    int neededValue(std::string_view key) {
        const Statement statement = needed();
        require(statement.is(key, 1));
        return statement.values[0];
    }

    template<class Use> void readSection(std::string_view end, Use use) {
        for (Statement statement = needed(); !statement.is(end, 0); statement = needed()) require(use(statement));
    }

    bool readStatement(const Statement& statement) {
        // Page sizes and margins: each page is measured anew.
        constexpr std::string_view ofPages[] = {
            "cfont",   "pv_primfont", "pgwd",      "pght",     "pgTopMarg", "pgBotMarg",     "pgLMarg",
            "pgRMarg", "bi",          "cfz_bpvsp", "bi_lmarg", "bi_rmarg",  "mrnpnbi_lmarg", "mrnpnbi_rmarg"};
        if (statement.is("font", 0))
            Fa_ReadFontSection();
        else if (statement.is("permfztype", 1))
            Fa_ReadPermfzTypeSection(statement.values[0]);
        else if (statement.is("ppd", 0))
            Fa_ReadPpdSection();
        else if (statement.is("tpd", 0))
            Fa_ReadTpdSection();
        else if (statement.key == "relation")
            Fa_ReadRelationSection();
        else
            return std::ranges::count(ofPages, statement.key) > 0;
        return true;
    }

    void Fa_ReadFontSection() {
        constexpr Field<FontTableEntry> fields[] = {{"style", &FontTableEntry::style},
                                                    {"colw", &FontTableEntry::width},
                                                    {"lineht", &FontTableEntry::lineHeight},
                                                    {"htbigwod", &FontTableEntry::capHeight},
                                                    {"htsmwd", &FontTableEntry::descenderHeight},
                                                    {"pitch", &FontTableEntry::pitch},
                                                    {"ptsize", &FontTableEntry::pointSize}};
        const int number = neededValue("id");
        require(number >= 0 && number <= highestFont && (number == 0 || !isUsableFont(number)));
        FontTableEntry& font = Out_FontTable()[size_t(number)];
        readSection("endfont", [&](const Statement& statement) {
            if (statement.key != "name") return setField(font, fields, statement);
            font.name = statement.text == "<UN-NAMED>" ? "" : statement.text;
            return true;
        });
        require(font.width > 0 && font.lineHeight > 0);
    }

    void Fa_ReadPermfzTypeSection(int kind) {
        require(kind >= 0 && kind < Measure::Count);
        readSection("endpermfztype", [&](const Statement& statement) {
            if (statement.is("permfz", 0)) Fa_ReadPermfzSection(kind);
            return statement.is("permfz", 0);
        });
    }

    void Fa_ReadPermfzSection(int kind) {
        constexpr Field<FuzzyAverage> fields[] = {{"fztype", &FuzzyAverage::kind}, {"count", &FuzzyAverage::count},
                                                  {"font", &FuzzyAverage::font},   {"mn", &FuzzyAverage::min},
                                                  {"mx", &FuzzyAverage::max},      {"u", &FuzzyAverage::extra}};
        FuzzyAverage average{.kind = kind};
        const int number = neededValue("id");
        readSection("endpermfz", [&](const Statement& statement) {
            if (!statement.is("xavg", 1)) return setField(average, fields, statement);
            average.sum = statement.values[0];
            return true;
        });
        require(average.kind >= 0 && average.kind < Measure::Count && average.count >= 0);
        require(addSharedAverage(average) == number);
    }

    // Null for number 0
    static FuzzyAverage* Fa_TemplateFuzzyRef(int kind, int number) {
        if (number == 0) return nullptr;
        FuzzyAverage* average = sharedAverage(kind, number);
        require(average != nullptr);
        average->keptRefs++;
        return average;
    }

    void Fa_ReadPpdSection() {
        constexpr Field<PpdRecord> fields[] = {
            {"inst", &PpdRecord::uses}, {"primfont", &PpdRecord::font}, {"mnspbelow", &PpdRecord::toSecondLine},
            {"compid", &PpdRecord::id}, {"type", &PpdRecord::type},     {"jrule", &PpdRecord::mode}};
        PpdRecord& paragraph = *Fa_NewPpd();
        paragraph.type = ParagraphType::LeftAligned;
        readSection("endppd", [&](const Statement& statement) {
            if (!statement.is("ppdfz", paragraphSlots)) return setField(paragraph, fields, statement);
            for (int slot = 0; slot < paragraphSlots; slot++)
                paragraph.slots[size_t(slot)] = Fa_TemplateFuzzyRef(slot, statement.values[size_t(slot)]);
            return true;
        });
        const bool isKnown = paragraph.type == ParagraphType::LeftAligned || paragraph.type == ParagraphType::Centred;
        require(isKnown && paragraph.slots[Measure::FirstLeft]);
        keepKnownPpd(paragraph);
    }

    void Fa_ReadTpdSection() {
        constexpr Field<TpdRecord> fields[] = {
            {"inst", &TpdRecord::uses}, {"primfont", &TpdRecord::font}, {"compid", &TpdRecord::id}};
        TpdRecord& table = *Fa_NewTpd();
        const auto setEdges = [&](const Statement& statement, int TpdColumn::*edge) {
            require(int(statement.values.size()) == table.columnCount);
            for (size_t i = 0; i < statement.values.size(); i++) table.columns[i]->*edge = statement.values[i];
            return true;
        };
        readSection("endtpd", [&](const Statement& statement) {
            if (statement.key == "lfcol") return setEdges(statement, &TpdColumn::left);
            if (statement.key == "rtcol") return setEdges(statement, &TpdColumn::right);
            if (statement.is("tabstop", 0))
                Fa_ReadTabstopSection(table);
            else if (statement.is("ivspfz", 1))
                table.rowDistance = Fa_TemplateFuzzyRef(Measure::LineDistance, statement.values[0]);
            else
                return setField(table, fields, statement);
            return true;
        });
        keepKnownTpd(table);
    }

    void Fa_ReadTabstopSection(TpdRecord& table) {
        require(table.columnCount < mostTabColumns);
        TpdColumn& column = *(table.columns[size_t(table.columnCount++)] = Fa_NewTpdCol());
        column.position = Fa_TemplateFuzzyRef(Measure::TabPosition, neededValue("ts"));
        column.type = neededValue("tstype");
        const Statement leader = needed();
        require(leader.is("leader", 2));
        std::ranges::copy(leader.values, column.leader);
        column.widthsOfRead.toStop = neededValue("tsmxtancur");
        column.widths.toStop = neededValue("tsmxtacur");
        column.widthsOfRead.whole = neededValue("dtsmxccncur");
        column.widths.whole = neededValue("dtsmxcccur");
        column.widthsOfRead.afterStop = neededValue("dtsmxrtncur");
        column.widths.afterStop = neededValue("dtsmxrtcur");
        column.farthestNext = neededValue("maxnextcol");
        for (ColumnWidths* widths : {&column.widthsOfRead, &column.widths}) {
            const Statement between = needed();
            require(between.key == (widths == &column.widths ? "maxbetweencur" : "maxbetweenncur") &&
                    between.values.size() <= widths->withNext.size() &&
                    int(between.values.size()) == column.farthestNext + 1);
            std::ranges::copy(between.values, widths->withNext.begin());
        }
    }

    void Fa_ReadRelationSection() {
        std::list<ReltRecord> relations(1);
        ReltRecord& relation = relations.front();
        size_t columnCount = 0, tableCount = 0;
        readSection("endrelation", [&](const Statement& statement) {
            const std::vector<int>& values = statement.values;
            if (statement.is("ntpds", 1) || statement.is("ncols", 1)) {
                (statement.key == "ncols" ? columnCount : tableCount) = size_t(std::max(values[0], 0));
                require(columnCount <= mostRelatedColumns && tableCount <= mostRelatedDescriptions);
                relation.columns.resize(columnCount);
                return true;
            }
            if (statement.is("reltpd", tableCount)) {
                for (const int id : values)
                    if (TpdRecord* table = keptTable(id)) relation.descriptions.push_back(table);
                return true;
            }
            int ColumnEdges::*edge = statement.key == "lfedge" ? &ColumnEdges::left : &ColumnEdges::right;
            if (!statement.is("lfedge", columnCount) && !statement.is("rtedge", columnCount)) return false;
            for (size_t i = 0; i < columnCount; i++) relation.columns[i].*edge = values[i];
            return true;
        });
        joinDocument(relations);
    }

    std::string_view rest_;
};

} // namespace

void Fa_ReadTemplate(std::string_view text) { TemplateReader(text).read(); }
