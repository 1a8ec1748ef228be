#pragma once

#include "playback/libraries/percussion_modifiers.h"

class NoteRest;
class StaveType;

// Drums with snares on or off, and instruments that ring on until they are damped.
class GPOPercussionProcessor : public VellomarSoundsPercussionProcessor {
public:
    GPOPercussionProcessor();
    void BeginStave(StaveSoundState& state) override;
    void ProcessItem(const Item& item, StaveSoundState& state) override;

private:
    static void ReadStaveType(const StaveType* type, StaveSoundState& state);
    static void ReadSymbol(const Item& item, StaveSoundState& state);
    static void LetRing(const NoteRest& chord, StaveSoundState& state);
};
