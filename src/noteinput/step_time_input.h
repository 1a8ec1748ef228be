#pragma once

#include <optional>

class Bar;
class EditContext;
class Music;
class NoteRest;
class NoteRestTool;
class ScoreView;
class ScoreViewOwner;
class Selection;
class Stave;

// Enters notes that are typed by their letters, one after the other: at the caret, or in place of
// the notes of the selected chord, after which the caret goes on from there.
class StepTimeInput {
public:
    explicit StepTimeInput(ScoreViewOwner& owner) : owner_(owner) {}

    // The view in which the user writes; null for none.
    void ActiveViewChanged(ScoreView* view) { view_ = view; }
    // While a score plays.
    void Suspend() { isSuspended_ = true; }
    void Resume() { isSuspended_ = false; }

    // 0 to 6: the notes C to B; 7: a rest; 14 to 20: C to B, added to the selected chord.
    void LetterEntered(int value);

private:
    using Letter = std::optional<int>; // none: a rest

    bool Enter(Letter letter, bool addsToChord, const EditContext& edit);
    bool CreateAtCaret(Letter letter, const EditContext& edit);
    void ChangePitch(int letter, NoteRest& chord, Bar& bar, const EditContext& edit);
    bool RepitchAtCaret(int letter, const EditContext& edit);
    bool ReplaceSelectedChord(int letter, const Selection& entry, const EditContext& edit);
    bool AddToChord(int letter, const Selection& entry, const EditContext& edit);
    // Null when there is none, and none can be had.
    NoteRestTool* GetNoteTool(const EditContext& edit) const;
    int GetReferencePitch(const Stave& stave, int bar, int position, int voice) const;
    void SelectAndPlay(Stave& stave, int bar, NoteRest& chord, const EditContext& edit) const;

    ScoreViewOwner& owner_;
    ScoreView* view_ = nullptr;
    bool isSuspended_ = false;
};
