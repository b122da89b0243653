/*
 * Reads the section of shape networks from the knowledge file and hands the networks out by
 * purpose or by character code. Kf_LoadSectionN fills a local set through readNetworks and moves
 * it into the shared module once everything was read, so a failure leaves the module as it was.
 * Nn_ShapeNetwork and Nn_NetForCode return pointers into that module, which hold until
 * Nn_FreeSectionN empties it.
 */
#include "classify/languages/KnowledgeFile.h"
#include "classify/networks/ShapeNetworks.h"
#include "classify/templates/CharFeatures.h"
#include "engine/EngineResult.h"
#include "text/ActiveChars.h"

namespace {

constexpr int standsForClass = 0x8000; // bit of an output's code: every such character is told apart by this network

struct ShapeNetworks {
    Network accents, digits, confidence, confidenceInPoorPrint, smallChunks;
    std::vector<Network> classes;
    std::array<int, CharCode::Count> classOfCode; // -1: none
    std::vector<int> representatives;             // by class
};

struct {
    bool isLoaded;
    ShapeNetworks networks;
} module;

// A network that the section did not contain has no layers, and callers get null for it.
Network* orNull(Network& network) { return network.layers.empty() ? nullptr : &network; }

int Nn_ReadNetwork(KnowledgeReader& reader, Network& network) {
    constexpr int wideCodes = 100; // a number from here on says that codes have two bytes
    int layerCount = reader.byte();
    const bool hasWideCodes = layerCount >= wideCodes;
    // The first number was just the mark for wide codes; the real count of layers follows.
    if (hasWideCodes) layerCount = reader.byte();
    reader.byte();
    // Tested before the count, so that a file that ends here is reported as cut short and not as
    // bad.
    if (reader.hasEnded()) return Result::KnowledgeCutShort;
    if (layerCount != 1 && layerCount != 2) return KnowledgeError::BadFile;

    for (int i = 0; i < layerCount; ++i) {
        reader.byte();
        const int inputs = reader.byte(), outputs = reader.byte();
        if (inputs == 0 || outputs == 0) return Result::KnowledgeCutShort;
        NetLayer layer = blankLayer(inputs, outputs);
        reader.read(layer.biases.data(), layer.biases.size());
        // The file has no padding between rows, but the layer does, so each row is read to its own
        // start.
        for (int output = 0; output < outputs; ++output)
            reader.read(&layer.weights[size_t(output) * layer.rowBytes], inputs);
        layer.scale = reader.word();
        network.layers.push_back(std::move(layer));
    }
    network.codes.resize(network.layers.back().outputs);
    // The codes belong to the outputs of the last layer, in their order.
    for (uint16_t& code : network.codes) code = hasWideCodes ? reader.word() : reader.byte();
    network.results.resize(network.codes.size());
    return reader.hasEnded() ? Result::KnowledgeCutShort : Result::Ok;
}

// For networks that are chosen by other means than a character's class.
int readPlainNetwork(KnowledgeReader& reader, Network& network) {
    const int result = Nn_ReadNetwork(reader, network);
    // The mark means nothing in these networks, and the codes must be plain for whoever compares
    // them.
    for (uint16_t& code : network.codes) code &= ~standsForClass;
    return result;
}

int requireFeatures(const Network& network) {
    return network.layers.front().inputs == featureCount ? Result::Ok : Result::KnowledgeCutShort;
}

// Classes may be given by name and by lists of templates instead of characters. Nothing asks for those.
void skipNamedClass(KnowledgeReader& reader) {
    reader.text();
    reader.byte();
    // The word read here counts entries of two bytes each.
    reader.bytes(2 * reader.word());
}

void mapCodes(ShapeNetworks& networks, Network& network) {
    // The index is that of the network about to be added, so this must run before readClasses
    // appends it.
    const int index = int(networks.classes.size());
    int representative = 0;
    for (uint16_t& code : network.codes) {
        if (!(code & standsForClass)) continue;
        // A code 0x8041 assigns character 0x41 to this network, while a plain 0x0041 is just one
        // of its outputs. If two networks claim a character, the later one gets it.
        code &= ~standsForClass;
        if (code >= CharCode::Count) continue;
        networks.classOfCode[code] = index;
        if (!representative) representative = code;
    }
    // One entry is added even when no code was marked, to keep the list in step with the classes.
    networks.representatives.push_back(representative);
}

int readClasses(KnowledgeReader& reader, int count, ShapeNetworks& networks) {
    if (count == 0) return Result::Ok;
    const bool areNamed = reader.byte();
    bool hasName = areNamed;
    for (int i = 0; i < count; ++i) {
        // The first class shares its byte with areNamed; each later one brings its own.
        if (i > 0) hasName = reader.byte();
        if (hasName) skipNamedClass(reader);
        Network network;
        if (const int failure = Nn_ReadNetwork(reader, network)) return failure;
        if (const int failure = requireFeatures(network)) return failure;
        // Named classes map no codes, so Nn_NetForCode does not lead to them. They are still read
        // to bring the reader to their end.
        if (!areNamed) mapCodes(networks, network);
        networks.classes.push_back(std::move(network));
    }
    return Result::Ok;
}

int readNetworks(KnowledgeReader& reader, ShapeNetworks& networks) {
    constexpr int firstShortVersion = 101; // these end after two networks
    // Without this, characters that no network claims would not be told from those of a real
    // class.
    networks.classOfCode.fill(-1);
    const int version = reader.word();
    const bool isShort = version >= firstShortVersion;
    bool hasSmallChunks = false;
    int classCount = 0;
    if (!isShort) {
        reader.number();
        hasSmallChunks = reader.word();
        classCount = reader.word();
    }
    if (const int failure = readPlainNetwork(reader, networks.accents)) return failure;
    if (const int failure = readPlainNetwork(reader, networks.digits)) return failure;
    if (isShort) return Result::Ok;
    // The version decides which networks follow: from 2 on there is one for confidence, and
    // version 3 alone has a second for poor print. The order of reads is the order in the file.
    if (version >= 2)
        if (const int failure = readPlainNetwork(reader, networks.confidence)) return failure;
    if (version == 3)
        if (const int failure = readPlainNetwork(reader, networks.confidenceInPoorPrint)) return failure;
    if (hasSmallChunks) {
        reader.byte();
        if (const int failure = readPlainNetwork(reader, networks.smallChunks)) return failure;
        if (const int failure = requireFeatures(networks.smallChunks)) return failure;
    }
    return readClasses(reader, classCount, networks);
}

}

// A further section is read, so that the rest of the file is found, but the first one stays.
int Kf_LoadSectionN(KnowledgeReader& reader) {
    ShapeNetworks networks;
    if (const int failure = readNetworks(reader, networks)) return failure;
    // The set is moved in just once, so pointers handed out earlier stay good when another section
    // is read.
    if (!module.isLoaded) module = {true, std::move(networks)};
    return Result::Ok;
}

void Nn_FreeSectionN() { module = {}; }

Network* Nn_ShapeNetwork(ShapeNetwork which) {
    ShapeNetworks& networks = module.networks;
    switch (which) {
    case ShapeNetwork::Accents: return orNull(networks.accents);
    case ShapeNetwork::Digits: return orNull(networks.digits);
    case ShapeNetwork::Confidence: return orNull(networks.confidence);
    case ShapeNetwork::ConfidenceInPoorPrint: return orNull(networks.confidenceInPoorPrint);
    case ShapeNetwork::SmallChunks: return orNull(networks.smallChunks);
    }
    return nullptr;
}

Network* Nn_NetForCode(int code, bool isSmallChunk, int& representative) {
    // Set before the first return, so the caller has a value for small chunks and for characters
    // without a network too.
    representative = 1;
    if (isSmallChunk) return Nn_ShapeNetwork(ShapeNetwork::SmallChunks);
    // Until a section is loaded, classOfCode holds zeros and not -1, and would point to a first
    // class that does not exist.
    if (!module.isLoaded || code < 0 || code >= CharCode::Count) return nullptr;
    const int index = module.networks.classOfCode[code];
    if (index < 0) return nullptr;
    representative = module.networks.representatives[index];
    return &module.networks.classes[index];
}
