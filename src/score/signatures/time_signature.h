#pragma once

#include "core/text/text.h"
#include "score/items/item.h"
#include "score/notes/beam_groups.h"
#include "score/signatures/meter.h"

class StyledString;

// Sets the metre from its bar on, for all staves. It stands at the start of a bar of the system
// stave. A stave can show one of its own in its place (Text::IsTimeOfStave).
class TimeSignature : public Item {
public:
    // Numbers of the house style's symbols, in place of stacked numbers.
    enum Symbol : uint16_t { Numbers = 0, CommonTime = 28, CutTime = 29 };

    explicit TimeSignature(int top = 4, int denominator = 4, Symbol symbol = Numbers);
    TimeSignature(const BeamGroups& groups, const String& text, Symbol symbol = Numbers);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<TimeSignature>(*this); }
    int TypeId() const override { return TypeCode::TimeSignature; }

    int GetTop() const { return top_; }
    int GetDenominator() const { return 1 << (kLogWholeNote - logUnitLength_); }
    int GetUnitLength() const { return 1 << logUnitLength_; }
    int GetBarLength() const { return meter_.GetBarLength(); }
    int GetBeatLength() const { return meter_.GetBeatLength(); }
    const Meter& GetMeter() const { return meter_; }
    const BeamGroups& GetBeamGroups() const { return groups_; }
    uint16_t GetSymbolNum() const { return symbol_; }
    // With the codes of styled text.
    const String& GetText() const { return text_; }
    StyledString MakeText(const PartSelection& part, const Music& music) const; // as it is drawn

    // A cautionary one at the end of the system before it.
    bool IsDrawnBySystem() const { return flags_ & kDrawnBySystem; }
    void SetDrawnBySystem(bool on, const BarEditContext& context);

    bool IsSystemObject() const override { return true; }
    bool ReplacesLikeItems() const override { return true; }
    bool CanShareBarWith(const Item& other) const override {
        return Position() != other.Position();
    }
    bool AffectsLayout() const override { return true; }
    bool ChangesPlayback() const override { return true; }
    bool CanBeAligned() const override { return false; }
    bool CountsAsContent(const EditContext&) const override { return false; }
    bool IsEnabledInPart(const PartSelection&, const MusicOptions&, int) const override {
        return true;
    }
    bool AffectsStaveStates() const override { return true; }
    bool GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                   int16_t& right) const override;
    // A multirest can begin with it.
    int GetMultirestJoining(const PartSelection&, const StaveState&, bool atSystemStart,
                            bool hidden, int) const override {
        return atSystemStart || hidden ? 2 : 0;
    }
    void DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const override;
    int GetWidth(const PartSelection& part, const Music& music) const;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;

    // The higher number that the dialogs allow.
    static int MaxNumerator(int denominator);
    // Two numbers over each other.
    static String MakeStackedText(const String& top, const String& bottom);

    // How far such a text reaches from its place, with the room before it.
    static void FindExtent(const StyledString& text, const PartSelection& part,
                           const MusicOptions& rules, int16_t& left, int16_t& right);

private:
    static constexpr int kLogWholeNote = 10;
    static constexpr uint8_t kDrawnBySystem = 1;

    void SetFlags(uint8_t flags, const BarEditContext& context);
    void Store(int top, int denominator);

    Meter meter_;
    uint8_t top_ = 4;
    uint8_t logUnitLength_ = 8; // of a quarter: 2^8 of 1024 to a whole note
    uint16_t symbol_ = Numbers;
    uint8_t flags_ = 0;
    String text_;
    BeamGroups groups_;
};
