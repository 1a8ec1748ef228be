#pragma once

#include "score/items/item_create_spec.h"

// The numbers by which the properties window, the keypad and the tools know what objects can be
// asked for, whatever their class. A new one takes the number of Count, which becomes one more.
namespace UserProperty {
enum : int {
    // Every item
    Voice = 0, // a mask
    Dx = 1,
    Dy = 2,
    OwnColour = 3,
    TypeName = 21,
    Hidden = 22,    // beams and accidentals of notes have their own
    FirstPass = 23, // passes 1 to 8 of a repeat
    LastPass = 30,

    // Notes and rests
    Pitch = 4,
    Duration = 5, // the code of a note value: 8 is a quarter
    Rest = 6,
    IsNote = 7,
    Accidental = 8, // in quarter tones; 5 and -5 a shown sharp and flat, 6 that of the key
    BracketedAccidental = 9,
    Tied = 10,
    Articulations = 11,
    FurtherMarks = 12, // articulation bits 12 to 15
    Dots = 13,
    Beam = 14,
    Flip = 15,
    TremoloStrokes = 16,
    ZStem = 17,
    TwoNoteTremolo = 18,
    CueSize = 19,
    GraceSettings = 20, // bits: grace note, grace size, slash through the stem, pre-bend
    Notehead = 31,
    TieLeftDx = 32,
    TieRightDx = 33,
    TieDy = 34,
    TieMiddleDy = 35,
    TieFlipped = 36,
    TieShoulder = 37,
    AutomaticTieShoulder = 38,
    AccidentalOffset = 39,
    WideOption = 40,
    Slide = 41,
    FlipFractionalBeam = 42,
    UseLiveVelocity = 43,
    UseLiveStart = 44,
    UseLiveDuration = 45,
    LiveVelocity = 46,
    LiveStart = 47,
    LiveDuration = 48,
    BarRestSymbol = 49,
    PlayTremolo = 74,

    // Lines
    LineDuration = 50,
    LineEndDx = 51,
    LineEndDy = 52,
    SlurPosition = 53, // of the first point between its ends
    SlurHeight = 54,
    IsLastEnding = 55,

    // Texts
    TextStyleName = 56,
    TextSize = 57,
    TextFont = 58,
    TextBold = 59,
    TextItalic = 60,
    TextUnderline = 61,
    BindsToBarEnd = 62,

    // How lines are played
    FinalTempo = 63,
    FinalTempoIsPercent = 64,
    Curve = 65,
    GlissandoType = 66,
    GlissandoCurve = 67,
    HairpinVolume = 68, // the change, or the goal
    HairpinIsChange = 69,
    TrillSemitones = 70,
    TrillSpeed = 71,
    TrillIsStraight = 72,
    TrillNoteAbove = 73,

    TupletFormat = 75,
    TupletBracket = 76,
    TupletFixedSpan = 77,

    // Bars
    BarIndent = 78,
    BarBreakType = 79,
    EndsMultirest = 80,
    EndsSection = 81,
    ShowsKeySignature = 82, // these four where a system begins
    ShowsClef = 83,
    ShowsBarline = 84,
    ShowsBracket = 85,

    Count = 86
};

constexpr bool IsOfBar(int id) {
    return id >= BarIndent && id <= ShowsBracket;
}
} // namespace UserProperty

static_assert(UserProperty::Count <= ItemCreateSpec::kNoProperty, "ItemTypeSet is full");
