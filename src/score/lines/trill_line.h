/*
 * Adds to a line the settings for playing it as a trill. Code that edits a trill goes through the
 * setters, which take a context for undo, while Read fills the fields straight from a file.
 * GetStepAbove returns its interval in the unit that SetDeltaQuarterTones takes.
 */
#pragma once

#include "score/lines/line.h"

class NoteRest;

// A trill with its wavy line; plays as one.
class TrillLine : public Line {
public:
    // Stands for new trills, and for those read with a speed of 0.
    static constexpr int kDefaultSpeed = 12;

    using Line::Line;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<TrillLine>(*this); }
    int TypeId() const override { return TypeCode::Trill; }

    // Can be odd, which the user property in semitones cannot show.
    int GetDeltaQuarterTones() const { return deltaQuarterTones_; }
    int GetTrillsPerSecond() const { return trillsPerSecond_; } // at least 1
    bool PlaysStraight() const { return playStraight_; }
    bool IsNoteAbove() const { return noteAbove_; }
    void SetDeltaQuarterTones(int8_t interval, const BarEditContext& context);
    // Takes 0 as 1.
    void SetTrillsPerSecond(uint16_t speed, const BarEditContext& context);
    void SetPlayStraight(bool on, const BarEditContext& context);
    void SetNoteAbove(bool on, const BarEditContext& context);

    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

private:
    // One semitone at first. As int8_t it holds -128 to 127 quarter tones.
    int8_t deltaQuarterTones_ = 2;
    uint16_t trillsPerSecond_ = kDefaultSpeed;
    bool playStraight_ = false;
    bool noteAbove_ = false;
};

// From the chord's first note to the next step of the scale in force, in quarter tones.
int GetStepAbove(const NoteRest& chord);
