#pragma once

#include "core/text/utf16_string.h"

// Which characters may be typed into a field, and between which limits its number stays.
class EditMask {
public:
    EditMask() = default;
    explicit EditMask(const String& characters) : characters_(characters) {} // empty: all

    void SetRange(int minimum, int maximum) {
        hasRange_ = true;
        minimum_ = minimum;
        maximum_ = maximum;
    }
    // Percent signs, apostrophes and control characters always pass.
    bool AllowsChar(int character) const;
    // `value`: of the field, once the character is typed. It may be the beginning of a number
    // within the limits. What erases always passes.
    bool AllowsCharInRange(int character, int value) const;
    // For the messages of a key going down and up, which is no character yet.
    bool AllowsKey(int key) const;
    static bool IsControlCharacter(int character); // Backspace and the like

    bool operator==(const EditMask&) const = default;

private:
    bool Lists(int character) const;
    bool CanLeadIntoRange(int value) const;

    String characters_;
    bool hasRange_ = false;
    int minimum_ = 0;
    int maximum_ = 0;
};
