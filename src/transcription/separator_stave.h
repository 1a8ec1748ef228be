#pragma once

#include "transcription/chord_columns.h"

#include <optional>
#include <vector>

// A range of pitches in quarter tones, and how two of them lie to each other.
struct PitchRange {
    int lowest = 255;
    int highest = 0;

    // The width of both together, less when they overlap.
    float GetSpread(const PitchRange& other) const;
};

// A line of notes that goes to one voice of one stave.
struct NoteGroup {
    explicit NoteGroup(NoteRefs line);

    NoteRefs notes;
    PitchRange range;
    float mean;               // pitch
    std::optional<int> voice; // 0 to 3
    bool isContinued = false; // a tie leads into it
};

// One of the staves that music is shared out to, with what it got in the present stretch.
class SeparatorStave {
public:
    // The pitch of its middle line tells what its clef is for.
    SeparatorStave(int number, int middlePitch) : number_(number), middlePitch_(middlePitch) {}

    int GetNumber() const { return number_; }
    int GetMiddlePitch() const { return middlePitch_; }
    bool IsEmpty() const { return groups_.empty(); }
    const PitchRange& GetRange() const { return range_; }
    float GetMeanPitch() const { return mean_; }
    std::vector<NoteGroup>& GetGroups() { return groups_; }
    const std::vector<NoteGroup>& GetGroups() const { return groups_; }

    void AddGroup(NoteGroup group);
    NoteGroup RemoveGroup(size_t index);
    size_t FindLowestGroup() const;
    size_t FindHighestGroup() const;
    // The widest chord of all its groups, where no hand can reach it; else 0.
    int GetStretch(int32_t start, int32_t end) const;

    // A note that goes on into the next stretch.
    struct CarriedNote {
        int pitch;
        int voice;
    };
    const std::vector<CarriedNote>& GetCarriedNotes() const { return carried_; }
    // Forgets the groups, and keeps what goes on from them.
    void EndStretch(int32_t end);

private:
    void UpdateStatistics();

    int number_;
    int middlePitch_;
    std::vector<NoteGroup> groups_;
    PitchRange range_;
    float mean_ = 0;
    std::vector<CarriedNote> carried_;
};
