#pragma once

#include "score/edit_context.h"
#include "sounds/midi_in_event.h"
#include "transcription/note_splitter.h"
#include "transcription/score_writer.h"
#include "transcription/timing_state.h"
#include "transcription/voice_separator.h"

#include <array>
#include <memory>
#include <vector>

class DrumPlaces;
class MIDIDeviceType;
class Music;
class Stave;

// Turns what was played on one channel into notation on the staves of an instrument, bar by bar.
// The global RenotationOptions say how.
class MIDINotationConverter {
public:
    // On one stave, or two. For drums, the sounds that their keys stand for.
    MIDINotationConverter(Music& music, std::vector<Stave*> staves, const EditContext& edit,
                          const MIDIDeviceType* drumSounds = nullptr);
    ~MIDINotationConverter();

    TimingState& GetTiming() { return timing_; }

    // Recording begins there: what stands before it stays.
    void SetStart(int32_t position);

    // Notes begin and end; other messages are none of its business.
    void ProcessEvent(const MIDIInEvent& event, int32_t position);
    // Writes every bar that is over by then. False when there was none.
    bool WriteBarsBefore(int32_t position);
    // Writes what is left. Keys that are still down come up.
    void Finish(int32_t position);

private:
    // Each hand, or both, keeps its lines and voices from bar to bar.
    struct Hand {
        std::vector<Stave*> staves;
        std::unique_ptr<NoteSplitter> splitter;
        std::unique_ptr<VoiceSeparator> separator;
    };

    Hand MakeHand(std::vector<Stave*> staves) const;
    void EndNote(int channel, int key, int32_t position);
    void WriteBar(int barIndex);
    void Convert(Hand& hand, PlayedNotes notes, int barIndex);
    void AddNotesOfScore(const Hand& hand, int barIndex, PlayedNotes& notes) const;
    void RemoveTies();
    void RememberOpenNotes();

    Music& music_;
    EditContext edit_;
    std::unique_ptr<DrumPlaces> drums_; // of a percussion stave
    TimingState timing_;
    ScoreWriter writer_;
    std::vector<Hand> hands_;
    PlayedNotes pending_; // by start
    PlayedNotes later_;   // while a bar is written

    static constexpr int kChannels = 16;
    static constexpr int kKeys = 128;
    static constexpr int kNone = -1;
    std::array<std::array<int, kKeys>, kChannels> openNotes_; // places in the pending notes
    int bar_ = kNone;                                         // the next one to be written
};
