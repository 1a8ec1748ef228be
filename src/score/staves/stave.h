#pragma once

#include "score/bars/bar_position.h"
#include "score/parts/part_map.h"
#include "score/staves/stave_base.h"

#include <cstdint>
#include <memory>

class Instrument;
class StaveChannel;
class StaveState;
class StaveStates;
class StaveType;
enum class StavesInForce : uint8_t;

// A stave of the score.
class Stave : public StaveBase {
public:
    explicit Stave(Music& music);
    ~Stave() override;
    int TypeId() const override { return TypeCode::Stave; }

    // The type at the start of the stave; null until it is chosen.
    StaveType* GetInitialStaveType() const { return staveType_; }
    void SetInitialStaveType(StaveType* type); // while the stave is built
    void ChangeInitialStaveType(StaveType* type, const EditContext& edit);
    const StaveType* GetStaveTypeAt(int barIndex, int16_t position,
                                    const PartSelection& part) const;
    bool IsTablature() const; // where it begins

    Instrument* GetInstrument() const { return instrument_; }
    void SetInstrument(Instrument* instrument) { instrument_ = instrument; }

    // Its sound.
    StaveChannel& GetChannel() const { return *channel_; }

    const PartMap<bool>& Small() const { return small_; }
    void SetSmall(bool on, const EditContext& edit);
    const PartMap<bool>& ShowInFocus() const { return showInFocus_; }
    void SetShowInFocus(bool on, const EditContext& edit);
    // Texts and signs of the whole system are shown again over this stave.
    const PartMap<bool>& TopOfSection() const { return topOfSection_; }
    void SetTopOfSection(bool on, const EditContext& edit);

    // What is in force for a part at a position, or before an item. A clef, key or transposition at
    // the very position holds for notes there.
    StaveState GetPartStateAtBar(const PartSelection& part, int barIndex,
                                 int16_t position = kBarStart, StavesInForce staves = {}) const;
    StaveState GetPartStateBefore(const PartSelection& part, int barIndex, const Item& item,
                                  StavesInForce staves = {}) const;

    void Serialize(ScoreOutStream& stream) const override;
    // The score's bars are there already.
    void Read(ScoreInStream& stream);
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

private:
    void ForgetStates(int fromBar) override;

    StaveType* staveType_ = nullptr;
    Instrument* instrument_ = nullptr;
    std::unique_ptr<StaveChannel> channel_;
    PartMap<bool> small_;
    PartMap<bool> showInFocus_{true};
    PartMap<bool> topOfSection_;
    std::unique_ptr<StaveStates> states_;
};
