#pragma once

// What an engine call returns: 0 or more for success, else one of these.

namespace Result {
enum {
    Ok = 0,
    BadArgument = -100,
    UnknownAttribute = -101,
    ObjectStays = -102, // it holds a zone record
    NotNow = -120,      // not allowed in the engine's present state
    NoMemory = -130,
    Cancelled = -140,
    NoObject = -220,
    NothingToRead = -230,
    ImageTooSmall = -250, // -250 to -810 without a name: failures of the image library
    BadOutline = -260,
    NoLanguage = -320,
    NoKnowledge = -340,
    KnowledgeCutShort = -360,
    NoTemplateSlot = -400,
    ImageIsComplete = -500,
    BadImageData = -510,
    ImageIsEmpty = -530,
    NoPageText = -590,
    NoImagePath = -600,
    NoImageKind = -700,
    Failure = -800, // any other
    BadImageArgument = -810,
    OtherCodePage = -1040,
    NoLanguages = -1070,
    ShapesAreLoaded = -1090,
    BadCharsets = -1100,
    CharsetsAreLoaded = -1110
};
}
