#pragma once

#include <cstdint>

class TreeNode;
struct MIDIInEvent;

// Which notes of a MIDI keyboard are not meant, and so are not entered. They sound all the same.
struct NoteInputFilter {
    // A value is inside from the minimum on, and outside again at the maximum.
    struct Range {
        int32_t minimum;
        int32_t maximum;

        bool Contains(int value) const { return minimum <= value && value < maximum; }
        bool operator==(const Range&) const = default;
    };

    void Load(const TreeNode& section); // without a stored filter this one stays
    void Store(TreeNode& section) const;

    bool RejectsMIDIEvent(const MIDIInEvent& event) const; // only ever the beginnings of notes
    bool RejectsDuration(int duration) const;              // ms

    bool usesVelocity = true;
    bool usesPitch = false;
    bool usesDuration = true;
    Range velocity{10, 128};
    Range pitch{80, 160}; // quarter tones, as notes have them
    Range duration{10, 32767};

    bool operator==(const NoteInputFilter&) const = default;
};
