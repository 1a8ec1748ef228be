#pragma once

#include "score/housestyle/stave_type.h"

// The copy of a stave type that its editor changes. What another number of lines takes away comes
// back with a higher one.
class StaveTypeDraft {
public:
    explicit StaveTypeDraft(const StaveType& type) : type_(type) {}

    StaveType& Get() { return type_; }
    const StaveType& Get() const { return type_; }

    void SetLines(int lines);
    void SetString(int string, int pitch, int step); // as PitchCombo gives them

private:
    void SetStrings();

    StaveType type_;
    StaveType::Tuning pitches_; // of every string that there has been
    StaveType::Tuning steps_;
};
