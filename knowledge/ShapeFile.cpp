/*
 * Lays out a script's learnt characters, templates and networks as one string of bytes: a head,
 * the characters, the templates, the networks and the number lexicon. The order and width of the
 * writes are the format itself, so a change to either has to be matched in what reads the file.
 * The writers work on one ByteWriter that shapeFile passes from section to section.
 */
#include "ShapeFile.h"

#include "CharacterWriter.h"
#include "LexiconWriter.h"

#include <stdexcept>

namespace maker {

namespace {

constexpr int numberLexiconId = 48;
constexpr uint16_t classCode = 0x8000;

void writeTemplates(ByteWriter& file, const std::array<std::vector<Template>, 3>& tables) {
    file.item('t');
    file.number(6); // version
    file.byte(patternSide), file.byte(patternSide);
    file.number(uint32_t(tables.size()));
    for (size_t table = 0; table < tables.size(); ++table) {
        file.number(uint32_t(table));
        file.byte(0), file.byte(0); // no decision tree
        // The count is written as one word, so 65535 is the most that it can tell.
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
        // Rows lie rowBytes apart in memory, but just the inputs of each are written, so any
        // padding between them stays out of the file.
        for (int row = 0; row < layer.outputs; ++row)
            for (int i = 0; i < layer.inputs; ++i) file.byte(layer.weights[size_t(row) * layer.rowBytes + i]);
        file.word(layer.scale);
    }
    // codeMark is set in each code: with classCode, 0x41 goes out as 0x8041.
    for (uint16_t code : network.codes) file.word(code | codeMark);
}

void writeNetworks(ByteWriter& file, const ShapeNetworks& networks) {
    // A network without layers counts as not learnt, and its flag of 0 tells that it does not
    // follow.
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

}
