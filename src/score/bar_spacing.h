#pragma once

#include "score/editable.h"

#include <cstdint>

// What all staves share about one bar.
class BarSpacing : public Editable {
public:
    BarSpacing(int index, int length) : barNum_(static_cast<int16_t>(index)), length_(length) {}
    int TypeId() const override { return TypeCode::BarSpacing; }

    // The index in the score's bar list; 0 is the zero-length place before the first real bar.
    int BarNum() const { return barNum_; }
    void SetBarNum(int index) { barNum_ = static_cast<int16_t>(index); }
    int32_t GetStartPosition() const { return startPosition_; }
    void SetStartPosition(int32_t position) { startPosition_ = position; }
    int GetBarLength() const { return length_; }

private:
    int16_t barNum_;
    int length_;
    int32_t startPosition_ = 0;
};
