#pragma once

#include <cstdint>
#include <vector>

class Bar;

// How much the melody of a stave weighs at each moment of a bar, in equal slots: the higher its
// notes, the more. Lengths are ticks, pitches quarter tones.
class TimingCurve {
public:
    TimingCurve() = default;
    TimingCurve(int slots, int step) : values_(slots), marks_(slots), step_(step) {}

    // A note raises the slots that it lasts for, where they are lower.
    void RaiseTo(int start, int length, float weight);
    void Scale(float factor);

    const std::vector<float>& GetValues() const { return values_; }
    int GetStep() const { return step_; }
    int CountMarks() const; // notes that have raised it

    // Of the top voice.
    int lowPitch = 0;
    int highPitch = 0;

private:
    std::vector<float> values_;
    std::vector<bool> marks_;
    int step_ = 1;
};

// The melody of one stave, from bar to bar.
class StaveMelody {
public:
    TimingCurve MakeCurve(const Bar& bar, int slots, int step);

private:
    std::vector<int> lastPitches_; // of the bar before; none at its beginning
};
