#include "KnowledgeWriter.h"

#include "ByteWriter.h"
#include "LexiconWriter.h"

#include <cstdio>
#include <stdexcept>

namespace maker {

namespace {

constexpr int numberLexiconId = 48, moreWordsId = 12;
constexpr uint16_t classCode = 0x8000;

void writeCharacters(ByteWriter& file, const CharacterBook& book) {
    file.item('s');
    file.byte(2); // version
    if (book.variantStrings.size() > 255) throw std::runtime_error("too many strings for variants");
    file.byte(int(book.variantStrings.size()));
    for (const std::string& text : book.variantStrings) file.field(text, 4);
    file.byte(int(book.accentGroups.size()));
    for (const ConfusionEntry& group : book.accentGroups) {
        file.byte(group.key);
        for (uint8_t member : group.members) file.byte(member);
    }
    file.word(int(book.records.size()));
    for (const CharInfo& record : book.records) {
        file.word(record.code);
        file.word(0), file.word(0); // nobody reads them
        file.byte(record.otherCase);
        file.byte(record.links[0]), file.byte(record.links[1]);
        file.byte(record.lookAlikeKey);
        file.field(record.name, 15);
        file.word(int(record.attributes));
        file.word(int(record.metrics));
        file.word(int(record.shapeClass));
        file.word(int(record.flags2));
        file.number(record.flags);
        file.byte(int(record.variants.size()));
        for (const CharVariant& variant : record.variants) file.byte(variant.text);
        for (const CharVariant& variant : record.variants) file.word(int(variant.flags));
        file.byte(record.handler);
        file.byte(record.widthByte);
        file.byte(record.pieces);
    }
}

void writeTemplates(ByteWriter& file, const std::array<std::vector<Template>, 3>& tables) {
    file.item('t');
    file.number(6); // version
    file.byte(patternSide), file.byte(patternSide);
    file.number(uint32_t(tables.size()));
    for (size_t table = 0; table < tables.size(); ++table) {
        file.number(uint32_t(table));
        file.byte(0), file.byte(0); // no decision tree
        if (tables[table].size() > 65535) throw std::runtime_error("too many templates");
        file.word(int(tables[table].size()));
        for (const Template& one : tables[table]) {
            file.word(one.codeWord);
            for (uint16_t tile : one.pattern.tiles) file.word(tile);
            file.byte(one.allowance);
            file.byte(one.aspectClass);
        }
    }
}

void writeNetwork(ByteWriter& file, const Network& network, uint16_t codeMark = 0) {
    file.byte(100); // codes have two bytes
    file.byte(int(network.layers.size()));
    file.byte(0);
    for (const NetLayer& layer : network.layers) {
        file.byte(0), file.byte(layer.inputs), file.byte(layer.outputs);
        for (int8_t bias : layer.biases) file.byte(bias);
        for (int row = 0; row < layer.outputs; ++row)
            for (int i = 0; i < layer.inputs; ++i) file.byte(layer.weights[size_t(row) * layer.rowBytes + i]);
        file.word(layer.scale);
    }
    for (uint16_t code : network.codes) file.word(code | codeMark);
}

void writeNetworks(ByteWriter& file, const ShapeNetworks& networks) {
    const bool hasSmall = !networks.smallLetters.layers.empty(), hasLetters = !networks.letters.layers.empty();
    file.item('n');
    file.word(3); // version
    file.number(0);
    file.word(hasSmall);
    file.word(hasLetters);
    writeNetwork(file, networks.accents);
    writeNetwork(file, networks.digits);
    writeNetwork(file, networks.confidence);
    writeNetwork(file, networks.confidence); // of objects that are read by themselves
    if (hasSmall) {
        file.byte(0); // no name
        writeNetwork(file, networks.smallLetters);
    }
    if (hasLetters) {
        file.byte(0);
        writeNetwork(file, networks.letters, classCode);
    }
}

}

std::string shapeFile(Script script, const ShapeKnowledge& knowledge) {
    ByteWriter file;
    for (int item : {1, 124, 86, 0, int(script)}) file.item(item);
    file.item('c');
    file.number(0), file.number(0), file.word(1);
    writeCharacters(file, knowledge.characters);
    writeTemplates(file, knowledge.templates);
    writeNetworks(file, knowledge.networks);
    file.item('m');
    file.item(numberLexiconId);
    file.text(numberLexicon(script));
    return file.bytes;
}

std::string languageFile(const Language& language, const CharacterBook& characters, const std::string& lexicon,
                         const std::string& moreWords) {
    ByteWriter file;
    for (int item : {1, 125, 83, 0, int(language.script), language.number}) file.item(item);
    writeCharacters(file, characters);

    constexpr size_t mostSubstitutes = 40;
    const std::string substitutes = inCodePage(language.script, language.byFrequency).substr(0, mostSubstitutes);
    file.item('f');
    file.byte(int(substitutes.size()));
    file.text(substitutes);

    constexpr size_t constants = 23, constantLength = 16;
    file.item('q');
    for (size_t i = 0; i < constants; ++i)
        file.field(std::to_string(i < language.marks.size() ? codeOf(language.script, language.marks[i]) : 0),
                   constantLength);

    file.item('m');
    file.item(language.number);
    file.text(lexicon);
    file.item(moreWordsId);
    file.text(moreWords);
    // The plain word list holds one word that no page has.
    const std::string dummy = "~\n";
    file.field(std::to_string(dummy.size()), 9);
    file.field("1", 9);
    file.text(dummy);
    return file.bytes;
}

std::string charsetTable() {
    std::string text = "type=Sets\ntable= \"";
    for (const ShapeSet& set : shapeSets())
        for (int language : set.languages) {
            text += set.name + " " + std::to_string(language) + "\"\n0,\n" + std::to_string(language) + ",\n0,\n";
            for (int code = 33; code < 256; ++code) {
                const char32_t letter = unicodeOf(set.script, uint8_t(code));
                if (!letter || !(isCapital(letter) || isSmall(letter))) continue;
                char line[8];
                std::snprintf(line, sizeof line, "%02X,\n", code);
                text += line;
            }
            text += "\" \"\n\"";
        }
    return text;
}

}
