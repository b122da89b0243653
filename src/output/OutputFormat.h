#pragma once

// The formats that a page's text can be had in.

namespace OutputFormat {
enum {
    Utf16Text = 0,
    TaggedText = 1,          // the records of the page as text
    ShortTaggedText = 3,     // without format analysis
    FormattedTaggedText = 4, // with page formats and columns
    PostScript = 13,
    WesternText = 102, // signs that have no plain byte become ASCII
    Pdf = 104,
    ByteText = 105,           // in the page's code page
    Utf16TextWithMark = 106,  // opens with a byte-order mark; lines end with a carriage return
    HtmlWithPlacedPage = 107, // as HtmlWithColumns, with a link to the page's placed form
    HtmlPlaced = 108,         // everything stands where the page has it
    HtmlWithColumns = 109,
    Html = 110
};
}
