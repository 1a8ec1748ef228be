#pragma once

#include <cstdint>

class Editable;

// Whom a drawing is for. The painter chooses the colour from it, and records the drawn area so that
// a click finds the object.
struct DrawRequest {
    enum Flag : uint8_t {
        MayBeHidden = 0x01, // the object says whether it is hidden in the part
        Selectable = 0x02,  // highlighted when selected, found by clicks
        Hidden = 0x04,      // hidden whatever the object says
        Handle = 0x08,      // seen only while the object is selected
        Highlighted = 0x10, // drawn as if it were selected
        KeepsColour = 0x20, // the object's own colour, in black-and-white output too
    };
    static constexpr uint8_t Ordinary = MayBeHidden | Selectable;

    const Editable* item = nullptr;
    uint8_t flags = Ordinary;
    uint8_t subPart = 0;  // which part of the object this is: a note of a chord, an end of a line
    uint8_t priority = 0; // under the mouse, the highest wins
};

struct LinePattern {
    int gap = 0;                     // 0: a solid line
    int dash = 0;                    // 0: round dots
    bool hiddenWithoutWidth = false; // a pen of width 0 draws a hidden line, not a hairline
};
