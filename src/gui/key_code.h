#pragma once

#include <cstdint>

#include "platform/types.h"

class String;

// A key with the modifier keys held. Shortcuts are compared as whole values, so the keypad's Enter
// is another key than the main one.
class KeyCode {
public:
    static constexpr uint32_t kKeyMask = 0xFF; // a VK_ code
    static constexpr uint32_t kShift = 0x100;
    static constexpr uint32_t kCtrl = 0x200;
    static constexpr uint32_t kAlt = 0x400;
    static constexpr uint32_t kExtended = 0x800; // the other one of two keys with the same code

    constexpr KeyCode() = default; // no key
    constexpr explicit KeyCode(uint32_t value) : value_(value) {}

    static KeyCode FromKeyMessage(WPARAM key, LPARAM keyData);
    // The key by its place on the keyboard, without Alt.
    static KeyCode FromScanCode(LPARAM keyData);
    // Only the modifiers, as a mouse message tells them.
    static KeyCode ModifiersOfMouse(WPARAM mouseFlags);

    constexpr uint32_t GetValue() const { return value_; }
    constexpr int GetKey() const { return static_cast<int>(value_ & kKeyMask); }
    constexpr bool IsShift() const { return value_ & kShift; }
    constexpr bool IsCtrl() const { return value_ & kCtrl; }
    constexpr bool IsAlt() const { return value_ & kAlt; }
    constexpr bool IsExtended() const { return value_ & kExtended; }
    constexpr KeyCode WithoutModifiers() const { return KeyCode(value_ & kKeyMask); }

    // As users read it: "Ctrl+Shift+Page Up".
    String ToString() const;
    static String GetKeyName(int key, bool isExtended); // empty when the keyboard has none

    constexpr bool operator==(const KeyCode&) const = default;

private:
    uint32_t value_ = 0;
};
