#pragma once

#include "score/items/item.h"

// Clefs, keys and the like before a bar stand at the end of the one before it.
bool IsForNextBar(const Item& item);
// Neither left out of the part nor hidden there. The sign stands in a bar.
bool IsShownIn(const Item& sign, const PartSelection& part);

// A sign that changes what is in force on its stave, and that single parts can do without or have
// for themselves: clefs, key signatures, transposition and stave-type changes.
//
// One that is made in a part is there for that part only. When two meet at one place, the new one
// replaces the old, and takes over its settings for the parts that the new one is not for.
class PartEnableable : public Item {
public:
    const PartMap<bool>& Enabled() const { return enabled_; }
    void SetEnabledInPart(bool on, const BarEditContext& context);
    bool IsEnabledInPart(const PartSelection& part, const MusicOptions& rules,
                         int barIndex) const override;

    // What a section begins with is seen there, on its first system or behind a gap, and not at the
    // end of the one before.
    bool IsSeenAtNextSection(const PartSelection& part, const MusicOptions* rules) const;
    // While it is drawn.
    bool IsLeftToNextSection(const PartSelection& part) const;

    bool ReplacesLikeItems() const override { return true; }
    void TakeOverReplaced(const EditContext& edit, const Music& music, const Item& old,
                          int barIndex) override;
    bool CanShareBarWith(const Item& other) const override {
        return Position() != other.Position();
    }
    bool AffectsLayout() const override { return true; }
    bool AffectsStaveStates() const override { return true; }
    bool ChangesDrawState(int16_t) const override { return true; }
    bool CanBeAligned() const override { return false; }
    bool CountsAsContent(const EditContext&) const override { return false; }
    bool ClearsWithRange() const override { return !IsForNextBar(*this); }

    int GetMultirestJoining(const PartSelection& part, const StaveState& state, bool atSystemStart,
                            bool hidden, int barIndex) const override;

    void ApplyToState(StaveState& state, int barIndex) const override;
    void EnterDrawnRange(DrawnStaveState& state, int32_t firstPosition) const override;
    void Layout(StaveState& state) const override;

    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

protected:
    // Made in a part: for that part only.
    PartEnableable(const PartSelection& madeFor, int16_t position);

    // What changes on its stave from here on.
    virtual void Enter(StaveState& state) const = 0;
    // Whether players see something new there: a new key says nothing to a triangle.
    virtual bool IsSeen(const StaveState&) const { return true; }

    virtual int32_t EnabledUndoId() const = 0;
    // The parts with a value of their own, the full score among them; and taking over the values
    // that another item of the kind has for a part.
    virtual PartIdSet PartsWithValues() const = 0;
    virtual void TakeValues(const PartEnableable& other, int32_t part) = 0;
    // Old files keep the visibility of these signs with their own flags.
    void HideOnReading();
    void WriteEnabled(ScoreOutStream& stream) const;
    // Whether it is in force where a walk has arrived.
    bool IsEnabledAt(const StaveState& state) const;

    template <typename T>
    static void AddParts(PartIdSet& parts, const PartMap<T>& map) {
        for (const auto& own : map.Overrides())
            parts.Insert(own.part);
    }

    PartMap<bool> enabled_{true};
};
