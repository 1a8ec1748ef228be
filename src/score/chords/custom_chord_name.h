#pragma once

#include "core/text/text.h"
#include "score/editable.h"

#include <vector>

class EditContext;
class Music;

// How a score spells a type of chord.
class CustomChordName : public Editable {
public:
    uint32_t Type = 0;
    String Name;

    int TypeId() const override { return TypeCode::CustomChordName; }
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
};

// How a score spells a type of chord; null when it does so in the ordinary way.
const String* FindCustomChordName(const std::vector<CustomChordName>& names, int type);

// Chord diagrams follow at once.
void SetCustomChordNames(Music& music, std::vector<CustomChordName> names, const EditContext& edit);
