/*
 * Translates between key codes, scan codes, characters and key names, and answers the Win32 style
 * keyboard calls. One constant table is searched from the top, and the first row that fits wins,
 * so the order of the rows is part of the behaviour. The finders return pointers into that table,
 * which nobody frees, or null when nothing fits. MapVirtualKey and GetKeyNameText are built on
 * these finders, while the pressed state of keys comes from InputQueue and the layout from
 * Display.
 */
#include "platform/window/keyboard.h"

#include "platform/display/display.h"
#include "platform/keys.h"
#include "platform/window.h"
#include "platform/window/input_queue.h"

#include <algorithm>
#include <string>

namespace platform {
namespace {

// Scan code and extended bit together name one row, but key codes and characters repeat, and then
// the upper row wins. The character "7" finds the digit row because that stands above the keypad's
// 7, and a backslash finds scan code 0x2B before 0x56. Keep this order when adding rows. A
// character of 0 means that the key writes nothing.
constexpr KeyboardKey kKeys[] = {
    {VK_ESCAPE, 0x01, false, 27, 27, u"ESC"},
    {'1', 0x02, false, u'1', u'!', {}},
    {'2', 0x03, false, u'2', u'@', {}},
    {'3', 0x04, false, u'3', u'#', {}},
    {'4', 0x05, false, u'4', u'$', {}},
    {'5', 0x06, false, u'5', u'%', {}},
    {'6', 0x07, false, u'6', u'^', {}},
    {'7', 0x08, false, u'7', u'&', {}},
    {'8', 0x09, false, u'8', u'*', {}},
    {'9', 0x0A, false, u'9', u'(', {}},
    {'0', 0x0B, false, u'0', u')', {}},
    {VK_OEM_MINUS, 0x0C, false, u'-', u'_', {}},
    {VK_OEM_PLUS, 0x0D, false, u'=', u'+', {}},
    {VK_BACK, 0x0E, false, 8, 8, u"BACKSPACE"},
    {VK_TAB, 0x0F, false, 9, 9, u"TAB"},
    {'Q', 0x10, false, u'q', u'Q', {}},
    {'W', 0x11, false, u'w', u'W', {}},
    {'E', 0x12, false, u'e', u'E', {}},
    {'R', 0x13, false, u'r', u'R', {}},
    {'T', 0x14, false, u't', u'T', {}},
    {'Y', 0x15, false, u'y', u'Y', {}},
    {'U', 0x16, false, u'u', u'U', {}},
    {'I', 0x17, false, u'i', u'I', {}},
    {'O', 0x18, false, u'o', u'O', {}},
    {'P', 0x19, false, u'p', u'P', {}},
    {VK_OEM_4, 0x1A, false, u'[', u'{', {}},
    {VK_OEM_6, 0x1B, false, u']', u'}', {}},
    {VK_RETURN, 0x1C, false, 13, 13, u"ENTER"},
    {VK_RETURN, 0x1C, true, 13, 13, u"NUM ENTER"},
    {VK_CONTROL, 0x1D, false, 0, 0, u"CTRL"},
    {VK_CONTROL, 0x1D, true, 0, 0, u"CTRL"},
    {'A', 0x1E, false, u'a', u'A', {}},
    {'S', 0x1F, false, u's', u'S', {}},
    {'D', 0x20, false, u'd', u'D', {}},
    {'F', 0x21, false, u'f', u'F', {}},
    {'G', 0x22, false, u'g', u'G', {}},
    {'H', 0x23, false, u'h', u'H', {}},
    {'J', 0x24, false, u'j', u'J', {}},
    {'K', 0x25, false, u'k', u'K', {}},
    {'L', 0x26, false, u'l', u'L', {}},
    {VK_OEM_1, 0x27, false, u';', u':', {}},
    {VK_OEM_7, 0x28, false, u'\'', u'"', {}},
    {VK_OEM_3, 0x29, false, u'`', u'~', {}},
    {VK_SHIFT, 0x2A, false, 0, 0, u"SHIFT"},
    {VK_OEM_5, 0x2B, false, u'\\', u'|', {}},
    {'Z', 0x2C, false, u'z', u'Z', {}},
    {'X', 0x2D, false, u'x', u'X', {}},
    {'C', 0x2E, false, u'c', u'C', {}},
    {'V', 0x2F, false, u'v', u'V', {}},
    {'B', 0x30, false, u'b', u'B', {}},
    {'N', 0x31, false, u'n', u'N', {}},
    {'M', 0x32, false, u'm', u'M', {}},
    {VK_OEM_COMMA, 0x33, false, u',', u'<', {}},
    {VK_OEM_PERIOD, 0x34, false, u'.', u'>', {}},
    {VK_OEM_2, 0x35, false, u'/', u'?', {}},
    {VK_DIVIDE, 0x35, true, u'/', u'/', u"NUM DIVIDE"},
    {VK_SHIFT, 0x36, false, 0, 0, u"SHIFT"},
    {VK_MULTIPLY, 0x37, false, u'*', u'*', u"NUMMULT"},
    {VK_SNAPSHOT, 0x37, true, 0, 0, u"Print"},
    {VK_MENU, 0x38, false, 0, 0, u"ALT"},
    {VK_MENU, 0x38, true, 0, 0, u"ALT"},
    {VK_SPACE, 0x39, false, u' ', u' ', u"SPACE"},
    {VK_CAPITAL, 0x3A, false, 0, 0, u"CAPSLOCK"},
    {VK_F1, 0x3B, false, 0, 0, u"F1"},
    {VK_F1 + 1, 0x3C, false, 0, 0, u"F2"},
    {VK_F1 + 2, 0x3D, false, 0, 0, u"F3"},
    {VK_F4, 0x3E, false, 0, 0, u"F4"},
    {VK_F1 + 4, 0x3F, false, 0, 0, u"F5"},
    {VK_F6, 0x40, false, 0, 0, u"F6"},
    {VK_F1 + 6, 0x41, false, 0, 0, u"F7"},
    {VK_F1 + 7, 0x42, false, 0, 0, u"F8"},
    {VK_F1 + 8, 0x43, false, 0, 0, u"F9"},
    {VK_F10, 0x44, false, 0, 0, u"F10"},
    {VK_PAUSE, 0x45, false, 0, 0, u"Pause"},
    {VK_NUMLOCK, 0x45, true, 0, 0, u"Num lock"},
    {VK_SCROLL, 0x46, false, 0, 0, u"SCROLL LOCK"},
    {VK_NUMPAD0 + 7, 0x47, false, u'7', u'7', u"NUM 7"},
    {VK_HOME, 0x47, true, 0, 0, u"HOME"},
    {VK_NUMPAD0 + 8, 0x48, false, u'8', u'8', u"NUM 8"},
    {VK_UP, 0x48, true, 0, 0, u"UP"},
    {VK_NUMPAD9, 0x49, false, u'9', u'9', u"NUM 9"},
    {VK_PRIOR, 0x49, true, 0, 0, u"PGUP"},
    {VK_SUBTRACT, 0x4A, false, u'-', u'-', u"NUM SUB"},
    {VK_NUMPAD0 + 4, 0x4B, false, u'4', u'4', u"NUM 4"},
    {VK_LEFT, 0x4B, true, 0, 0, u"LEFT"},
    {VK_NUMPAD0 + 5, 0x4C, false, u'5', u'5', u"NUM 5"},
    {VK_NUMPAD0 + 6, 0x4D, false, u'6', u'6', u"NUM 6"},
    {VK_RIGHT, 0x4D, true, 0, 0, u"RIGHT"},
    {VK_ADD, 0x4E, false, u'+', u'+', u"NUM PLUS"},
    {VK_NUMPAD0 + 1, 0x4F, false, u'1', u'1', u"NUM 1"},
    {VK_END, 0x4F, true, 0, 0, u"END"},
    {VK_NUMPAD0 + 2, 0x50, false, u'2', u'2', u"NUM 2"},
    {VK_DOWN, 0x50, true, 0, 0, u"DOWN"},
    {VK_NUMPAD0 + 3, 0x51, false, u'3', u'3', u"NUM 3"},
    {VK_NEXT, 0x51, true, 0, 0, u"PGDOWN"},
    {VK_NUMPAD0, 0x52, false, u'0', u'0', u"NUM 0"},
    {VK_INSERT, 0x52, true, 0, 0, u"INSERT"},
    {VK_DECIMAL, 0x53, false, u'.', u'.', u"NUM DECIMAL"},
    {VK_DELETE, 0x53, true, 0, 0, u"Delete"},
    {VK_OEM_102, 0x56, false, u'\\', u'|', {}},
    {VK_F1 + 10, 0x57, false, 0, 0, u"F11"},
    {VK_F12, 0x58, false, 0, 0, u"F12"},
    {VK_APPS, 0x5D, true, 0, 0, u"Menu"},
    {VK_MEDIA_PREV_TRACK, 0x10, true, 0, 0, u"Previous track"},
    {VK_MEDIA_NEXT_TRACK, 0x19, true, 0, 0, u"Next track"},
    {VK_MEDIA_PLAY_PAUSE, 0x22, true, 0, 0, u"Play"},
    {VK_MEDIA_STOP, 0x24, true, 0, 0, u"Stop"},
};

// The keypad without Num Lock: the keys above in the same places, but not extended.
constexpr BYTE kKeypadMeanings[][2] = {
    {VK_NUMPAD0, VK_INSERT},    {VK_NUMPAD0 + 1, VK_END},  {VK_NUMPAD0 + 2, VK_DOWN},
    {VK_NUMPAD0 + 3, VK_NEXT},  {VK_NUMPAD0 + 4, VK_LEFT}, {VK_NUMPAD0 + 5, VK_CLEAR},
    {VK_NUMPAD0 + 6, VK_RIGHT}, {VK_NUMPAD0 + 7, VK_HOME}, {VK_NUMPAD0 + 8, VK_UP},
    {VK_NUMPAD9, VK_PRIOR},     {VK_DECIMAL, VK_DELETE},
};

// The extended bit is needed where two keys share a code: "return" and "numenter" are both
// VK_RETURN and differ only in it.
struct ShortName {
    std::string_view name;
    int key;
    bool extended;
};

// What scripts call keys, beside characters and the names of the table above.
constexpr ShortName kShortNames[] = {
    {"escape", VK_ESCAPE, false},   {"return", VK_RETURN, false},    {"pageup", VK_PRIOR, true},
    {"pagedown", VK_NEXT, true},    {"numenter", VK_RETURN, true},   {"num*", VK_MULTIPLY, false},
    {"num+", VK_ADD, false},        {"num-", VK_SUBTRACT, false},    {"num/", VK_DIVIDE, true},
    {"num.", VK_DECIMAL, false},    {"plus", VK_OEM_PLUS, false},    {"minus", VK_OEM_MINUS, false},
    {"control", VK_CONTROL, false}, {"capslock", VK_CAPITAL, false},
};

// Drops spaces and lowers the letters A to Z, so "NUM 4" becomes "num4" and "PGUP" becomes "pgup".
// The narrowing to char relies on table names being plain ASCII.
std::string Simplified(std::u16string_view name) {
    std::string simple;
    for (WCHAR c : name)
        if (c != u' ') simple += static_cast<char>(c >= u'A' && c <= u'Z' ? c + 32 : c);
    return simple;
}

// The common search behind the finders. It turns the end of the table into null, so callers can
// test the pointer and never see one past the last row.
template <class Matches>
const KeyboardKey* FirstKey(Matches matches) {
    auto found = std::find_if(std::begin(kKeys), std::end(kKeys), matches);
    return found == std::end(kKeys) ? nullptr : found;
}

} // namespace

const KeyboardKey* FindKey(int key, bool extended) {
    // Arrow and editing codes without the extended bit come from the keypad, so they are exchanged
    // for the keypad's own code first. VK_LEFT, not extended, becomes VK_NUMPAD0 + 4 and finds
    // "NUM 4"; extended, it stays and finds "LEFT".
    for (auto [digit, meaning] : kKeypadMeanings)
        if (meaning == key && !extended) key = digit;
    const KeyboardKey* exact =
        FirstKey([&](auto& k) { return k.key == key && k.extended == extended; });
    // The extended bit is a preference, not a condition. VK_DIVIDE has only an extended row, and a
    // caller who passes false still gets it.
    return exact ? exact : FirstKey([&](auto& k) { return k.key == key; });
}

// Tries the wanted extended bit, then the opposite one. Scan code 0x5D has only an extended row
// and is found either way, while 0x4B gives "NUM 4" or "LEFT" according to the bit.
const KeyboardKey* FindKeyByScanCode(int scanCode, bool extended) {
    auto at = [&](bool e) {
        return FirstKey([&](auto& k) { return k.scanCode == scanCode && k.extended == e; });
    };
    const KeyboardKey* exact = at(extended);
    return exact ? exact : at(!extended);
}

const KeyboardKey* FindKeyByCharacter(WCHAR character) {
    // Rows for keys that write nothing hold 0 in both character fields, so without this test a
    // search for 0 would answer with the first of them, a Ctrl key.
    if (!character) return nullptr;
    return FirstKey([&](auto& k) { return k.plain == character || k.shifted == character; });
}

// Looks in three places in turn: a single character by what the keys write, then the short names,
// then the simplified table names. So "5" is the key of the digit row and "num5" that of the
// keypad. Longer names must come in lower case and without spaces, because only the table's side
// is simplified.
const KeyboardKey* FindKeyByName(std::string_view name) {
    if (name.size() == 1) return FindKeyByCharacter(static_cast<WCHAR>(name[0]));
    for (const ShortName& entry : kShortNames)
        if (entry.name == name) return FindKey(entry.key, entry.extended);
    // Rows without a name are left out, or an empty name would match the first of them.
    return FirstKey([&](auto& k) { return !k.name.empty() && Simplified(k.name) == name; });
}

// The reverse of the exchange in FindKey: VK_NUMPAD0 + 4 gives VK_LEFT. Codes that are not in the
// keypad list come back unchanged.
BYTE KeyWithoutNumLock(BYTE key) {
    for (auto [digit, meaning] : kKeypadMeanings)
        if (digit == key) return meaning;
    return key;
}

// Knows the general codes only; VK_LSHIFT, VK_RCONTROL and the like give false.
bool IsModifier(int key) {
    return key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU;
}

} // namespace platform

using namespace platform;

int16_t GetKeyState(int key) {
    return InputQueue::Get().KeyState(key);
}
int16_t GetAsyncKeyState(int key) {
    return InputQueue::Get().AsyncKeyState(key);
}

// Handles scan code to key and key to scan code; any other kind is answered as key to character.
// Unknown codes give 0.
UINT MapVirtualKey(UINT code, UINT kind) {
    if (kind == MAPVK_VSC_TO_VK) {
        const KeyboardKey* found = FindKeyByScanCode(static_cast<int>(code), false);
        // Scan codes without the extended bit name the keypad, whose plain meanings are the arrows.
        return found ? KeyWithoutNumLock(found->key) : 0;
    }
    const KeyboardKey* found = FindKey(static_cast<int>(code), false);
    if (!found) return 0;
    if (kind == MAPVK_VK_TO_VSC) return found->scanCode;
    WCHAR character = found->plain;
    // The character is given as on the key cap, in upper case: "a" is 97, and 97 - 32 is 65, "A".
    // Digits and signs stay as the key writes them without Shift.
    return character >= u'a' && character <= u'z' ? character - 32 : character;
}

int GetKeyNameText(LONG keyMessageParameter, WCHAR* name, int capacity) {
    constexpr LONG kExtended = 1 << 24;
    // In the parameter of a key message bits 16 to 23 hold the scan code and bit 24 the extended
    // flag.
    const KeyboardKey* found =
        FindKeyByScanCode(keyMessageParameter >> 16 & 0xFF, keyMessageParameter & kExtended);
    if (!found || !name || capacity <= 0) return 0;
    std::u16string text(found->name);
    if (text.empty())
        text = found->shifted >= u'A' && found->shifted <= u'Z' ? found->shifted : found->plain;
    // One place is kept for the closing zero, which the result does not count. With a capacity of
    // 4, "BACKSPACE" is cut to "BAC" and the answer is 3.
    size_t length = std::min<size_t>(text.size(), capacity - 1);
    std::copy_n(text.begin(), length, name);
    name[length] = 0;
    return static_cast<int>(length);
}

// The thread number is ignored, as one layout holds for the whole program. The handle is a bare
// number with no object behind it, so it must not be dereferenced.
HANDLE GetKeyboardLayout(DWORD) {
    constexpr uintptr_t usEnglish = 0x04090409;
    constexpr uintptr_t french = 0x040C040C;
    return reinterpret_cast<HANDLE>(Display::Get().HasFrenchKeys() ? french : usEnglish);
}
