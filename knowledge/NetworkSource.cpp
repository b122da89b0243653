/*
 * Writes a trained network as a C++ header that can be compiled in. Each of its two layers becomes
 * a scale and two strings, one for biases and one for weights, in which every character carries
 * six bits.
 */
#include "NetworkSource.h"

#include <sstream>

namespace maker {

namespace {

// As `layerOf` takes them. No digit can end a raw string.
void writeNumbers(std::ostream& source, const std::string& name, const std::vector<int8_t>& numbers) {
    constexpr size_t lineLength = 118;
    std::string digits;
    uint32_t bits = 0;
    int waiting = 0;
    const auto write = [&](int count) {
        waiting -= count;
        digits += char('0' + (bits >> waiting & 63));
    };
    for (const int8_t number : numbers) {
        // Bytes 1 and 2 give the bit groups 0, 16 and, filled up with zeros, 8: the characters 0,
        // @ and 8. Fewer than 14 bits ever wait, so what is shifted out at the top has been
        // written already.
        bits = bits << 8 | uint8_t(number);
        waiting += 8;
        while (waiting >= 6) write(6);
    }
    if (waiting > 0) {
        bits <<= 6 - waiting;
        waiting = 6;
        write(6);
    }
    source << "constexpr std::string_view " << name << " = R\"(\n";
    for (size_t i = 0; i < digits.size(); i += lineLength) source << digits.substr(i, lineLength) << "\n";
    source << ")\";\n";
}

// The weights without the room that fills up each row.
std::vector<int8_t> plainWeights(const NetLayer& layer) {
    std::vector<int8_t> weights;
    // Rows lie `rowBytes` apart but hold only `inputs` weights, so each is copied on its own.
    for (int output = 0; output < layer.outputs; ++output) {
        const auto row = layer.weights.begin() + ptrdiff_t(output) * layer.rowBytes;
        weights.insert(weights.end(), row, row + layer.inputs);
    }
    return weights;
}

void writeLayer(std::ostream& source, const std::string& name, const NetLayer& layer) {
    source << "\nconstexpr int " << name << "Scale = " << layer.scale << ";\n";
    writeNumbers(source, name + "Biases", layer.biases);
    writeNumbers(source, name + "Weights", plainWeights(layer));
}

}

// The remark goes into a line comment and must not contain a line break.
std::string sourceOf(const Network& network, const std::string& remark) {
    std::ostringstream source;
    source << "#pragma once\n\n// " << remark
           << " Weights stand by output, then by input.\n\n"
              "#include <string_view>\n\n"
              "// clang-format off\n";
    writeLayer(source, "hidden", network.layers[0]);
    writeLayer(source, "output", network.layers[1]);
    source << "// clang-format on\n";
    return source.str();
}

}
