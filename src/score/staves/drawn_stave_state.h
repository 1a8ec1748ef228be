#pragma once

#include "score/staves/stave_state.h"

class LinesInProgress;
class NoteEngraver;
class StaveSigns;

// The state of a stave while it is drawn. Its items hand what can't be drawn at once to those who
// see all of the stave.
class DrawnStaveState : public StaveState {
public:
    using StaveState::StaveState;
    explicit DrawnStaveState(const StaveState& start) : StaveState(start) {}

    // The lines that are drawn at the end of the system.
    LinesInProgress* GetLinesInProgress() const { return lines_; }
    void SetLinesInProgress(LinesInProgress* lines) { lines_ = lines; }
    // Who draws the notes.
    NoteEngraver* GetNoteEngraver() const { return noteEngraver_; }
    void SetNoteEngraver(NoteEngraver* engraver) { noteEngraver_ = engraver; }
    // Who places what stands above and below the notes.
    StaveSigns* GetSigns() const { return signs_; }
    void SetSigns(StaveSigns* signs) { signs_ = signs; }

private:
    LinesInProgress* lines_ = nullptr;
    NoteEngraver* noteEngraver_ = nullptr;
    StaveSigns* signs_ = nullptr;
};
