#pragma once

#include "score/housestyle/clef_style.h"
#include "score/housestyle/part_styles.h"
#include "score/signatures/part_enableable.h"

struct DrawRequest;

// Sets the clef of its stave from its position on. Every part can have another one.
class Clef : public PartEnableable {
public:
    explicit Clef(ClefStyle* style = nullptr, int16_t position = 0,
                  const PartSelection& madeFor = PartSelection());
    std::shared_ptr<Item> Clone() const override { return std::make_shared<Clef>(*this); }
    int TypeId() const override { return TypeCode::Clef; }

    const ClefStyle* GetClefStyle(const PartSelection& part) const { return styles_.Get(part); }

    // For a part that has none of its own yet. False when it has one. This is not recorded.
    bool GivePartStyle(int32_t part, ClefStyle* style);

    // The clef is not drawn again at the start of later systems.
    bool IsNotRepeatedAtSystemStart() const { return flags_ & kNotRepeated; }
    void SetNotRepeatedAtSystemStart(bool on);
    // The instrument has another clef in parts than the stave has in the score: parts can leave out
    // clefs like this one.
    bool HasPartClefFlag() const { return flags_ & kPartClef; }
    void SetPartClefFlag(bool on, const BarEditContext& context);

    bool IsEnabledInPart(const PartSelection& part, const MusicOptions& rules,
                         int barIndex) const override;
    bool GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                   int16_t& right) const override;
    void RemapStyles(const StyleMapper& mapper) override;

    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;

protected:
    void Enter(StaveState& state) const override;
    int32_t EnabledUndoId() const override { return TypeCode::Clef * 1000 + 1; }
    PartIdSet PartsWithValues() const override;
    void TakeValues(const PartEnableable& other, int32_t part) override;
    void CountStyleUses(int delta) override;

private:
    static constexpr uint8_t kShown = 1; // in files alone
    static constexpr uint8_t kNotRepeated = 4;
    static constexpr uint8_t kPartClef = 8;

    void SetFlags(uint8_t flags, const BarEditContext& context);

    PartStyles<ClefStyle> styles_;
    uint8_t flags_ = 0;
};

// Clefs are smaller where they change than at the start of a system.
void DrawClef(int x, MusicPainter& painter, const ClefStyle* style, const DrawRequest& request,
              bool small);
