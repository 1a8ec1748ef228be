#pragma once

#include <cstdint>

class ScoreInStream;
class ScoreOutStream;

// Where a new object of a type is placed, in the full score and in parts. In 1/32 spaces.
struct EditableTypeOptions {
    int16_t DefaultDx = 0;
    int16_t DefaultDy = 0;
    int16_t DefaultDxInParts = 0;
    int16_t DefaultDyInParts = 0;
    uint32_t OptionFlags = 0;

    void Read(ScoreInStream& stream);
    void Write(ScoreOutStream& stream) const;

    bool operator==(const EditableTypeOptions&) const = default;
};
