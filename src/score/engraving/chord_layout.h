#pragma once

#include "score/engraving/engraving_styles.h"
#include "score/notes/tremolo_pair.h"

#include <cstdint>
#include <vector>

class Note;
class NoteRest;
class NoteStyle;
class StaveState;
class StaveType;

// The direction of a stem: negative is up, all else down. An ordinary one is the sum of the stave
// positions of the chord's notes; these are the others.
namespace StemDirection {
constexpr int kForcedUp = -32768; // by the voice
constexpr int kForcedDown = 32768;
constexpr int kFlippedUp = -1024; // by the user
constexpr int kFlippedDown = 1024;
} // namespace StemDirection

// Frets stand with their middle here, whatever their width, and their stems go there too.
constexpr int kFretCentre = 22;

// In half spaces from the middle of the stave, above and below it.
constexpr int kFirstLegerLine = 6;
// The same on that stave: its ledger lines go on as its own lines do.
int GetFirstLegerLine(const StaveType* type);

// The step on which a note of a chord is written, as notes store theirs: no transposed key makes it
// a triple sharp, and a tied one stays where it was.
int GetShownStep(const NoteRest& chord, const Note& note, const StaveState& state);

// A head of a laid-out chord.
struct ChordHead {
    const Symbol* symbol = nullptr; // null where the stave shows something else
    int16_t step = 0;               // see GetShownStep
    int16_t pitch = 0;              // as notes store theirs, in quarter tones
    int16_t position = 0;           // in half spaces up from the middle of the stave
    int16_t y = 0;
    bool isReversed = false; // on the other side of the stem
    bool isOnLine = false;   // of the stave, or a ledger line
};

// How the heads of a chord stand at its stem. x counts from the left edge of the heads on the usual
// side, at full size; y from the middle of the stave upwards.
struct ChordLayout {
    const NoteRest* noteRest = nullptr;
    const NoteStyle* style = nullptr; // of the first note; null for a rest
    int direction = 0;
    int unflipped = 0; // the same before the user turned the stem
    int headSlot = 0;  // which of the style's heads: NoteStyle::Slot, or longer
    int headWidth = 0; // the widest
    bool hasReversedHeads = false;
    bool hasFrets = false;                 // on tablature, in place of heads
    TremoloEnd tremolo = TremoloEnd::None; // between two notes
    std::vector<ChordHead> heads;          // as the notes of the chord: the lowest first

    bool IsStemUp() const { return direction < 0; }
    bool IsForced() const {
        return direction == StemDirection::kForcedUp || direction == StemDirection::kForcedDown;
    }
    bool HasDotsBelowLines() const { return direction == StemDirection::kForcedDown; }
    const ChordHead& Highest() const { return heads.back(); }
    const ChordHead& Lowest() const { return heads.front(); }
    // The outermost head in the direction of the stem, and the one at which the stem starts.
    const ChordHead& StemSideHead() const { return IsStemUp() ? Highest() : Lowest(); }
    const ChordHead& StemStartHead() const { return IsStemUp() ? Lowest() : Highest(); }
    // Where reversed heads start, and the middle of the stem.
    int ReversedX(int stemWidth) const {
        return IsStemUp() ? headWidth - stemWidth : stemWidth - headWidth;
    }
    int StemX(int stemWidth) const {
        if (hasFrets) return kFretCentre;
        return IsStemUp() ? headWidth - stemWidth / 2 : stemWidth / 2;
    }
};

// What stands around a chord.
struct ChordSurroundings {
    bool sharesStave = false; // another voice sounds too: the chord's voice decides about its stem
    int free = 0;             // StemDirection where visitors leave only one side
};
ChordLayout LayOutChord(const NoteRest& noteRest, const StaveState& state,
                        const EngravingStyles& styles, const ChordSurroundings& around);
// Seconds stand on both sides of the stem, which may have turned.
void PlaceHeadsAtStem(ChordLayout& chord);
