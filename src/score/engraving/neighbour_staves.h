#pragma once

#include "score/engraving/chord_layout.h"
#include "score/lines/lines_in_progress.h"

#include <vector>

class Bar;
class StaveState;

// From the start of a note to its end, in its bar.
struct SoundingSpan {
    int start;
    int end;
};

// What the chords of a stave meet: its other voices, and the staves above and below, to which
// single notes can go.
class NeighbourStaves {
public:
    using Neighbour = LinesInProgress::Neighbour;

    explicit NeighbourStaves(const EngravingStyles& styles) : styles_(styles) {}
    void Set(const Neighbour& above, const Neighbour& below) {
        above_ = above;
        below_ = below;
    }

    // Null when the chord stays on its own stave.
    const Neighbour* Find(const NoteRest& noteRest, const StaveState& state) const;
    // How far it moves right beside the chords of the stave that it goes to.
    int OffsetAsGuest(const ChordLayout& guest, const Neighbour& there,
                      const StaveState& state) const;
    // The same and, behind it, the dots of those chords that it would hide.
    int RoomAsGuest(const ChordLayout& guest, const Neighbour& there,
                    const StaveState& state) const;
    // Where the dots of a chord can begin, behind the guests that would hide them; 0 without any.
    int EndOfGuestsAtDots(const ChordLayout& host, const StaveState& state) const;
    ChordSurroundings FindSurroundings(const NoteRest& noteRest, const StaveState& state,
                                       const Neighbour* cross);

private:
    // What sounds beside the first voice in the current bar.
    struct OtherVoices {
        const Bar* bar = nullptr;
        std::vector<SoundingSpan> own;       // notes, rests and bar rests of the same stave
        std::vector<SoundingSpan> fromAbove; // notes that come from the neighbour staves
        std::vector<SoundingSpan> fromBelow;
    };
    const OtherVoices& FindOtherVoices(const Bar& bar, const StaveState& state);

    const EngravingStyles& styles_;
    OtherVoices otherVoices_;
    Neighbour above_;
    Neighbour below_;
};
