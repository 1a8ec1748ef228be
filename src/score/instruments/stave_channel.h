#pragma once

#include "score/editable.h"
#include "score/parts/part_map.h"
#include "score/playback/midi_patch.h"

#include <cstdint>

class DefaultInstrument;

enum class MuteMode : uint8_t { Sounds, HalfMuted, Muted };

// Which sounds stay when a sample player cannot hold those of all staves.
enum class SoundPriority : uint8_t { Low, Normal, High };

// The sound of a stave: where it is sent, and its place in the mixer.
class StaveChannel : public Editable {
public:
    StaveChannel() = default;
    explicit StaveChannel(const DefaultInstrument& instrument, int staveOfInstrument = 0);
    int TypeId() const override { return TypeCode::StaveMIDIData; }

    // The position of an output in the score's list; -1 for the ordinary one.
    int GetConnection() const { return connection_; }
    int GetChannelNumber() const { return channel_; } // from 0
    const MIDIPatch& GetMIDIPatch() const { return patch_; }
    int GetVolume() const { return volume_; }     // 0 to 127
    int GetPan() const { return pan_; }           // -100 to 100
    int GetDistance() const { return distance_; } // 0 to 255
    MuteMode GetMuteMode() const { return muteMode_; }
    bool IsSolo() const { return solo_; }
    SoundPriority GetPriority() const { return priority_; }

    void SetConnection(int connection, const EditContext& edit);
    void SetChannelNumber(int channel, const EditContext& edit);
    void SetMIDIPatch(const MIDIPatch& patch, const EditContext& edit);
    void SetVolume(int volume, const EditContext& edit);
    void SetPan(int pan, const EditContext& edit);
    void SetDistance(int distance, const EditContext& edit);
    void SetMuteMode(MuteMode mode, const EditContext& edit);
    void SetSolo(bool on, const EditContext& edit);
    void SetPriority(SoundPriority priority, const EditContext& edit);

    // How far the bars that show its live velocities stand above their place, in 1/32 spaces. It is
    // not saved.
    int GetVelocitiesDy(const PartSelection& part) const { return velocitiesDy_.Get(part); }
    void SetVelocitiesDy(int dy, const EditContext& edit);

    void Serialize(ScoreOutStream& stream) const override;
    virtual void Read(ScoreInStream& stream);
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

protected:
    template <typename T>
    void Change(T& field, T value, int32_t id, const EditContext& edit);

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);

    int16_t connection_ = -1;
    uint8_t channel_ = 0;
    MIDIPatch patch_;
    uint8_t volume_ = 100;
    int8_t pan_ = 0;
    uint8_t distance_ = 100;
    MuteMode muteMode_ = MuteMode::Sounds;
    bool solo_ = false;
    SoundPriority priority_ = SoundPriority::Normal;
    PartMap<int> velocitiesDy_;
};

// The click track: a metronome that plays along.
class ClickMIDIData : public StaveChannel {
public:
    ClickMIDIData();
    int TypeId() const override { return TypeCode::ClickMIDIData; }

    // Twice the key of the drum that plays the accented clicks and the others.
    static constexpr int kUsualSound = -1; // the one that is chosen for all scores
    int GetAccentSound() const { return accentSound_; }
    int GetPlainSound() const { return plainSound_; }
    // The click has this in place of a MuteMode. Files don't keep it: a score that is opened does
    // as the last one in which it was changed.
    bool IsMuted() const { return isMuted_; }
    static inline bool isOnInNewScores = false; // a setting of the program

    void SetClickPitch(int pitch, const EditContext& edit);
    void SetClickPeriod(int period, const EditContext& edit);
    void SetClickLength(int length, const EditContext& edit);
    void SetFollowsBeat(bool on, const EditContext& edit);
    void SetAccentSound(int pitch, const EditContext& edit);
    void SetPlainSound(int pitch, const EditContext& edit);
    void SetMuted(bool on, const EditContext& edit);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);

    uint8_t pitch_ = 60;
    int16_t period_ = 256;
    int16_t length_ = 128;
    bool followsBeat_ = true;
    int16_t oldBarsIntro_ = 0; // of old scores, kept for them
    int16_t accentSound_ = kUsualSound;
    int16_t plainSound_ = kUsualSound;
    bool isMuted_ = !isOnInNewScores;
};
