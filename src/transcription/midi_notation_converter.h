#pragma once

#include "score/edit_context.h"
#include "sounds/midi_in_event.h"
#include "sounds/string_channels.h"
#include "transcription/drum_places.h"
#include "transcription/hand_separator.h"
#include "transcription/score_writer.h"
#include "transcription/timing_state.h"
#include "transcription/voice_separator.h"

#include <array>
#include <memory>
#include <optional>
#include <vector>

class MIDIDeviceType;
class Music;
class Stave;

// Turns what was played on one channel into notation on the staves of an instrument, bar by bar.
class MIDINotationConverter {
public:
    // On one stave, or two. For drums, the device that plays them.
    MIDINotationConverter(Music& music, std::vector<Stave*> staves,
                          const RenotationOptions& options, const EditContext& edit,
                          const MIDIDeviceType* drumSounds = nullptr,
                          DrumPlaces::Keys drumKeys = DrumPlaces::Keys::AreSounds);
    ~MIDINotationConverter();

    TimingState& GetTiming() { return timing_; }

    // The notes are those of a program that writes music: they begin and end in time, once the part
    // of their lengths that their keys are held is known, in percent.
    void SetExact(int touch);

    // Recording begins there: what stands before it stays.
    void SetStart(int32_t position);

    // What is played joins the notes of the score, instead of taking their place.
    void KeepNotes() { keepsNotes_ = true; }

    // Music for two staves that says itself what the left hand plays: all on that channel.
    void SetLeftHand(int channel);

    // Guitars play every string on a channel of its own.
    void SetStrings(const StringChannels& strings) { strings_ = strings; }

    // Notes begin and end; other messages are none of its business.
    void ProcessEvent(const MIDIInEvent& event, int32_t position);
    // The note that this would end was not meant.
    void ForgetNote(const MIDIInEvent& noteOff);
    // Writes every bar that is over by then. False when there was none.
    bool WriteBarsBefore(int32_t position);
    // Writes what is left. Keys that are still down come up.
    void Finish(int32_t position);

private:
    void EndNote(int channel, int key, int32_t position);
    bool IsUnison(int channel, int key, int32_t position) const;
    void WriteBar(int barIndex);
    // Whether the next bar begins with notes tells how long the last ones of this bar were meant.
    void WriteStave(Stave& stave, PlayedNotes notes, int barIndex, bool isNextPlayed);
    void WriteVoice(const ScoreWriter::Voice& voice, PlayedNotes notes, int barIndex,
                    bool isNextPlayed);
    void RemoveTies();
    void RememberOpenNotes();

    Music& music_;
    const RenotationOptions& options_;
    EditContext edit_;
    const MIDIDeviceType* drumSounds_;
    DrumPlaces::Keys drumKeys_;
    std::unique_ptr<DrumPlaces> drums_; // of a bar on a percussion stave
    TimingState timing_;
    ScoreWriter writer_;
    std::vector<Stave*> staves_;
    std::optional<HandSeparator> hands_; // of a pianist who is followed
    std::optional<int> leftChannel_;
    StringChannels strings_;
    bool keepsNotes_ = false;
    int touch_ = 100;
    std::array<VoiceSeparator, 2> voices_; // of each stave
    PlayedNotes pending_;                  // by start
    PlayedNotes later_;                    // while a bar is written

    static constexpr int kChannels = 16;
    static constexpr int kKeys = 128;
    static constexpr int kNone = -1;
    std::array<std::array<int, kKeys>, kChannels> openNotes_; // places in the pending notes
    // A key can be struck again before the message that it came up arrives.
    std::array<std::array<int, kKeys>, kChannels> presses_{};
    int bar_ = kNone; // the next one to be written
};
