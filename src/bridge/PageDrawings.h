#pragma once

// A drawing falls apart where its boxes pass for rulings and its labels for text: documents that are set anew would
// show neither its boxes nor its arrows. Such a drawing becomes one picture again, and the text loses its labels. Ask
// once a page is read, and before its text is put in order.
void joinDrawings();
