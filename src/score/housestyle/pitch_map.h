#pragma once

#include "core/text/text.h"
#include "score/editable.h"

#include <vector>

// A sound of a drum kit, written with a notehead of its own at one place of a percussion stave.
class DrumKitSound : public Editable {
public:
    uint16_t NoteHead = 0; // position in the score's note styles
    String Sound;          // name of the sound
    bool UseHardWiredPitch = false;
    uint8_t HardWiredPitch = 0;  // played instead of the named sound
    uint8_t MIDIInputPitch = 60; // the pitch that stands for it, in quarter tones

    int TypeId() const override { return TypeCode::DrumKitSound; }
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
};

// The sounds of a percussion stave, for every place from the bottom up.
class PitchMap {
public:
    using SoundList = std::vector<DrumKitSound>;

    explicit PitchMap(int count = 1) : lists_(count), centre_(count / 2) {}

    int Count() const { return static_cast<int>(lists_.size()); }
    SoundList& At(int position) { return lists_[position]; }
    const SoundList& At(int position) const { return lists_[position]; }
    void Resize(int count, bool keep);
    // Before the sounds whose noteheads come later; answers where it stands now.
    int Insert(int position, const DrumKitSound& sound);
    // The place that stands for the stave's middle pitch.
    int GetCentralPosIndex() const { return centre_; }
    void SetCentralPosIndex(int lines) { centre_ = lines + 1; }

    // Places and steps, on a stave whose middle line stands for the step.
    static constexpr int kMiddleStep = 41; // of a treble clef
    int PositionToPitch(int position, int middleStep = kMiddleStep) const {
        return middleStep + position - centre_;
    }
    int PitchToPosition(int step, int middleStep = kMiddleStep) const {
        return centre_ + step - middleStep;
    }

    // Gives the sounds the pitches of their places. The second of a place is a semitone higher
    // where that is no place of its own.
    void Initialise(int middleStep = kMiddleStep);
    struct Found {
        const DrumKitSound* sound = nullptr; // null: there is none
        int position = 0;
    };
    Found FindSound(int pitch) const; // the lowest that the pitch stands for
    // The notehead of the first sound there, else the ordinary one.
    int NoteheadIndexAt(int position) const;
    // How a pitch that was played is written: with the notehead and in the place of its sound, else
    // where a pitched note stands.
    struct WrittenNote {
        int pitch;
        int notehead;
        int position;
        bool operator==(const WrittenNote&) const = default;
    };
    WrittenNote WritePitch(int pitch, int middleStep = kMiddleStep) const;

    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

private:
    std::vector<SoundList> lists_;
    bool initialised_ = false; // the written pitches are assigned
    int32_t centre_;
};
