#pragma once

// How a step of arranging ended. Users are told by these numbers.
enum class ArrangeResult : int {
    Fine = 0,
    NothingToArrange = 1, // no notes were copied
    Cancelled = 2,
    NoInstruments = 3, // no selected stave belongs to the style
    TooFewLines = 4,
    NoDivision = 5, // no way to share them out keeps the limits of the sections
    // Worth a question before it goes on.
    ManyBars = 6,
    ThinSecondVoice = 7, // a few notes of voice 2 would become lines of their own
};
