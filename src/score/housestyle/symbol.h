#pragma once

#include "core/text/text.h"
#include "score/editable.h"
#include "score/housestyle/style_ref.h"

#include <vector>

class StyleMapper;
class Symbol;
class TextStyle;

// How far a drawn symbol reaches from its point, in 1/32 spaces; y grows upwards.
struct SymbolExtents {
    int16_t left = 0;
    int16_t right = 0;
    int16_t bottom = 0;
    int16_t top = 0;

    int16_t Width() const { return right - left; }
    int16_t Height() const { return top - bottom; }
    bool IsEmpty() const { return left == right && bottom == top; }
};

// A symbol as part of another one. Files know it by its position in the score's list.
class SubSymbol : public Editable {
public:
    StyleRef<Symbol> symbol;
    uint16_t position = 0;
    int16_t Dx = 0;
    int16_t Dy = 0;

    SubSymbol() = default;
    SubSymbol(uint16_t symbolPosition, int16_t dx, int16_t dy)
        : position(symbolPosition), Dx(dx), Dy(dy) {}

    int TypeId() const override { return TypeCode::SubSymbol; }
    bool SameAs(const SubSymbol& other) const;
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
};

// A sign that scores are drawn with: a character of a music font, with further symbols around it.
// The score knows its symbols by their position in the SymbolList.
class Symbol : public Editable {
public:
    Symbol() = default;
    Symbol(const String& name, uint8_t character, TextStyle* style, int16_t dx, int16_t dy);
    // Copies start unused; assignment leaves the uses as they are.
    Symbol(const Symbol& other);
    Symbol& operator=(const Symbol& other);
    ~Symbol() override;

    int TypeId() const override { return TypeCode::Symbol; }

    const String& GetName() const { return name_; }
    void SetName(const String& name);

    // The code in the font of the text style; 0 for a symbol that consists of others, or is empty.
    uint8_t GetCharacter() const { return character_; }
    void SetCharacter(uint8_t character);
    // The same as text: symbol fonts have their characters from U+F000 on.
    WChar GetUnicodeCharacter() const { return unicode_; }
    TextStyle* GetTextStyle() const { return style_; }
    void SetTextStyle(TextStyle* style);
    int16_t GetDx() const { return dx_; }
    int16_t GetDy() const { return dy_; }
    void SetOffset(int16_t dx, int16_t dy);
    const std::vector<SubSymbol>& SubSymbols() const { return subSymbols_; }
    std::vector<SubSymbol>& SubSymbols() { return subSymbols_; }
    void AddSubSymbol(const SubSymbol& symbol);
    bool IsEmpty() const { return character_ == 0 && subSymbols_.empty(); }

    // Measured on first use, and again when text styles change.
    const SymbolExtents& GetExtents(const PartSelection& part) const;
    int16_t Width(const PartSelection& part) const { return GetExtents(part).Width(); }
    int16_t Height(const PartSelection& part) const { return GetExtents(part).Height(); }

    bool SameAs(const Symbol& other) const;
    void RemapStyles(const StyleMapper& mapper);

    int32_t UseCount() const { return uses_; }
    bool IsInUse() const { return uses_ > 0; }
    // One that only an undo record keeps is no user of the symbols in it.
    void CountSymbolUses(bool on);
    // For StyleRef.
    void AddUse() { ++uses_; }
    void DropUse() { --uses_; }

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

private:
    struct Metrics {
        SymbolExtents extents;
        uint32_t stylesVersion = 0; // 0: not measured
    };

    void Changed();
    SymbolExtents Measure(const PartSelection& part) const;

    String name_;
    uint8_t character_ = 0;
    WChar unicode_ = 0;
    StyleRef<TextStyle> style_;
    int16_t dx_ = 0;
    int16_t dy_ = 0;
    std::vector<SubSymbol> subSymbols_;
    int32_t uses_ = 0;
    mutable Metrics scoreMetrics_;
    mutable Metrics partMetrics_;
};
