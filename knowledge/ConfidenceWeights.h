/*
 * Holds the two layers of the network that confidenceNetwork() builds: for each a scale, its
 * biases and its weights. The numbers are packed into printable text that bytesOf unpacks, so the
 * strings must not be edited or reformatted by hand.
 */
#pragma once

// Made by "train_confidence". Weights stand by output, then by input.

#include <string_view>

// clang-format off

constexpr int hiddenScale = 3301;
// A raw string keeps its line breaks, so this text begins and ends with one, and the longer one
// below has them inside as well.
constexpr std::string_view hiddenBiases = R"(
n_d42?konO`41?l20_\:nP
)";
constexpr std::string_view hiddenWeights = R"(
@aSdo_3l0PH>onl51o85n`H5ooSg0?km1@011@Oioo3i0OodnOgj0?[m1ooiooOn3OkmnO7jmo[c1o_jn_l400P8nP@6kO[cnN45n@WjlAWno0X>0Ogi0@
X1n_05oP<<n0[NnO`4oPkhooOmoo7aoogk1?gjm`T2m`460lCogP@0nAL82MgZloD0m`8d0`P4oPP31Q09m`85n_;i1?oo0`L0o`030@T21P<2k0P8n@@1
00Oh0@D4iPK]1>`<1?d020P48`H6m_SbaP@=1@Ogo`Wjn?T42NOf0o[fm^l=1_060PT<2`D6o0D71`@41PP:0`<02O;k6Ogl0?lFn@;gknX2oOSf4R800P
0111842oKd014Y8O43ioHIn`3k10P10P0200L@nokkn`400?Gk1P?jnPD:3`@00oWmn^h;lPWg1`c`0@441nWah`?on`?joo@1n?000`@2l0Cko_kjo_d<
0?olnP420@3joP;n2P8?oN_ln0Chm_[]1A8J3OOhoOWnm_L0ooP20_Oh1>WhoA45o@_dn^olloKkn_Sf1nkgnOWhmOoko?Oom@P2nogmn?odl?cofP4Fn?
WjoP\0n@XA4`X;mnL1o_D8o_gf0OH20?[in0CknOkgo_l8n?kino[kn?Sl0_OnmaSg0`00nN<10P7[l`<1m?h7o`H60PD71_kk40KX2?L82Pcn80040_ok
20470P@60P@11@04o`H20?D7n?I710D72@Oi20;ag?[\n`_b1`L8koX43PGhn0coo?D9n_oc00D52_D30PL01PP4n?h60?P10P8900T00QKoP@L50`8;2?
d02_;klo?dnO?o0_ce0`03o_oo1@4IlP;h0_kl0?gco0810Oh41?X;0Oh60O`20oGl0Oh9n1D24001n?_o0O<Po?Wc0_;>0@7hm@@DlooY003ckO_O0N<9
3oh3i@8@o`<7o0Gjd`<0o__lo0T600831?\?0`_n2n<C1_XT_?`1n?cae0Cnooono@h8nnd3m>[e0nlAjA<700d60?d2oOh21Q4020gi0@;o0Oon1AD7:O
@B00G]3_T13ogeo`Gdo^[mnPT400<5m_dGmPSg2?lF8`HLno\Kn0?h0?[im_Om004JooKgm?D01_kW0MKomP\;0_X74A43oPd7l_\620[hnAL82oKin`HZ
30P0l`Ob3@\<o0d42`T;3@DP6@P60`H73`_k3@l;00L20_WfmP<9oo<9n0H8jaL72oGf5@P1o03Nhncen`Oo0?X42?ognocin_OhoOcgmPCooOOfmo[coo
OdmP
)";

// This scale and the two strings after it make up one layer, so new values must replace all three
// together.
constexpr int outputScale = 747;
constexpr std::string_view outputBiases = R"(
g0
)";
constexpr std::string_view outputWeights = R"(
FTNZ^C5UOdOE`jO:EDFj9`
)";
// clang-format on
