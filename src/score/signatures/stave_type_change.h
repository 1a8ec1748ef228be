#pragma once

#include "score/housestyle/part_styles.h"
#include "score/housestyle/stave_type.h"
#include "score/signatures/part_enableable.h"

// Gives its stave another type from its position on: more or fewer lines, tablature, percussion.
class StaveTypeChange : public PartEnableable {
public:
    explicit StaveTypeChange(StaveType* type = nullptr, int16_t position = 0,
                             const PartSelection& madeFor = PartSelection());
    std::shared_ptr<Item> Clone() const override {
        return std::make_shared<StaveTypeChange>(*this);
    }
    int TypeId() const override { return TypeCode::StaveTypeChange; }

    // Null for a type that the score lacks: the one in force goes on.
    StaveType* GetStaveType(const PartSelection& part) const { return types_.Get(part); }
    // While it is made.
    void SetStaveType(StaveType* type, const PartSelection& part);

    bool IsEnabledInPart(const PartSelection& part, const MusicOptions& rules,
                         int barIndex) const override;
    bool CanShareBarWith(const Item&) const override { return true; }
    int GetMultirestJoining(const PartSelection&, const StaveState&, bool, bool,
                            int) const override {
        return 2;
    }
    void RemapStyles(const StyleMapper& mapper) override;

    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

protected:
    void Enter(StaveState& state) const override;
    int32_t EnabledUndoId() const override { return TypeCode::StaveTypeChange * 1000; }
    PartIdSet PartsWithValues() const override;
    void TakeValues(const PartEnableable& other, int32_t part) override;
    void CountStyleUses(int delta) override;

private:
    PartStyles<StaveType> types_;
};
