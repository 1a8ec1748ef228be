#pragma once

#include "score/signatures/part_enableable.h"

class StaveContext;

// Sets the key of its stave from its position on. A key for the whole system stands on every stave,
// and once more on the system stave.
class KeySignature : public PartEnableable {
public:
    explicit KeySignature(int sharps = 0, bool major = true, int16_t position = 0,
                          bool oneStaffOnly = false,
                          const PartSelection& madeFor = PartSelection());
    std::shared_ptr<Item> Clone() const override { return std::make_shared<KeySignature>(*this); }
    int TypeId() const override { return TypeCode::KeySignature; }

    // Negative for flats; kOpenKey for no key at all.
    int GetSharps(const PartSelection& part) const { return sharps_.Get(part); }
    int GetSharpsOrZero(const PartSelection& part) const;
    bool IsMajor(const PartSelection& part) const { return major_.Get(part); }
    bool IsOneStaffOnly() const { return oneStaffOnly_; }
    void SetSharps(int sharps, const BarEditContext& context);
    void SetMajor(bool major, const BarEditContext& context);
    // Up by an interval, in the score and in every part that has a key of its own.
    void Transpose(int chromatic, int diatonic, const BarEditContext& context);
    // As the stave shows it: transposed, and 0 where keys are not shown.
    int GetDisplaySharps(const StaveContext& state) const;

    bool IsSystemObject() const override { return !oneStaffOnly_; }
    bool IsEnabledInPart(const PartSelection& part, const MusicOptions& rules,
                         int barIndex) const override;
    // A key of all staves stays when one of them is emptied.
    bool ClearsWithRange() const override {
        return oneStaffOnly_ && PartEnableable::ClearsWithRange();
    }
    bool GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                   int16_t& right) const override;

    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

    // Whether both say the same.
    bool SameKey(const KeySignature& other) const;

protected:
    void Enter(StaveState& state) const override;
    bool IsSeen(const StaveState& state) const override;
    int32_t EnabledUndoId() const override { return TypeCode::KeySignature * 1000 + 3; }
    PartIdSet PartsWithValues() const override;
    void TakeValues(const PartEnableable& other, int32_t part) override;

private:
    PartMap<int8_t> sharps_;
    PartMap<bool> major_{true};
    uint8_t flags_ = 0; // bits of files that mean nothing here, kept for them
    bool oneStaffOnly_ = false;
};
