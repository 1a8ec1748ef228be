#pragma once

#include "core/text.h"
#include "score/editable.h"

// How a score spells a type of chord.
class CustomChordName : public Editable {
public:
    uint32_t Type = 0;
    String Name;

    int TypeId() const override { return TypeCode::CustomChordName; }
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
};
