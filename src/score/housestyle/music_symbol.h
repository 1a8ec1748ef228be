#pragma once

// Positions in the score's symbols (SymbolList) that the program goes by.
namespace MusicSymbol {
enum : int {
    BarRepeat = 6,
    TwoBarRepeat = 7,
    FourBarRepeat = 12,
    RoundBracketLeft = 16,
    RoundBracketRight = 17,
    Brace = 20,
    BracketTop = 22,
    BracketBottom = 23,
    SystemSeparator = 27,
    LyricHyphen = 30,
    Trill = 32,
    SlashedTurn = 33,
    TrillLine = 34,
    WavyLine = 35,
    InvertedMordent = 36,
    Mordent = 37,
    InvertedTurn = 38,
    Turn = 39,
    TurnWithBar = 40,
    LongInvertedMordent = 41,
    LongMordent = 42,
    MordentFromBelow = 43,
    MordentFromAbove = 44,
    RisingMordent = 45,
    FallingMordent = 46,
    MordentWithStroke = 47,
    PedalDown = 48,
    PedalUp = 50,
    PedalBracket = 51,
    Comma = 52,
    BreathMark = 53,
    Caesura = 54,
    CurvedCaesura = 55,
    BuzzRoll = 78,
    SnaresOn = 80,
    SnaresOff = 81,
    ShortFall = 99,
    LongFall = 100,
    ArticulationsAbove = 208, // + bit of the mark
    ArticulationsBelow = 224,
    PausesAbove = 219, // + kind of the pause
    PausesBelow = 235,
    Flat = 258,
    PlainNatural = 260, // + quarter tones
    Sharp = 262,
    NaturalFlat = 265,
    NaturalSharp = 266,
    BracketedNatural = 276, // + quarter tones
    RhythmDot = 293,
    StemSlashUp = 294,
    LetRingAbove = 295,
    UpFlags = 303, // - code of the duration
    TremoloStroke = 309,
    StemSlashDown = 310,
    LetRingBelow = 311,
    DownFlags = 319, // - code of the duration
    BlackHead = 320,
    LongaHead = 324,
    Rests = 367, // + code of the duration
    SemibreveRest = 377,
    BreveRest = 378,
    LongaRest = 380,
    Fall = 481, // as sample libraries play it
};
}
