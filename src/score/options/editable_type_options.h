#pragma once

#include <cstdint>
#include <vector>

class ScoreInStream;
class ScoreOutStream;

// Where a new object of a type is placed, in the full score and in parts. In 1/32 spaces.
struct EditableTypeOptions {
    int16_t DefaultDx = 0;
    int16_t DefaultDy = 0;
    int16_t DefaultDxInParts = 0;
    int16_t DefaultDyInParts = 0;
    uint32_t OptionFlags = 0;
    // Offsets of new objects before somebody chose these: what stands there was not moved by hand.
    // Records in files have no room for them; they go into the score's data tree.
    std::vector<int16_t> EarlierDx = {};
    std::vector<int16_t> EarlierDy = {};

    bool IsUsualDx(int dx) const;
    bool IsUsualDy(int dy) const;
    // Objects that the other record placed count as unmoved, too.
    void KeepPlacesOf(const EditableTypeOptions& earlier);
    void KeepEarlierPlacesOf(const EditableTypeOptions& earlier);
    void KeepDx(int dx);
    void KeepDy(int dy);

    void Read(ScoreInStream& stream);
    void Write(ScoreOutStream& stream) const;

    bool operator==(const EditableTypeOptions&) const = default;
};
