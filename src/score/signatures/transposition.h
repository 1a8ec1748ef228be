#pragma once

#include "score/signatures/part_enableable.h"

struct TransposingInterval {
    int16_t diat = 0;
    int16_t chrom2 = 0;

    bool operator==(const TransposingInterval&) const = default;
};

// Changes the transposition of its stave from its position on, as when a player takes another
// instrument. Intervals are sounding minus written, in steps and quarter tones; the music is shown
// transposed or at concert pitch.
class Transposition : public PartEnableable {
public:
    explicit Transposition(TransposingInterval transposed = {}, TransposingInterval concert = {},
                           int16_t position = 0, const PartSelection& madeFor = PartSelection());
    std::shared_ptr<Item> Clone() const override { return std::make_shared<Transposition>(*this); }
    int TypeId() const override { return TypeCode::Transposition; }

    // For a part that is being made: its player reads his notes in another octave.
    void GivePartInterval(int32_t part, TransposingInterval transposed);

    int GetDiatonic(const PartSelection& part, bool transposed) const {
        return (transposed ? partDiat_ : scoreDiat_).Get(part);
    }
    int GetChromatic2(const PartSelection& part, bool transposed) const {
        return (transposed ? partChrom2_ : scoreChrom2_).Get(part);
    }

    bool GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                   int16_t& right) const override;

    // When the key looks different from here on, it is shown anew.
    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

protected:
    void Enter(StaveState& state) const override;
    bool IsSeen(const StaveState& state) const override;
    int32_t EnabledUndoId() const override { return TypeCode::Transposition * 1000; }
    PartIdSet PartsWithValues() const override;
    void TakeValues(const PartEnableable& other, int32_t part) override;

private:
    PartMap<int16_t> partDiat_; // shown transposed
    PartMap<int16_t> partChrom2_;
    PartMap<int16_t> scoreDiat_; // at concert pitch
    PartMap<int16_t> scoreChrom2_;
};
