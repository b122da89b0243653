#pragma once

// What the answers of the line network mean. It has learnt twice: for pages in Latin letters, and for Greek or Russian
// ones, which have Latin words, too. The engine and the program that trains it share this.

#include <string_view>

enum class LineScript { Latin, GreekAndCyrillic };

// Class 0 is "no character's middle". One class stands for all single quotation marks, one for all double ones.
inline constexpr int lineClasses = 224, betweenCharacters = 0, blankClass = 1;

inline constexpr std::u16string_view latinClasses =
    u"\uFFFF !\"#$%&'()*+,-./0123456789:;<=>?@ABCDEFGHIJKLMNOPQRSTUVWXYZ[\\]^_`abcdefghijklmnopqrstuvwxyz{|}~"
    u"ÀÁÂÃÄÅÆÇÈÉÊËÍÎÑÓÔÕÖØÚÜÝßàáâãäåæçèéêëìíîïñòóôõöøùúûüýœ"
    u"ĄĆĘŁŃŚŹŻąćęłńśźżČĎĚŇŘŠŤŮŽčďěňřšťůžŐŰőűĞİŞğış"
    u"–—„«»¡¿£€¥¢§¶†°©®™•·×±µ½¼¾÷";

inline constexpr std::u16string_view greekAndCyrillicClasses =
    u"\uFFFF !\"#$%&'()*+,-./0123456789:;<=>?@ABCDEFGHIJKLMNOPQRSTUVWXYZ[\\]^_`abcdefghijklmnopqrstuvwxyz{|}~"
    u"АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯабвгдеёжзийклмнопрстуфхцчшщъыьэюя"
    u"ΔΖΘΙΛΝΞΣΥΨΩΆΈΉΊΌΎΏαβγδεζηθικλμνξπρσςτυφχψωάέήίόύώϊϋΐ"
    u"–—„«»№€°•·";

// No page has both, so these Greek letters have the classes of the Cyrillic ones that look the same.
inline constexpr std::u32string_view greekTwins = U"ΑΒΓΕΗΚΜΟΠΡΤΦΧο", cyrillicTwins = U"АВГЕНКМОПРТФХо";

// What the Latin letters with accents are without them, from the first one on.
inline constexpr size_t firstAccentedClass = latinClasses.find(u'À');
inline constexpr std::string_view withoutAccents = "AAAAAAACEEEEIINOOOOOUUYBaaaaaaaceeeeiiiinoooooouuuuyo"
                                                   "ACELNSZZacelnszzCDENRSTUZcdenrstuzOUouGISgis";

static_assert(latinClasses.size() <= lineClasses && greekAndCyrillicClasses.size() <= lineClasses);
static_assert(firstAccentedClass + withoutAccents.size() == latinClasses.find(u'–'));

constexpr std::u16string_view classesOf(LineScript script) {
    return script == LineScript::Latin ? latinClasses : greekAndCyrillicClasses;
}

// -1: none.
constexpr int lineClassOf(LineScript script, char32_t character) {
    if (character == U'‘' || character == U'’') character = '\'';
    if (character == U'‚') character = ',';
    if (character == U'“' || character == U'”') character = '"';
    if (const size_t twin = greekTwins.find(character); twin != greekTwins.npos) character = cyrillicTwins[twin];
    const size_t place = character < 0xFFFF ? classesOf(script).find(char16_t(character)) : std::u16string_view::npos;
    return place == std::u16string_view::npos ? -1 : int(place);
}
