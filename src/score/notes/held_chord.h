#pragma once

#include <cstdint>
#include <vector>

class Bar;
class EditContext;
class NoteRest;

// Whether a chord only holds what the one before it began: ties lead into all its notes.
bool IsHeldChord(const NoteRest& chord);
bool IsHeldFrom(const NoteRest& before, const NoteRest& chord);

// Ties into the chord at a position of a bar. Collected before the music there changes, they end
// after it where their notes are gone.
class TiesInto {
public:
    TiesInto(Bar& bar, int position, uint8_t voice);
    void EndLoose(const EditContext& edit) const;

private:
    Bar& bar_;
    int16_t position_;
    uint8_t voice_;
    Bar* barBefore_;
    NoteRest* before_ = nullptr;
    std::vector<int> pitches_; // in quarter tones
};
