#pragma once

#include "score/housestyle/symbol.h"

// A symbol that a style draws, and how far from the point that it is drawn at.
class SymbolDef : public Editable {
public:
    StyleRef<Symbol> symbol;
    int16_t Dx = 0;
    int16_t Dy = 0;

    SymbolDef() = default;
    SymbolDef(Symbol* drawn, int16_t dx, int16_t dy) : symbol(drawn), Dx(dx), Dy(dy) {}

    // Whether there is anything to draw.
    bool HasCharacter() const { return symbol && symbol->GetCharacter(); }

    int TypeId() const override { return TypeCode::SymbolDef; }
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
};
