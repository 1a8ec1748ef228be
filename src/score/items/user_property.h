#pragma once

#include "score/items/item_create_spec.h"

// The numbers by which the properties window, the keypad and the tools know what objects can be
// asked for, whatever their class. New ones go to the end.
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
    Duration, // the code of a note value: 8 is a quarter
    Rest,
    IsNote,
    Accidental, // in quarter tones; 5 and -5 a shown sharp and flat, 6 that of the key
    BracketedAccidental,
    Tied,
    Articulations,
    FurtherMarks, // articulation bits 12 to 15
    Dots,
    Beam,
    Flip,
    TremoloStrokes,
    ZStem,
    TwoNoteTremolo,
    CueSize,
    GraceSettings, // bits: grace note, grace size, slash through the stem, pre-bend
    Notehead = 31,
    TieLeftDx,
    TieRightDx,
    TieDy,
    TieMiddleDy,
    TieFlipped,
    TieShoulder,
    AutomaticTieShoulder,
    AccidentalOffset,
    WideOption,
    Slide,
    FlipFractionalBeam,
    UseLiveVelocity,
    UseLiveStart,
    UseLiveDuration,
    LiveVelocity,
    LiveStart,
    LiveDuration,
    BarRestSymbol = 49,
    PlayTremolo = 74,

    // Lines
    LineDuration = 50,
    LineEndDx,
    LineEndDy,
    SlurPosition, // of the first point between its ends
    SlurHeight,
    IsLastEnding,

    // Texts
    TextStyleName,
    TextSize,
    TextFont,
    TextBold,
    TextItalic,
    TextUnderline,
    BindsToBarEnd,

    // How lines are played
    FinalTempo,
    FinalTempoIsPercent,
    Curve,
    GlissandoType,
    GlissandoCurve,
    HairpinVolume, // the change, or the goal
    HairpinIsChange,
    TrillSemitones,
    TrillSpeed,
    TrillIsStraight,
    TrillNoteAbove,

    TupletFormat = 75,
    TupletBracket,
    TupletFixedSpan,

    // Bars
    BarIndent,
    BarBreakType,
    EndsMultirest,
    EndsSection,
    ShowsKeySignature, // these four where a system begins
    ShowsClef,
    ShowsBarline,
    ShowsBracket,

    Count
};
}

static_assert(UserProperty::Count <= ItemCreateSpec::kNoProperty, "Raise kNoProperty");
