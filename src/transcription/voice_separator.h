#pragma once

#include "transcription/separator_stave.h"

#include <cstdint>
#include <memory>
#include <vector>

class DrumPlaces;

// Shares lines of notes out to the staves of an instrument and to their voices, bar after bar. What
// goes on over a barline keeps its place.
class VoiceSeparator {
public:
    struct Voices {
        bool useSeveral = true;
        int otherwise = 0; // the only one
    };
    // For a percussion stave, its drums.
    static std::unique_ptr<VoiceSeparator> Create(std::vector<SeparatorStave> staves,
                                                  const Voices& voices, const DrumPlaces* drums);
    VoiceSeparator(std::vector<SeparatorStave> staves, const Voices& voices)
        : staves_(std::move(staves)), voices_(voices) {}
    virtual ~VoiceSeparator() = default;

    struct Result {
        int stave; // its number
        int voice;
        NoteRefs notes;
    };
    std::vector<Result> Separate(std::vector<NoteRefs> lines, int32_t start, int32_t end);

protected:
    virtual void AssignStaves(std::vector<NoteGroup> groups) = 0;
    virtual void CorrectStretch() {}
    virtual void AssignVoices(SeparatorStave& stave) const = 0;
    virtual void BalanceVoices(std::vector<Result>& results) const = 0;

    std::vector<SeparatorStave> staves_;
    Voices voices_;
    int32_t start_ = 0; // of the stretch
    int32_t end_ = 0;

private:
    void ContinueTies(std::vector<NoteGroup>& groups);
    std::vector<Result> MergeVoices() const;
};
