#pragma once

// What earlier documents taught about fonts, paragraphs and tables, as a text of keys and numbers:
//
//   VERSION=FA.11.0
//   END
//   font                        font ... endfont: one entry of the font table
//   id=3
//   ptsize=10
//   endfont
//   permfztype=0                measures of one kind; descriptions name them by their number, counted from 1
//   ppd                         a kind of paragraph
//   tpd                         a kind of table
//   relation                    tables that belong together
//
// Lines that start with '#' are comments.

#include <string_view>

namespace TemplateError {
enum { BadLine = 16, OtherVersion = 23 };
}

// At the start of a session. A text that is no template raises an engine error.
void Fa_ReadTemplate(std::string_view text);
