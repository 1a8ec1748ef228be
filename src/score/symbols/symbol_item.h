#pragma once

#include "score/bars/system_item_positions.h"
#include "score/housestyle/symbol.h"
#include "score/items/item.h"

class EngravingStyles;
class NoteRest;

// A symbol of the house style beside the notes of a stave: ornaments, techniques, percussion signs.
class SymbolItem : public Item {
public:
    explicit SymbolItem(Symbol* symbol = nullptr, int16_t position = 0, uint8_t voices = kAllVoices,
                        int16_t dx = 0, int16_t dy = 0, uint8_t size = 0);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<SymbolItem>(*this); }
    int TypeId() const override { return TypeCode::SymbolItem; }

    Symbol* GetSymbolDef() const { return symbol_; } // may be null
    uint8_t GetSize() const { return size_; }        // SizeBits
    void SetSymbol(Symbol* symbol, const BarEditContext& context);
    void SetSize(uint8_t size, const BarEditContext& context);
    // Segno, coda and the like: they belong to the whole system.
    bool IsRepeatSymbol() const;

    // Ornaments that nobody moved stand over the stave, or as far below it.
    int GetUsualHeightBelow(const PartSelection& part, const MusicOptions& rules) const;
    bool IsMoved(const StaveState& state, int place) const override;

    // Falls, doits, scoops and plops belong to the head of a note.
    bool HangsAtHead() const {
        return GetSide() == Side::BehindNote || GetSide() == Side::BeforeNote;
    }

    bool IsVoiced() const override { return true; }
    void RemapStyles(const StyleMapper& mapper) override;
    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;

protected:
    void CountStyleUses(int delta) override { symbol_.SetCounted(delta > 0); }

private:
    enum class Side { Middle, BehindNote, BeforeNote, Breath };
    Side GetSide() const;
    bool IsBesideVisitor(const PartSelection& part) const;
    int GetDyBeside(const NoteRest& note, const StaveState& state,
                    const EngravingStyles& styles) const;

    StyleRef<Symbol> symbol_;
    uint8_t size_;
};

// A symbol of the whole system, such as a segno. Playback finds its way by some of them. Heights
// count from the middle of its staves.
class SystemSymbolItem : public SymbolItem {
public:
    explicit SystemSymbolItem(Symbol* symbol = nullptr, int16_t position = 0, int16_t dx = 0,
                              int dy = 0, uint8_t size = 0);
    std::shared_ptr<Item> Clone() const override {
        return std::make_shared<SystemSymbolItem>(*this);
    }
    int TypeId() const override { return TypeCode::SystemSymbolItem; }

    SystemItemPositions* GetYPositions() override { return &positions_; }
    int16_t GetDy(const PartSelection& part) const override {
        return static_cast<int16_t>(positions_.GetDy(part, 0));
    }
    void SetDy(int16_t dy, const BarEditContext& context) override {
        positions_.SetDy(*this, 0, dy, context);
    }
    void UpdatePlaybackMarker();
    // Clear of a stave of five lines.
    static int GetDefaultDy(const Symbol* symbol, const MusicOptions& rules);
    bool IsMoved(const StaveState& state, int place) const override;

    bool IsSystemObject() const override { return true; }
    bool IsVoiced() const override { return false; }
    // A multirest can begin with it, or end with one behind its last bar.
    int GetMultirestJoining(const PartSelection&, const StaveState&, bool atSystemStart,
                            bool hidden, int) const override {
        if (hidden) return 2;
        return Position() == kBarEnd ? 1 : atSystemStart ? 2 : 0;
    }
    void DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;

private:
    SystemItemPositions positions_;
};
