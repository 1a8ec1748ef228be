#pragma once

#include "exchange/midi/channel_info.h"

#include <vector>

class DefaultInstrument;
class MIDIDeviceType;
class Music;
class Stave;
struct MIDIImportOptions;

// Chooses and makes the instruments that play the tracks of a MIDI file.
class MIDIInstruments {
public:
    MIDIInstruments(Music& music, const MIDIImportOptions& options);

    // The controller that counts as reverb, which sound sets can name.
    int GetReverbController() const { return reverbController_; }
    const MIDIDeviceType* GetSoundSet() const { return soundSet_; }
    // False when a sound of the file is not in the sound set.
    bool WereAllSoundsFound() const { return wereAllFound_; }

    // Null for a channel without notes.
    const DefaultInstrument* Choose(const ChannelInfo& info);
    // The staves for its notes, at most two.
    std::vector<Stave*> Create(const DefaultInstrument& entry, const ChannelInfo& info);
    // What the file says about its sound, for one stave.
    void ApplySound(Stave& stave, const ChannelInfo& info) const;

private:
    const DefaultInstrument* ChooseBySound(const ChannelInfo& info) const;
    const DefaultInstrument* ChooseByRange(const ChannelInfo& info) const;
    int FindPlace(const DefaultInstrument& entry) const;

    Music& music_;
    const MIDIImportOptions& options_;
    const MIDIDeviceType* soundSet_ = nullptr;
    int reverbController_;
    int drumChannel_ = -1; // of the sound set
    bool wereAllFound_ = true;
};
