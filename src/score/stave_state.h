#pragma once

#include "score/stave_context.h"

class NoteRest;
class RhythmItem;
class Stave;

// The state of a stave for one part, as the stave keeps it and as drawing, note entry and playback
// walk it on.
class StaveState : public StaveContext {
public:
    StaveState(const PartSelection& part, const Stave* stave) : StaveContext(part), stave_(stave) {}

    const Stave* GetStave() const { return stave_; }

    bool SetBar(const Bar* bar) override;
    const Bar* GetPreviousBar() const { return previousBar_; }
    void Reset() override;

    // The note, rest or bar rest that was passed last.
    const RhythmItem* GetCurrentRhythmItem() const { return rhythmItem_; }
    void SetCurrentRhythmItem(const RhythmItem* item) { rhythmItem_ = item; }

private:
    const Stave* stave_;
    const Bar* previousBar_ = nullptr;
    const RhythmItem* rhythmItem_ = nullptr;
};
