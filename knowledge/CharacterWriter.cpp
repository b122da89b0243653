/*
 * Turns a CharacterBook into one section of a binary file: a tag and a version, then the variant
 * strings, the accent groups and the records, with a count before each of these three lists. The
 * order and width of the writes are the format, so whatever reads the section must change along
 * with them.
 */
#include "CharacterWriter.h"

#include <stdexcept>

namespace maker {

void writeCharacters(ByteWriter& file, const CharacterBook& book) {
    file.item('s');
    file.byte(2); // version
    // The count below is a single byte. When this throws, the tag and the version are already
    // written.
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
        file.byte(record.storedAs[0]), file.byte(record.storedAs[1]);
        file.byte(record.lookAlikeKey);
        file.field(record.name, 15);
        file.word(int(record.attributes));
        file.word(int(record.metrics));
        file.word(int(record.shapeClass));
        file.word(int(record.variantKinds));
        file.number(record.flags);
        file.byte(int(record.variants.size()));
        // All texts come first, then all flags: two variants give text, text, flags, flags.
        for (const CharVariant& variant : record.variants) file.byte(variant.text);
        for (const CharVariant& variant : record.variants) file.word(int(variant.flags));
        file.byte(uint8_t(record.handler));
        file.byte(record.caselessCode);
        file.byte(record.pieces);
    }
}

}
