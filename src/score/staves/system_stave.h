#pragma once

#include "score/instruments/stave_channel.h"
#include "score/staves/stave_base.h"

#include <vector>

class BarNumber;
class RehearsalMark;
class TimeSignature;

// Holds what belongs to the whole system: time signatures, system text, repeat barlines ... Every
// score has one, beside its staves.
class SystemStave : public StaveBase {
public:
    explicit SystemStave(Music& music);
    ~SystemStave() override;
    int TypeId() const override { return TypeCode::SystemStave; }

    ClickMIDIData& GetClick() { return click_; }
    const ClickMIDIData& GetClick() const { return click_; }

    // Never none: 4/4 in a score without time signatures.
    const TimeSignature& GetTimeSignatureInForce(int barIndex) const;
    // The number that the bar shows; it can differ from its index.
    int GetBarNumber(int barIndex) const;
    // The next bar with a time signature of its own; the number of entries when there is none.
    int GetNextTimeSignatureBar(int barIndex) const;

    // The number of a mark where it stands: 0 is the first one, "A" or "1".
    int32_t GetRehearsalMarkNumber(const RehearsalMark& mark) const;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

private:
    void ForgetStates(int fromBar) override;

    // The bars that hold an item of a kind, so that nobody walks the score to find it.
    struct Change {
        int bar;
        const Item* item;
    };
    struct ChangeList {
        std::vector<Change> changes;
        int scanned = 0; // bars before this one
    };
    const Change* FindChange(ChangeList& list, int type, int barIndex) const;

    // Marks count on from the one before them.
    struct NumberedMark {
        int bar;
        const RehearsalMark* mark;
        int32_t number;
    };
    void NumberMarks() const;

    ClickMIDIData click_;
    std::unique_ptr<TimeSignature> ordinaryTime_;
    mutable ChangeList timeSignatures_;
    mutable ChangeList barNumbers_;
    mutable std::vector<NumberedMark> marks_;
    mutable int barsWithNumberedMarks_ = 0;
};
