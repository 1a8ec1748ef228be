#pragma once

#include "score/editable.h"
#include "score/options/part_number.h"
#include "score/parts/part_map.h"

#include <array>

class EditContext;

// All values of the spacing rule of one part.
struct SpacingRuleValues {
#define SPACING(key, type, initial) type key = initial;
#include "score/housestyle/spacing_rules.inc"

    bool operator==(const SpacingRuleValues&) const = default;
};

// How much room notes get: a width for every note value, and the least clearances around notes,
// accidentals, lyrics and grace notes. All of it can differ in every part.
//
// Layout asks for widths all the time, so the widths between the note values are worked out once.
class SpacingTable : public Editable {
public:
    SpacingTable();
    int TypeId() const override { return TypeCode::SpacingTable; }

#define SPACING(key, type, initial)                                                                \
    type Get##key(PartNumber part) const {                                                         \
        return key##_.Get(part.number);                                                            \
    }
#include "score/housestyle/spacing_rules.inc"

    // The width of the time between two positions of a bar, which count 1024 to a whole note.
    int16_t GetWidth(PartNumber part, int from, int to) const {
        if (from < 0 || from >= to)
            return to > 0 ? GetDefaultBarRestWidth(part) : GetDefaultStartOfBarGap(part);
        const int index = (to - from) / kStep;
        return widths_.Get(part.number)[index < kCount ? index : kCount - 1];
    }

    SpacingRuleValues GetValues(PartNumber part) const;
    // For the edit's part. Asks for no new layout.
    void SetValues(const SpacingRuleValues& values, const EditContext& edit);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) {
        Read(stream, {});
    }
    void Read(ScoreInStream& stream, const ImportTarget<SpacingTable>& target);

    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

private:
    static constexpr int kStep = 8; // positions
    static constexpr int kCount = 256;
    using Widths = std::array<int16_t, kCount>;

    void RebuildWidths(const PartSelection& part);
    void RebuildAllWidths();

#define SPACING(key, type, initial) PartMap<type> key##_{initial};
#include "score/housestyle/spacing_rules.inc"
    PartMap<Widths> widths_;
};
