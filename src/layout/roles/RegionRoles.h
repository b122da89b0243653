#pragma once

// The roles that texts and pictures take in a page, and what follows from them.

#include "layout/LA.h"

// Marks that texts keep from their first sizes, whatever they are joined to.
void markWideRegions(LA&);
void markRightMarginRegions(LA&);

// Pictures come in pieces and with tight boxes.
void snapshotPictures(LA&);      // their found box and space are those of now
void pairPictures(LA&);          // merges or aligns those that stand side by side
void growPicturesToColumns(LA&); // on the page only

// Boxes drawn with rulings, and what stands in them.
void findFrames(LA&);          // with the marks of the rulings in frames and pictures
void mergeFramedPictures(LA&); // the pictures of a frame that holds little else
void findFrameInsets(LA&);     // framed text, and short text below a ruling at the foot of the page

// Texts at the head and foot of the page that are no part of the body.
void findHeadersAndFooters(LA&);
void setHeaderFooterPositions(LA&); // the third of the page's width
void headersFootersToText(LA&);
void joinHeaderFooterRuns(LA&);   // all headers, then all footers, from the left
void joinHeaderFooterPieces(LA&); // those in the same third

// The texts of a type from the left; captions and insets from the top left. Each is marked as the start of its order.
TextList collectRegionsOfType(LA&, TextType);

// Texts that belong to a picture.
void findCaptions(LA&);
void joinCaptionParts(LA&); // on each side of a picture

// Texts that the columns of their band flow around.
void findInsets(LA&);

// Forms, charts, advertisements and sheets with several small pages are made up of boxes, none of which is an inset.
bool isPageOfBoxes(const LA&);

// Columns that differ from the others of their band.
void findOddColumns(LA&, int band); // their texts become insets
