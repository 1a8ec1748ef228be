/*
 * Maps SDL's scancodes and keycodes to the platform's keys in two steps. KeyOfScancode finds the
 * physical key from its place, by arithmetic for runs of consecutive codes and by a table for the
 * rest. KeyCodeOf then takes that key together with what the user's layout puts there and picks
 * the code that shortcuts go by. Neither keeps any state.
 */
#include "platform/display/sdl_keys.h"

#include "platform/keys.h"
#include "platform/window/keyboard.h"

#include <SDL_keycode.h>
#include <SDL_scancode.h>

namespace platform {
namespace {

// One key outside the runs that KeyOfScancode computes. `extended` tells apart keys that share a
// key code: both Enter keys are VK_RETURN, and only the keypad's is extended.
struct Place {
    SDL_Scancode scancode;
    int key;
    bool extended;
};

constexpr Place kPlaces[] = {
    {SDL_SCANCODE_RETURN, VK_RETURN, false},
    {SDL_SCANCODE_ESCAPE, VK_ESCAPE, false},
    {SDL_SCANCODE_BACKSPACE, VK_BACK, false},
    {SDL_SCANCODE_TAB, VK_TAB, false},
    {SDL_SCANCODE_SPACE, VK_SPACE, false},
    {SDL_SCANCODE_MINUS, VK_OEM_MINUS, false},
    {SDL_SCANCODE_EQUALS, VK_OEM_PLUS, false},
    {SDL_SCANCODE_LEFTBRACKET, VK_OEM_4, false},
    {SDL_SCANCODE_RIGHTBRACKET, VK_OEM_6, false},
    {SDL_SCANCODE_BACKSLASH, VK_OEM_5, false},
    {SDL_SCANCODE_NONUSHASH, VK_OEM_5, false},
    {SDL_SCANCODE_SEMICOLON, VK_OEM_1, false},
    {SDL_SCANCODE_APOSTROPHE, VK_OEM_7, false},
    {SDL_SCANCODE_GRAVE, VK_OEM_3, false},
    {SDL_SCANCODE_COMMA, VK_OEM_COMMA, false},
    {SDL_SCANCODE_PERIOD, VK_OEM_PERIOD, false},
    {SDL_SCANCODE_SLASH, VK_OEM_2, false},
    {SDL_SCANCODE_NONUSBACKSLASH, VK_OEM_102, false},
    {SDL_SCANCODE_CAPSLOCK, VK_CAPITAL, false},
    {SDL_SCANCODE_PRINTSCREEN, VK_SNAPSHOT, true},
    {SDL_SCANCODE_SCROLLLOCK, VK_SCROLL, false},
    {SDL_SCANCODE_PAUSE, VK_PAUSE, false},
    {SDL_SCANCODE_INSERT, VK_INSERT, true},
    {SDL_SCANCODE_HOME, VK_HOME, true},
    {SDL_SCANCODE_PAGEUP, VK_PRIOR, true},
    {SDL_SCANCODE_DELETE, VK_DELETE, true},
    {SDL_SCANCODE_END, VK_END, true},
    {SDL_SCANCODE_PAGEDOWN, VK_NEXT, true},
    {SDL_SCANCODE_RIGHT, VK_RIGHT, true},
    {SDL_SCANCODE_LEFT, VK_LEFT, true},
    {SDL_SCANCODE_DOWN, VK_DOWN, true},
    {SDL_SCANCODE_UP, VK_UP, true},
    {SDL_SCANCODE_NUMLOCKCLEAR, VK_NUMLOCK, true},
    {SDL_SCANCODE_KP_DIVIDE, VK_DIVIDE, true},
    {SDL_SCANCODE_KP_MULTIPLY, VK_MULTIPLY, false},
    {SDL_SCANCODE_KP_MINUS, VK_SUBTRACT, false},
    {SDL_SCANCODE_KP_PLUS, VK_ADD, false},
    {SDL_SCANCODE_KP_ENTER, VK_RETURN, true},
    {SDL_SCANCODE_KP_0, VK_NUMPAD0, false},
    {SDL_SCANCODE_KP_PERIOD, VK_DECIMAL, false},
    {SDL_SCANCODE_APPLICATION, VK_APPS, true},
    {SDL_SCANCODE_LCTRL, VK_CONTROL, false},
    {SDL_SCANCODE_RCTRL, VK_CONTROL, true},
    {SDL_SCANCODE_LSHIFT, VK_SHIFT, false},
    {SDL_SCANCODE_RSHIFT, VK_SHIFT, false},
    {SDL_SCANCODE_LALT, VK_MENU, false},
    {SDL_SCANCODE_RALT, VK_MENU, true},
    {SDL_SCANCODE_AUDIONEXT, VK_MEDIA_NEXT_TRACK, true},
    {SDL_SCANCODE_AUDIOPREV, VK_MEDIA_PREV_TRACK, true},
    {SDL_SCANCODE_AUDIOSTOP, VK_MEDIA_STOP, true},
    {SDL_SCANCODE_AUDIOPLAY, VK_MEDIA_PLAY_PAUSE, true},
};

bool IsIn(int code, int first, int last) {
    return code >= first && code <= last;
}

} // namespace

const KeyboardKey* KeyOfScancode(int code) {
    // SDL numbers the letters in alphabetical order, so C, two after A, gives 'A' + 2 = 'C'.
    if (IsIn(code, SDL_SCANCODE_A, SDL_SCANCODE_Z))
        return FindKey('A' + code - SDL_SCANCODE_A, false);
    if (IsIn(code, SDL_SCANCODE_1, SDL_SCANCODE_9))
        return FindKey('1' + code - SDL_SCANCODE_1, false);
    // SDL puts 0 behind 9, while the character 0 comes before 1, so it cannot join the run above.
    // The keypad's 0 stands in the table for the same reason.
    if (code == SDL_SCANCODE_0) return FindKey('0', false);
    if (IsIn(code, SDL_SCANCODE_F1, SDL_SCANCODE_F12))
        return FindKey(VK_F1 + code - SDL_SCANCODE_F1, false);
    if (IsIn(code, SDL_SCANCODE_KP_1, SDL_SCANCODE_KP_9))
        return FindKey(VK_NUMPAD0 + 1 + code - SDL_SCANCODE_KP_1, false);
    for (const Place& place : kPlaces)
        if (place.scancode == code) return FindKey(place.key, place.extended);
    return nullptr;
}

BYTE KeyCodeOf(const KeyboardKey& place, int keycode) {
    // Keys without a printable character, and those of the keypad, keep the code of their place
    // whatever the layout says.
    if (place.plain < u' ' || IsIn(place.key, VK_NUMPAD0, VK_DIVIDE)) return place.key;
    // On a French layout the key in the place of Q reports "a" and becomes 'A'.
    if (IsIn(keycode, SDLK_a, SDLK_z)) return static_cast<BYTE>('A' + keycode - SDLK_a);
    switch (keycode) {
    case SDLK_MINUS:
        return VK_OEM_MINUS;
    case SDLK_PLUS:
    case SDLK_EQUALS:
        return VK_OEM_PLUS;
    case SDLK_COMMA:
        return VK_OEM_COMMA;
    case SDLK_PERIOD:
        return VK_OEM_PERIOD;
    }
    // Other characters fall back to the place: the French key for 1 reports "&" but stays '1', so
    // shortcuts with digits still find it.
    return place.key;
}

} // namespace platform
