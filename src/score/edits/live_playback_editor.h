#pragma once

#include "score/edit_context.h"

#include <cstdint>
#include <optional>
#include <vector>

class Bar;
class Music;
class Note;
class NoteRest;

// Changes how the selected notes were played, whatever is written. Starts and durations are
// positions; shares are percent.
class LivePlaybackEditor {
public:
    LivePlaybackEditor(const Music& music, const EditContext& edit);
    bool IsEmpty() const { return chords_.empty(); }

    // Of the lowest notes that were recorded; `areUsed`: some of them are played so.
    struct Velocities {
        int lowest = 127;
        int highest = 0;
        bool areUsed = false;
    };
    Velocities FindVelocities() const;

    // From the first chord to the last one; without a value, from what that one has.
    void Interpolate(std::optional<int> first, std::optional<int> last);
    void FitVelocities(int lowest, int highest, const Velocities& old);
    void AddToVelocities(int amount);
    void SetVelocities(int velocity);

    void MoveStarts(int amount);
    // Notes end where they did, unless they keep their durations.
    void ScaleStarts(int percent, bool keepsDurations);
    void ScaleDurations(int percent);
    void SetDurationsToWritten(int percent);
    void SetDurations(int duration);

private:
    struct Chord {
        NoteRest* noteRest;
        Bar* bar;
        int32_t position; // in the score
    };
    template <typename Change>
    void ForEachNote(Change change);

    const EditContext& edit_;
    std::vector<Chord> chords_;
};
