#pragma once

#include "core/text/text.h"
#include "score/editable.h"

// A heading in the list of symbols.
class SymbolCategory : public Editable {
public:
    String Name;
    int32_t StartIndex = 0; // position of its first symbol

    SymbolCategory() = default;
    SymbolCategory(const String& name, int32_t startIndex) : Name(name), StartIndex(startIndex) {}
    int TypeId() const override { return TypeCode::SymbolCategory; }
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
};
