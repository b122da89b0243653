// Learns the letters of a script from fonts: make_letters latin1.shp.

#include "CyrillicNetworkMaker.h"
#include "MakerProgram.h"
#include "ShapeMaker.h"
#include "ShapeSets.h"

#include <stdexcept>

namespace maker {

namespace {

std::string contentOf(const std::string& name, const std::string& fontList) {
    const std::vector<FontEntry> fonts = readFontList(fontList);
    if (name == "CyrillicWeights.h") return cyrillicWeights(fontsFor(fonts, FontUse::Train));
    for (const ShapeSet& set : shapeSets())
        if (name == set.name + ".shp") return shapeFile(set.script, makeShapes(set.script, fonts));
    throw std::runtime_error("nobody knows how to make " + name);
}

}

}

int main(int count, char** arguments) { return maker::runMaker(count, arguments, maker::contentOf); }
