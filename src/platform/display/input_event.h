#pragma once

#include "platform/types.h"

#include <string>

namespace platform {

// What the user or the desktop session did, as a display reports it.
struct InputEvent {
    enum class Kind : uint8_t {
        PointerMove,
        ButtonDown,
        ButtonUp,
        Wheel,
        KeyDown,
        KeyUp,
        Text,    // without a key: a compose sequence or an input method's result
        Compose, // what an input method has so far, before its result; empty: nothing any more
        Resize,  // the display has a new size
        Leave,   // the pointer left the native window
        Focus,   // the program gained the desktop's focus
        Unfocus,
        StateChange, // the native window was minimised, maximised or restored
        Close,
        EndSession,
        DropFile,
        Exposed, // the native window lost what it showed
    };
    Kind kind = Kind::PointerMove;
    BYTE key = 0; // a key code; those of the keypad as with Num Lock
    BYTE scanCode = 0;
    bool extended = false;
    bool isRepeat = false;
    bool startsClick = false; // never the second half of a double click
    int button = 0;           // 0 left, 1 right, 2 middle
    int amount = 0;           // of the wheel, 120 a notch, positive away from the user
    bool isSideways = false;  // of the wheel: positive to the right
    POINT at{};               // the pointer on the screen
    DWORD time = 0;
    std::u16string text; // what the key writes, or the file that was dropped
    // From a native keyboard: text and lock keys are as the desktop says.
    bool isNative = false;
    bool isAltGr = false; // the right Alt key chose what it writes
    bool hasNumLock = false;
    bool hasCapsLock = false;
};

} // namespace platform
