#pragma once

#include "score/notes/accidental_memory.h"
#include "score/staves/stave_context.h"

#include <vector>

class BitMask192;
class Item;
class NoteRest;
class RhythmItem;
class StaveBase;

// Accidentals hold where notes stand, and notes can visit the next stave where a view shows that.
// Sound and files go by all staves, whatever is out of focus.
enum class StavesInForce : uint8_t { Shown, All };

// The state of a stave for one part, as the stave keeps it and as drawing, note entry and playback
// walk it on: beside what is in force it remembers accidentals and what was passed last.
class StaveState : public StaveContext {
public:
    StaveState(const PartSelection& part, const StaveBase* stave)
        : StaveContext(part), stave_(stave) {}

    const StaveBase* GetStave() const { return stave_; }
    bool IsSmall() const; // the stave is drawn at the small size
    void SetStavesInForce(StavesInForce staves) { staves_ = staves; }

    // Entering a bar puts the accidentals back to those of the key.
    bool SetBar(const Bar* bar) override;
    // Takes in what is left of the bar.
    void LeaveBar() { TakeVisitorsBefore(INT32_MAX); }
    void Reset() override;

    // How far the note-rests of the bar reach that were passed so far.
    int16_t ExtendTo(int16_t end);

    // Stave type. False or 0 without one.
    bool IsOnTablature() const; // notes stand by string, not by pitch
    int GetStaveLines() const;
    int GetStaveLineSeparation() const;
    // In 1/32 spaces up from the middle of the stave.
    int GetNoteHeight(const Note& note) const;

    // Accidentals, in quarter tones, by the step that notes are stored with.
    int KeyAccidental(int step) const;
    int GetAccidentalInForce(int step) const;
    int SetInForce(int step, int accidental); // answers the one before
    void ResetAllToKey();
    // On to a position of the bar: tuplets that ended, and accidentals that a tie carried over the
    // barline, are no longer in force. Those of visitors that stand before it are.
    void ReachPosition(int16_t position);
    void Carry(int step, int32_t position, int32_t limit);
    // On to a chord: the grace notes of visitors stand before it.
    void ReachChord(const NoteRest& chord);
    // The chord's accidentals stay in force to the end of the bar, and under its ties beyond;
    // nothing of one that stands on another stave.
    void TakeAccidentals(const NoteRest& noteRest);

    // The pitch that a note on the step has, in quarter tones.
    int NaturalPitchOf(int step) const;
    int KeyPitchOf(int step) const { return NaturalPitchOf(step) + KeyAccidental(step); }
    int PitchInForce(int step) const { return NaturalPitchOf(step) + GetAccidentalInForce(step); }

private:
    // A note that comes from another stave. Copies of the state outlive edits.
    struct Visitor {
        int32_t place; // see GetPlace
        int16_t step;
        int16_t pitch;
        int32_t heldTo; // in the score
        bool isHeld;
    };

    uint32_t KeyWord() const;
    void ExpireCarried(int32_t position);
    void FindVisitorsOfBar();
    void TakeVisitorsBefore(int place);
    static int GetPlace(int position, bool isGraceNote) { return 2 * position + !isGraceNote; }
    void TakeNote(const Visitor& note);

    const StaveBase* stave_;
    int16_t largestEnd_ = 0;
    StavesInForce staves_ = StavesInForce::Shown;
    AccidentalMemory accidentals_;
    std::vector<Visitor> visitors_; // of the bar, still to come: the last one first
};
