#pragma once

#include "score/notes/note_list.h"
#include "transcription/drum_places.h"

#include <optional>
#include <vector>

class EditContext;
class Stave;
class StaveState;

// What is entered at one go: a letter that was typed, keys that were played together, or a rest.
class EnteredNotes {
public:
    struct Key {
        int pitch; // in quarter tones
        int string = kNoString;
    };

    static EnteredNotes Rest() { return {}; }
    static EnteredNotes Letter(int letter); // 0 is C
    static EnteredNotes Played(std::vector<Key> keys, DrumPlaces::Keys drumKeys);

    bool IsRest() const { return !letter_ && keys_.empty(); }
    bool IsTyped() const { return letter_.has_value(); }
    bool IsPlayed() const { return !keys_.empty(); }
    int GetLetter() const { return *letter_; }
    bool IsLetterOf(const Note& note) const { return letter_ == note.Diat() % kStepsInOctave; }

    // As they are written there. Letters go to the octave that is nearest to the pitch before, and
    // on a single line for a drum they all mean that line.
    NoteList Write(const Stave& stave, const StaveState& state, int previousPitch) const;
    // Drums that the stave doesn't have yet get a place there.
    void AddDrums(const Stave& stave, const StaveState& state, const EditContext& edit) const;

private:
    NoteList WritePlayed(const Stave& stave, const StaveState& state) const;
    std::unique_ptr<DrumPlaces> FindDrums(const Stave& stave, const StaveState& state) const;

    std::optional<int> letter_;
    std::vector<Key> keys_; // the lowest first
    DrumPlaces::Keys drumKeys_ = DrumPlaces::Keys::ArePlaces;
};

bool IsForDrums(const StaveState& state);
