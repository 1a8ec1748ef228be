#pragma once

#include "core/text/chars.h"

class String;

// The kinds of objects that a score is made of. The numbers stand in score files, order the items
// of a bar, and number the undo properties (code * 1000 + n): they never change.
namespace TypeCode {
enum : int {
    Score,
    Music,
    Instrument,
    SystemStave,
    Stave,
    Bar,

    StartOfBarItems,
    Clef,
    SpecialBarline,
    TimeSignature,
    KeySignature,

    StartOfLines,
    Line,
    ArpeggioLine,
    CrescendoLine,
    DiminuendoLine,
    GlissandoLine,
    OctavaLine,
    PedalLine,
    RepeatTimeLine,
    Slur,
    Trill,
    Box,
    BeamLine,
    Tuplet,
    LyricItem,
    HighLight,
    RitardLine,
    UnusedLine3,
    UnusedLine4,
    EndOfLines,

    SymbolItem,
    StyledString,
    SystemTextItem,
    Text,
    BarNumber,
    GuitarFrame,
    Transposition,
    RehearsalMark,
    StaveTypeChange,
    BarRest,
    NoteRest,
    Graphic,
    SystemSymbolItem,
    UnusedItem1,
    UnusedItem2,
    EndOfBarItems,

    Barline,
    Bracket,
    ClefStyle,
    DefaultInstrument,
    NoteStyle,
    Unused52,
    TextStyle,
    Symbol,
    BarSpacing,
    Spacing,
    PenStyle,
    LineStyle,
    StaveMIDIData,
    MIDIData,
    ClickMIDIData,
    MusicOptions,
    MusicSummary,
    ScoreOptions,
    PlayOptions,
    PrintOptions,
    YPosition,
    SlurMidPoint,
    ArticulationMark,
    Item,
    Selection,
    TieLine,
    SubSymbol,
    SymbolDef,
    Note,
    Tie,
    MusicSelectionList,
    MIDIConnection,
    SymbolCategory,
    Keyword,
    MIDIKeyword,
    MusicKeyword,
    StaveType,
    DrumKitSound,
    File,
    Folder,
    ExtractOptions,
    SpacingTable,
    BitMask192,
    Unused90,
    TreeNode,
    GraphicData,
    SwingPattern,
    TypeOptions,
    BeamEvent,
    CustomChordName,
    SamplerCustomSounds,
    SamplerCustomSound,
    VideoSettings,
    HitPointList,
    HitPoint,
    PartAppearance,

    Count
};
}

// The name of a code, as score texts and scripts spell it; empty for a number that is no code.
const WChar* TypeNameFromCode(int code);
// -1 for a name that is not in the table.
int TypeCodeFromName(const String& name);

// Objects that live in a bar.
constexpr bool IsItemType(int code) {
    return code > TypeCode::StartOfBarItems && code < TypeCode::EndOfBarItems &&
           code != TypeCode::StartOfLines && code != TypeCode::EndOfLines;
}
constexpr bool IsLineType(int code) {
    return code > TypeCode::StartOfLines && code < TypeCode::EndOfLines;
}
