#pragma once

// The number of every command, by name. Shortcut sets store the numbers, so they never change.
namespace Command {
enum : int {
    None = -2,
#define COMMAND(name, command, id, text, category, flags) name = command,
#include "commands/command_records.inc"
    // Without a name in menus and lists.
    ArrangeIcons = 3,
    TranspositionTool = 364,
    BarNumberTool = 366,
    GraphicTool = 368,
    GuitarFrameTool = 1231,
    EnterRest = 1253, // among the typed notes, after the letters
    ZoomInWithKeypad = 1738,
    // What old sets of shortcuts call lines that have become styles.
    OldSlurAbove = 189,
    OldSlurBelow = 190,
    OldCrescendo = 248,
    OldDiminuendo = 249,
    OldBend = 1600,
    // Families, whose commands differ in a number alone.
    FirstRecentFile = 87,
    LastRecentFile = 96,
    FirstMIDISystem = 252,
    LastMIDISystem = 351,
    FirstTextStyle = 481,
    LastTextStyle = 680,
    FirstLineStyle = 681,
    LastLineStyle = 880,
    FirstClefStyle = 881,
    LastClefStyle = 930,
    FirstPlugin = 1267,
    LastPlugin = 1566,
    FirstStaveType = 1760,
    LastStaveType = 2759,
    FirstMusicTerm = 2835,
    LastMusicTerm = 3234,
};
} // namespace Command
