#pragma once

#include "core/text/text.h"

#include <cstdint>

// What the table knows of one command. A name is a text of its own, or one of a family's names with
// a number: "Open Recent File 3".
struct CommandMap {
    static constexpr int kNone = -2;
    static constexpr int kNoMenuId = -1;
    static constexpr int kNoCategory = -1;

    int32_t id = kNone; // in menus and toolbars
    int32_t textId = kNone;
    String name;   // given directly
    String plugin; // that it runs: its path
    int32_t familyTextId = kNone;
    int16_t numberInFamily = 0;
    bool runsDuringPlayback = true;
    bool isHidden = false;   // not offered in the list of commands
    bool needsScore = false; // grey in the menu without one
    bool keepsText = false;  // that is being typed
    bool waitsForSamples = false;
    int32_t category = kNoCategory;
};

// Groups of commands in the list that the user gives keys from. Shortcut sets store them by number.
namespace CommandCategory {
enum : int32_t {
    File,
    Edit,
    View,
    Create,
    Play,
    Notes,
    Layout,
    HouseStyle,
    Window,
    Help,
    Other,
    TextStyles,
    LineStyles,
    ClefStyles,
    Plugins,
    StaveTypes,
    Keypad,
    KeypadBeams,
    KeypadArticulations,
    KeypadAccidentals,
    KeypadCommonNotes,
    KeypadMoreNotes,
    Selecting,
    MovingAround,
    Intervals,
    MovingObjects,
    Tuplets,
    MusicTerms,
    RecentFiles,
    MIDISystems,
    Zoom,
    WordMenus,
};
}
