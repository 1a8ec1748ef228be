#pragma once

#include "score/playback/midi_patch.h"
#include "sounds/drum_notes.h"

#include <optional>

class TreeNode;

// How a sound of a sample library is told to change its articulation: which keys switch it. The
// names in sound sets stand in the source file.
enum class KeySwitchType : int32_t {
    None,
    GPOOpenOrMute,
    GPOHarp,
    GPOHarpsichord,
    GPOUpOrDownBow,
    GPOEnsembleStrings,
    GPOEnsembleBasses,
    GPOSoloStrings,
    GPOFlute,
    GPOPercussion,
    GPOPercussionSnare,
    GPOPercussionDamped,
    GPOPercussionDampedNoRolls,
    GPOPercussionCombo,
    TVQMotor,
    TVQFalls,
    TVQSpiccatoAndPizzHigh,
    TVQSpiccatoAndPizzLow,
    TVQMute,
    TVQSlapOrPalmMute,
    TVQUpPick,
    TVQPalmMute,
    TVQPalmMuteAndCombiEffects,
    TVQMutesHarmonicsAndCombiEffects,
    TVQPalmMuteAndFingerable,
    TVQPlainGuitar,
    TVQPlainGuitarMuted,
    TVQPlainGuitarAndCombiEffects,
    TVQPlainGuitarMutedAndCombiEffects,
    TVQDrumKit,
    TVQWorldPercussion,
    Count,
};

// What makes a sound of a sample library louder.
enum class VolumeType : int32_t {
    Velocity,
    ModWheel,
    ModWheelExceptPizz,
    VelocityExceptRolls,
    Count,
};

// A sound of a device.
struct MIDINamedPatch : MIDIPatch {
    static constexpr uint16_t kAllChannels = 0xffff;

    MIDINamedPatch(const MIDIPatch& patch, const String& name) : MIDIPatch(patch), name(name) {}
    // Throws a MIDIDeviceTypeException when the node doesn't name a program.
    MIDINamedPatch(const TreeNode& node, bool countsFrom0);
    void Write(TreeNode& parent, bool countsFrom0) const;

    String name;
    String numberText;                   // shown instead of the program's number
    uint16_t channelMask = kAllChannels; // bit n: channel n can play it
    std::vector<DrumNote> ownDrumNotes;  // that differ from the default ones
    KeySwitchType keySwitchType = KeySwitchType::None;
    VolumeType volumeType = VolumeType::Velocity;

    bool IsOnChannel(int channel) const { return channelMask >> channel & 1; }
    int FirstChannel() const; // -1 when no channel plays it
    // Two sounds that no channel could tell apart.
    bool CollidesWith(const MIDINamedPatch& other) const;

    std::optional<uint8_t> GetDrumKey(const String& drum) const;
    void SetDrumKey(const String& drum, uint8_t key); // of a drum with a default key
};
