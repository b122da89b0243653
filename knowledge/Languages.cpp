#include "Languages.h"

#include "classify/strips/LineClasses.h"

namespace maker {

namespace {

std::u32string withCapitals(Script script, std::u32string_view smallLetters) {
    std::u32string both;
    for (char32_t letter : smallLetters) {
        both += letter;
        if (const char32_t capital = otherCaseOf(script, letter)) both += capital;
    }
    return both;
}

// Names and loan words keep their marks, whatever language is around them. The second reader has to know a letter, too:
// it leaves words alone that have others.
std::u32string foreignLetters(Script script, std::u32string_view own) {
    std::u32string letters;
    for (const char16_t letter : latinClasses.substr(firstAccentedClass, withoutAccents.size()))
        if (codeOf(script, letter) && own.find(letter) == own.npos) letters += letter;
    return letters;
}

// English beside a language that is not written with the letters of latin1.shp.
Language inAsciiOnly(Language english) {
    english.name = "asciieng";
    english.number = 47;
    return english;
}

}

const std::vector<Language>& languages() {
    static const Language english{
        "english",
        1,
        Script::Western,
        U"",
        U"etaoinshrdlcumwfgypbvkjxqz",
        U",.‘’“”",
        U" a I II IV VI IX XI ad ah am an as at be by co do go ha he hi if in is it me my no of oh ok on or ox so to "
        U"up "
        U"us we ye ",
        U"etc. vs. Inc Ltd Co Corp Mr. Mrs. Ms. Dr. Prof. St No Nos. Vol. Vols. pp. Fig Figs. ed eds. al. ibid cf. ca. "
        U"Jr Sr "
        U"Ph Dept. Univ. misc. incl. excl. govt. assoc. avg. orig. resp. "
        U"approx. II III IV VI VII VIII IX XI XII XIII XIV XV XVI XVII XVIII XIX XX XXI",
        {{"/usr/share/dict/american-english"}, {"/usr/share/dict/british-english"}}};
    static const std::vector<Language> all{
        english,
        {"german",
         2,
         Script::Western,
         U"äöüß",
         U"enisratdhulcgmobwfkzvpüäßjöyqx",
         U".,‚‘„“",
         U" ab ah am an bi da du eh ei er es he im in ja je na nu ob oh ok öd öl so tu um uns wo zu ",
         U"usw. bzw. ca. Dr. Prof. Nr. Str. vgl. evtl. ggf. inkl. exkl. zzgl. mind. max min Mio. Mrd. Abs. Art Bd. "
         U"Kap. Hrsg. Abb. Tab. Tel. Univ. sog. geb. St GmbH Co",
         {{"/usr/share/dict/ngerman"}}},
        {"french",
         3,
         Script::Western,
         U"àâæçèéêëîïôœùûüÿ",
         U"esaitnrulodcpmévqfbghjàxèyêzçâîùôûkwïëœ",
         U" ,‘’«»",
         U" a à y ô ai ah an as au bu ça ce ci da de dé du dû en es et eu eh fi il je la là le lé lu ma me mi mu na ne "
         U"né ni nu oh on or os ou où pu ra ri sa se si su ta te tu t un us va vu ",
         U"etc. cf. M MM Mme Mlle Dr Me St Ste éd. vol fig. env. art réf. chap. tél. Cie SA max min",
         {{"/usr/share/dict/french"}},
         U"c d j jusqu l lorsqu m n puisqu qu quoiqu s t"},
        {"spanish",
         4,
         Script::Western,
         U"áéíñóúü",
         U"eaosrnidlctumpbgvyqhfzjñóíáéúxkwü",
         U".,‘’«»",
         U" a e o u y ah al da de dé di el él en es eh fe fui ha he id ir la le lo me mi mí ni no os oí oh sé se si sí "
         U"su te ti tu tú un va ve vi ya yo ",
         U"etc. Sr. Sra. Srta. Dr. Dra. Ud. Uds. pág. págs. núm. art. vol. fig. ed. aprox. Cía. Avda. EE UU",
         {{"/usr/share/hunspell/es_ES.dic"}}},
        {"italian",
         5,
         Script::Western,
         U"àèéìòóù",
         U"eaionltrscdupmvghfbzqàèùòéìkwxyjó",
         U".,‘’«»",
         U" a e è o i ad ah ai al da dà di dì do ed eh fa fu ha ho il in io la là le li lì lo ma me mi né ne no od oh "
         U"or pò re sa se sé sì si so su te ti tu un va ve vi ",
         U"ecc. sig. dott. prof. ing. avv. art. pag. pagg. vol. fig. cfr. es. n S St Spa Srl",
         {{"/usr/share/dict/italian"}},
         U"all anch bell c coll com d dall dell dov gl l m n nell quell quest s sant sull t tutt un v"},
        {"dutch",
         6,
         Script::Western,
         U"èéëïöü",
         U"enatirodslghvkmubpwjczfxyëéqïöüè",
         U".,‘’“”",
         U" n s t u af al au bv de en er ga he ik in is ja je me na nu of oh om op os pa te tv uw we wc ze zo ",
         U"enz. bijv. dr. drs. ir. mr. mevr. prof. nr. blz. ca. incl. excl. jl. art. vgl. resp. afd. afb. evt. tel. St "
         U"max min nl",
         {{"/usr/share/dict/dutch"}}},
        {"swedish",
         7,
         Script::Western,
         U"åäöé",
         U"eantrslidomkgväfhupåöbcyjxéwzq",
         U" ,’’””",
         U" i å ö ah an av bi bo by de då du dö eh ej en er få ge gå ha hö ja ju ko kö la le må ni nu ny nå oj om os "
         U"på ro rå se si så ta te ur ut vi vy är åt ål ås år ök öl ör ",
         U"etc. ca dvs. mfl osv. tex bl resp. nr kap. kr st inkl. exkl. AB Dr prof. max min ff",
         {{"/usr/share/hunspell/sv_SE.dic"}}},
        {"norsk",
         8,
         Script::Western,
         U"æøåé",
         U"erntsilakodgmvfupbhøjyåæcwzxéq",
         U" ,‘’«»",
         U" i å af ah al an at av be bi bo by bø da de di du eg ei en er et få fø gi gå ha hi ja jo kø la le li lo må "
         U"me "
         U"mi mo ni nr ny nå og oh om på ro rå se si sy så ta ti to tv ut vi åt år øl øy ",
         U"osv. ca. bl. kl. nr. dvs. evt. jf. mfl mm pga. St kr inkl. Dr prof. AS max min",
         {{"/usr/share/dict/bokmaal", "ISO-8859-1"}}},
        {"finnish",
         9,
         Script::Western,
         U"äöåšž",
         U"aitneslokuämvrjhypdögbfcwåqxzšž",
         U" ,’’””",
         U" ei en et ja jo me te he ne no on oi oh se yö eh öö sä mä ko hm tv ",
         U"eikä ettei ellei vaikkei eivät emme ette että mitä mikä minkä mihin missä mistä miksi jota jonka joka jotka "
         U"joita joiden jossa josta johon tämä tämän tätä tässä tästä tähän nämä näiden näitä näissä näistä se sen "
         U"sitä "
         U"siinä siitä siihen niiden niitä niissä niistä niihin hänen häntä hänellä hänelle heidän heitä heille minun "
         U"minua minulle minulla sinun sinua sinulle meidän meitä meille teidän teitä teille yksi yhden yhtä kaksi "
         U"kahden kahta kolme kolmen kolmea neljä viisi kuusi seitsemän kahdeksan yhdeksän kymmenen kymmentä sata "
         U"tuhat "
         U"lunta eräs eräät erään eräänä eräässä juoksi juoksivat näki näkivät teki tekivät tehdä tehty nähdä nähty "
         U"ym. "
         U"esim. jne. mm ks. ns. prof. tri klo puh. nro krs kpl vrt. Oy Ab Oyj",
         {{"/usr/share/dictd/freedict-fin-eng.index"}}},
        {"danish",
         10,
         Script::Western,
         U"æøåé",
         U"erntdisalogkmfvuhbpæøyåjcwxzéq",
         U".,’’””",
         U" i å ø ad af ah al an at bi bo by da de dø du eg ej en er et få fy gå ha hø ja jo ko kø la le lo må mi nu "
         U"ny nå og oh om op os på ro rå se si so sy så ta te ti to tv ud ur vi ål ås år æg æt øl øm ",
         U"osv. ca. bl. kl. nr. dvs. evt. jf. mfl mm pga. Skt. St kr inkl. Dr prof. AS ApS max min",
         {{"/usr/share/dict/danish"}}},
        {"port",
         11,
         Script::Western,
         U"àáâãçéêíóôõúü",
         U"aeosridmntcuplvgãhbfqzçjéáíóxêâõúàkwyôü",
         U".,‘’“”",
         U" a à e é o ó ah ai ao as às da dá de dê do dó eh em és eu fé há ia ir já lá lê li ma má me na no nó nu os "
         U"oh oi ou pá pé pó ré ri se sé sê só te ti tu um va vá ve vê vi vó vô ",
         U"etc. Sr. Sra. Dr. Dra. Prof. pág. págs. vol. art. fig. ed. aprox. Cia. Ltda. Av. núm. St EUA",
         {{"/usr/share/dict/portuguese"}, {"/usr/share/dict/brazilian"}}},
        {"polish",
         32,
         Script::Central,
         U"ąćęłńóśźż",
         U"aieonwrzsctykdpmjulłbgęhąóżśćfńźvqx",
         U" ,‚’„”",
         U" a i o u w z ad aj au az by ba ci co da do go hę ho id ją ja je ku ma mą mi my mu na ni no od oj on oś om "
         U"os pa po są se si ta tą te tę to tu ty ul we wy za ze że ",
         U"itd. itp. np. tzn. tzw. ul. nr str. dr prof. inż. mgr ok. ur. zm. św. wg im ds. al. godz. max min woj. red.",
         {{"/usr/share/dict/polish"}}},
        {"czech",
         33,
         Script::Central,
         U"áčďéěíňóřšťúůýž",
         U"oeanitvlsrdkumpcjzyíáhěžčbřýšéfgůúňxťóďwq",
         U" ,‚‘„“",
         U" a i k o s u v z ač aj ať až ba bi by co či da dá do dí ho já je jí ji jo ke ku má mé mě mi mí mu my na ná "
         U"né ne ni od oč on os pá pí po sá se si ta tá té tě ti to tu ty ve vy ví za ze že ",
         U"atd. apod. např. tj. tzv. č. čís. str. dr prof. ing. mgr. tis. mil Kč sv. resp. popř. max min odst. písm. "
         U"ul.",
         {{"/usr/share/hunspell/cs_CZ.dic"}}},
        {"hungar",
         34,
         Script::Central,
         U"áéíóöőúüű",
         U"eatlnskormzigáéydbvhjőfupöócíkúüxwűq",
         U" ,’’„”",
         U" a e s ad ág ám az be bő de ég én ér es és ez fa fő fű ha hó hő in ír is íz jó ki kő lé le ló lő ma mi mű "
         U"na ne nő no oh ok öl ön őr ős öt rá só sí te tó tő tű új úr út ül űr üt vő ",
         U"stb. pl. ún. ill. kb. dr. ifj. id. Bt Kft Rt Zrt sz. old. vö. Szt. Ft db max min",
         {{"/usr/share/hunspell/hu_HU.dic", "UTF-8", AffixUse::Short}}},
        {"turkish",
         35,
         Script::Turkish,
         U"çğıiöşü",
         U"aeinrlıkdmyutsboüşzgçhğvcöpfjâîûwxq",
         U".,‘’“”",
         U" o ad af ah ak al an ar as at av ay aç aş az bu da de eh ek el em en er es et ev eş ha iç il im in iş it ip "
         U"ki mi mı mu mü ne of oh ok ol on ot oy ön öz öç şu su ta un us uç ut uy üç üs uz ve ya ye yo ",
         U"vb. vs. Dr. Prof. Doç. Av Sn. No Cad. Sok. Mah. Apt. Tel Ltd. Şti. AŞ yy. bkz. örn.",
         {{"/usr/share/hunspell/tr_TR.dic"}}},
        {"greek",
         36,
         Script::Greek,
         U"αβγδεζηθικλμνξοπρσςτυφχψωάέήίόύώϊϋΐΰ",
         U"αοιετσνηυρπκμλςγδάίέχόθήφβωύώξζψϊϋΐΰ",
         U".,‘’«»",
         U" α η ή ο ω ώ αν ας αχ γη δα δε ει εκ εν εξ ες ζω θα κι με μη μα μι μ να νυ ξυ οι ου ού πω σε συ τα τι τη το "
         U"τω ως αεκ αοζ εε εκαβ εμυ μκο νατο ",
         U"κλπ κτλ κ κα κος δρ σελ. αρ. βλ. πχ δηλ. τηλ. λεωφ. αγ. μμ πμ μΧ πΧ",
         {{"/usr/share/hunspell/el_GR.dic"}},
         U"αλλ απ γι θ κ κατ μ μετ παρ σ τ"},
        {"russian",
         13,
         Script::Cyrillic,
         U"абвгдеёжзийклмнопрстуфхцчшщъыьэюя",
         U"оеаинтсрвлкмдпуяыьгзбчйхжшюцщэфъё",
         U" ,‚‘«»",
         U" а б в ж и к о с у я ао ах бы во вы да до её ее ей ем ещё ею еж ёж ес же за из им их ил ка ко ли лу ль "
         U"мы на не ни но ну об ой он ос от ох по со та тв те то ту ты уж ум ус фу юг яд ям яр аст "
         U"каско мрот мрт мтс мхт нтв смс снт стс тнт тсн ",
         U"т д п др. е г гг. в вв. им руб. коп. тыс. млн млрд стр. см рис табл. проф. акад. ул. обл. кв. экз.",
         {{"/usr/share/hunspell/ru_RU.dic"}}},
        inAsciiOnly(english),
    };
    return all;
}

std::vector<std::u32string> wordsIn(std::u32string_view text) {
    std::vector<std::u32string> words;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find(U' ', start), text.size());
        if (end > start) words.emplace_back(text.substr(start, end - start));
        start = end + 1;
    }
    return words;
}

Alphabet alphabetOf(const Language& language) {
    Alphabet alphabet{withCapitals(language.script, language.letters)};
    // Beside English, too: that keeps their letters apart from the Latin ones that look the same.
    alphabet.latinIsForeign =
        language.script == Script::Greek || language.script == Script::Cyrillic || language.name == "asciieng";
    if (!alphabet.latinIsForeign) alphabet.foreignLetters = foreignLetters(language.script, alphabet.letters);
    return alphabet;
}

}
