#pragma once

#include "score/engraving/engraved_chord.h"

#include <optional>
#include <vector>

class Bar;
class EngravingStyles;
class NoteRest;
class StaveState;

// The heads and the stem of a chord, alone. The state is that before it.
EngravedChord EngraveStem(const NoteRest& chord, const Bar& bar, const StaveState& state,
                          const EngravingStyles& styles);

// Turns stems that point another way than in the file that their notes come from. The chords of a
// bar are told in order; what stands under one beam turns together.
class StemTurner {
public:
    explicit StemTurner(const EngravingStyles& styles) : styles_(styles) {}

    // The state is that before the chord. Without a wish the stem stays.
    void Add(NoteRest& chord, const Bar& bar, const StaveState& state, std::optional<bool> wantsUp);
    void Finish();

private:
    struct Wish {
        NoteRest* chord;
        std::optional<bool> wantsUp;
    };

    const EngravingStyles& styles_;
    std::vector<EngravedChord> chords_;
    std::vector<Wish> wishes_; // of the same chords
};
