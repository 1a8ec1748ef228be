#pragma once

#include "noteinput/played_chord.h"
#include "sounds/midi_in_play_callback.h"

class EditContext;
struct KeyboardPreferences;
class Music;
class NoteRest;
class NoteRestTool;
class ScoreView;
class ScoreViewOwner;
class Selection;
class Stave;

// Enters notes one after the other, typed by their letters or played on a MIDI keyboard: at the
// caret, or in place of the notes of the selected chord, after which the caret goes on from there.
class StepTimeInput : public MIDIInPlayCallback {
public:
    StepTimeInput(ScoreViewOwner& owner, const KeyboardPreferences& preferences)
        : owner_(owner), played_(preferences) {}

    // The view in which the user writes; null for none.
    void ActiveViewChanged(ScoreView* view) { view_ = view; }
    // While a score plays.
    void Suspend() { isSuspended_ = true; }
    void Resume() { isSuspended_ = false; }

    void OnMIDIIn(const MIDIInEvent& event) override;

    // 0 to 6: the notes C to B; 7: a rest; 14 to 20: C to B, added to the selected chord.
    void LetterEntered(int value);

private:
    void EnterAndGoOn(const EnteredNotes& notes, bool addsToChord);
    bool HasPlace() const;
    bool Enter(const EnteredNotes& notes, bool addsToChord, const EditContext& edit);
    void SelectOneOfSeveral(const EditContext& edit) const;
    bool CreateAtCaret(const EnteredNotes& entered, const EditContext& edit);
    bool ReplaceSelectedChord(const EnteredNotes& entered, const Selection& entry,
                              const EditContext& edit);
    bool RepitchAtCaret(const EnteredNotes& entered, const EditContext& edit);
    NoteRest& ChangePitch(const EnteredNotes& entered, NoteRest& chord, const EditContext& edit);
    bool AddToChord(int letter, const Selection& entry, const EditContext& edit);
    // Null when there is none, and none can be had.
    NoteRestTool* GetNoteTool(const EditContext& edit) const;
    int GetReferencePitch(const EnteredNotes& entered, const Stave& stave, int bar, int position,
                          int voice, const NoteRest* changed = nullptr) const;
    bool IsFarInOtherClef(const NoteRest& before, const StaveState& state) const;

    ScoreViewOwner& owner_;
    ScoreView* view_ = nullptr;
    bool isSuspended_ = false;
    bool isEntering_ = false;
    PlayedChord played_;
};
