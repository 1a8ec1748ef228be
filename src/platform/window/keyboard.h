#pragma once

#include "platform/types.h"

#include <string_view>

namespace platform {

// A key of the usual PC keyboard with US letters: the names, scan codes and characters that go with
// a key code. Displays give the characters of the user's own layout beside the code.
struct KeyboardKey {
    BYTE key;
    BYTE scanCode;
    bool extended;
    WCHAR plain; // what it writes alone, 0 for nothing
    WCHAR shifted;
    std::u16string_view name; // as GetKeyNameText answers; empty: the character on the key
};

const KeyboardKey* FindKey(int key, bool extended); // prefers the extended one when asked
const KeyboardKey* FindKeyByScanCode(int scanCode, bool extended);
const KeyboardKey* FindKeyByCharacter(WCHAR character);
const KeyboardKey* FindKeyByName(std::string_view name); // "a", "f5", "left", "num4", "enter" ...

// Keypad keys mean digits only with Num Lock on.
BYTE KeyWithoutNumLock(BYTE key);
bool IsModifier(int key);

} // namespace platform
