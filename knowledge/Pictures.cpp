#include "Pictures.h"

#include <map>

namespace maker {

namespace {

// Size and place on the line tell these apart, so that a small accented letter, whose box is as tall as a capital's,
// must not win over its capital by the order of readings: the capital comes first.
const std::vector<std::u32string> latinPictures{
    U"oO0", U"lI1|ı", U"cC", U"sS", U"vV", U"wW", U"xX", U"zZ", U"uU", U"pP", U"'’,‚´", U"Òò",  U"Óó",
    U"Ôô",  U"Õõ",    U"Öö", U"Øø", U"Çç", U"Šš", U"Žž", U"Ùù", U"Úú", U"Ûû", U"Üü",    U"Őő",  U"Űű",
    U"Śś",  U"Źź",    U"Żż", U"Ćć", U"Čč", U"Şş", U"Ůů", U"Ūū", U"Ōō", U"Ųų", U".·•",   U"-–—_"};

const std::vector<std::u32string> greekPictures{
    U"οΟoO0", U"Ιl1|I", U"ΑA", U"ΒB", U"ΕE", U"ΖZz", U"ΗH",     U"ΚκKk", U"ΜM",  U"ΝN",   U"ΡρPp", U"ΤT", U"ΥY",
    U"ΧχXx",  U"νv",    U"cC", U"sS", U"wW", U"uU",  U"'’,‚´΄", U"Όό",   U".·•", U"-–—_", U"Φφ",   U"Ψψ", U"Θθ"};

const std::vector<std::u32string> cyrillicPictures{
    U"оОoO0", U"ІIl1|", U"сСcC", U"ѕЅsS", U"vV",  U"wW",  U"хХxX", U"zZ",  U"uU",  U"рРpP", U"АA", U"аa",
    U"ВB",    U"вВ",    U"еe",   U"ЕE",   U"КкK", U"МмM", U"НнH",  U"ТтT", U"уУy", U"Y",    U"іi", U"Јj",
    U"'’,‚",  U"гГ",    U"дД",   U"жЖ",   U"зЗ",  U"иИ",  U"йЙ",   U"лЛ",  U"пП",  U"цЦ",   U"чЧ", U"шШ",
    U"щЩ",    U"ъЪ",    U"ыЫ",   U"ьЬ",   U"эЭ",  U"юЮ",  U"яЯ",   U".·•", U"-–—_"};

}

const std::vector<std::u32string>& sharedPictures(Script script) {
    return script == Script::Greek ? greekPictures : script == Script::Cyrillic ? cyrillicPictures : latinPictures;
}

char32_t pictureOf(Script script, char32_t letter) {
    for (const std::u32string& picture : sharedPictures(script))
        if (picture.find(letter) != std::u32string::npos) return picture[0];
    return letter;
}

}
