#pragma once

#include "score/housestyle/style_with_id.h"
#include "score/housestyle/symbol.h"

// What a clef looks like and means.
class ClefStyle : public StyleWithId {
public:
    uint8_t Diat = 0;        // diatonic pitch of the middle line
    int8_t CentrePos = 0;    // the line that the clef is centred on, in steps from the middle line
    uint8_t MaxSharpPos = 5; // highest places for the sharps and flats of key signatures
    uint8_t MaxFlatPos = 3;

    ClefStyle() = default;
    ClefStyle(const StyleId& id, const String& name, Symbol* symbol)
        : StyleWithId(id, name), symbol_(symbol) {}
    int TypeId() const override { return TypeCode::ClefStyle; }

    Symbol* GetSymbol() const { return symbol_; }
    void SetSymbol(Symbol* symbol) { symbol_ = symbol; }
    void RemapStyles(const StyleMapper& mapper) override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);

    StyleRef<Symbol> symbol_;
};
