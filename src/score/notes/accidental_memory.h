#pragma once

#include <array>
#include <cstdint>
#include <vector>

// The accidentals in force on every step of the stave at a point of a bar, in quarter tones. A tie
// over a barline carries an accidental on: its step goes back to the key only at a later position.
class AccidentalMemory {
public:
    // 0 for steps beyond the range of notes; they are never kept.
    int Get(int step) const;
    int Set(int step, int accidental); // answers the one before

    // At the start of a bar: all steps take the key's accidentals (KeyAccidentalWord), but for
    // those that are carried on.
    void ResetToKey(uint32_t keyWord);
    // Positions are those of the whole score.
    void Carry(int step, int32_t position, int32_t limit);
    void ExpireCarried(int32_t position, uint32_t keyWord);
    bool HasCarried() const { return !carried_.empty(); }

    void RestoreStep(int step, const AccidentalMemory& saved) { Set(step, saved.Get(step)); }

private:
    static constexpr int kOctaves = 11;

    struct PendingStepMark {
        uint8_t step;
        int32_t position; // the key's accidental is back from here
    };

    std::array<uint32_t, kOctaves> words_ = {};
    std::vector<PendingStepMark> carried_; // by position
};

// The accidental that a key gives to a step.
int AccidentalOfKeyWord(uint32_t keyWord, int step);
