#pragma once

#include "score/edit_context.h"
#include "transcription/timing_state.h"

class DrumPlaces;
class Music;
class NoteRest;
class Stave;

// Adds what was played to a stave that keeps its own notes. Who plays along with a chord joins it;
// everything else goes where its voice is silent, or into the next voice.
class NoteJoiner {
public:
    NoteJoiner(Music& music, Stave& stave, const DrumPlaces* drums,
               const RenotationOptions& options, const EditContext& edit);

    // The notes of one voice, in time. All of them have ended.
    void Join(const PlayedNotes& notes, const HeardTuplets& tuplets) const;

private:
    NoteRest* FindAlike(const PlayedNote& played) const;
    uint8_t ChooseVoice(const PlayedNotes& notes) const;
    bool IsSilent(uint8_t voice, int32_t from, int32_t to) const;
    void AddTuplet(const HeardTuplet& tuplet, uint8_t voice) const;
    void Add(const PlayedNote& played, uint8_t voice, int32_t start, int32_t length) const;

    Music& music_;
    Stave& stave_;
    const DrumPlaces* drums_;
    EditContext edit_;
    uint8_t voices_; // that may be used
};
