#include "NetworkSource.h"

#include <sstream>

namespace maker {

namespace {

void writeNumbers(std::ostream& source, const std::string& name, const std::vector<int8_t>& numbers) {
    constexpr size_t longestLine = 118;
    source << "constexpr int8_t " << name << "[] = {\n";
    std::string line = "   ";
    for (const int8_t number : numbers) {
        std::string next(1, ' ');
        next.append(std::to_string(number)).push_back(',');
        if (line.size() + next.size() > longestLine) {
            source << line << "\n";
            line = "   ";
        }
        line += next;
    }
    source << line << "\n};\n";
}

// The weights without the room that fills up each row.
std::vector<int8_t> plainWeights(const NetLayer& layer) {
    std::vector<int8_t> weights;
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

std::string sourceOf(const Network& network, const std::string& remark) {
    std::ostringstream source;
    source << "#pragma once\n\n// " << remark
           << " Weights stand by output, then by input.\n\n"
              "#include <cstdint>\n\n"
              "// clang-format off\n";
    writeLayer(source, "hidden", network.layers[0]);
    writeLayer(source, "output", network.layers[1]);
    source << "// clang-format on\n";
    return source.str();
}

}
