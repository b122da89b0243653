/*
 * Holds the trained numbers of the Cyrillic network as text, six bits to a character, for bytesOf
 * to unpack. Line breaks lie below '0' and are skipped. layerOf takes the number of outputs from
 * the biases and divides the weights by it, so the lengths of both texts must fit together.
 */
#pragma once

// Made by "make_letters CyrillicWeights.h". Weights stand by output, then by input.

#include <string_view>

// clang-format off

constexpr int hiddenScale = 502;
// 14 characters make 84 bits: 10 bytes, one for each hidden unit, and four bits that are dropped.
constexpr std::string_view hiddenBiases = R"(
6N4Fon;[VCP:e`
)";
constexpr std::string_view hiddenWeights = R"(
mnOc=20]hlG3jMSV3@kRh_OnjA_e6Po<e@HEjOg^3RTCl=CD7Pd9o14Of>kI@`?hn`;jhPPR@b4Pm=O_gnXKnaPR9NoOlncXoA`cI1cFnOKCg^[L7_cOh?
cm70Fohh@0hQGdhA;aPH4K7^Oeo^l7k=h540<Y4@fjlOT8fnL2m021dQlPi0\P5=?KmO4Uno0N;?0Nlm`HcOKlg=o71cDChmT000ojg;k@h`8nhMK@i;l7
nnK=k0h;k<4e2M?R4AHaJWLY1`Oem04POglH3`4Em^46=^?@oO_\134kd>C<l0[S7>kEi0kNl?XG5o_Lda7\m28]:?CAfKhe8MJb1b@6mM<=8R0Gn=L:0_
;n5VIDd>glfc8>7a\ZiaX3hOPP8_[Y7b<7jK\4lND@6ocS3m[8d]cd4ATK2OPc5mWAk@8i>0<W3LRnj@`3@Wl7824Li_PE8Ulo?@h100gTcWmF9`\1lm:N
PAC^c?;km]KCiJ>Jb_TAl0AGL^C90?_n349C9OKQm0KI>1<0hOGTnn[k5?cieogj0@@?5?Ck^h7Rm_@?iNH>m[hG8CX[aMGVbDUE;1\Bl^BP]RL<g?X;=O
g<YCKGcO7aA`LBDgOQf0\G@Rd\OcOo2o80nCI8Cc8H0N3Df1lb;c[il>?J=@kXX=<Vb0GCjoWamK[gm`800aD79X7P2N\Ho`<1ih7:g@[eiNP6dX40c0C]
jn<jhH423_44d@CVaeXR80Ojd0k_oSX8A1<K`2@mE@:h3@43j>OJ0`dJ3PdA21KNdOHK:`7l0OSGo?T;<RTXnO8Ejn_gnCU3gn\?5>X9nAT\\?LL=ODEoQ
XNc=WSk0kcf>;Vn=k\ka88fljdgNOX320Dmm[U0?;nmo@?o_4@iNgfnOcb4>`Cj0[FfOcHn0D33`cX1O_c`@ok8NTBo0GRgQ\Eoo8<5nf1kb\11a43ih7G
nOWbjP7]2j3:i?[^3?D0okgZ1alA417K_B0^;JZ15SYQ9konilocl`ldIMkmgN4630PMDLcBc0`AeN@R:nkTmaHJclWVmM\<1?kMj`WijT<D<1[l7>Ro^>
<43bdf4nS<`M411AQ0
)";

constexpr int outputScale = 1552;
// Eight characters give exactly six bytes, one for each output.
constexpr std::string_view outputBiases = R"(
^kNidLc@
)";
constexpr std::string_view outputWeights = R"(
d2L^:Bh>8><Sj<h[9ROQf`oF==oI:NL57MXEdRC@jQ;Y1><=<]X6m_hZe282j?kN5BDi_o_Ala?G>kl>
)";
// clang-format on
