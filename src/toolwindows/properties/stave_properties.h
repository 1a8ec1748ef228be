#pragma once

#include "core/text/text.h"

#include <span>

class GuiComboBox;
class Instrument;
class Music;
class ScoreView;
class Stave;
class StaveTypeChange;

// What the properties window says of the place that is selected, and the settings of its stave and
// instrument.
class StaveProperties {
public:
    // The lists with the highest and lowest notes that an instrument plays, and plays with ease.
    static constexpr int kLimitLists[] = {502, 503, 504, 505};
    static void FillWithPitches(GuiComboBox& list);

    explicit StaveProperties(ScoreView& view);

    String GetInstrumentText() const;
    String GetBarText() const;
    String GetBeatText() const;
    String GetPitchText() const; // of a single note
    String GetTitle() const;     // what is selected
    bool IsLine() const;         // its start and its end have places of their own

    Stave* GetStave() const { return stave_; } // null: none, or several
    int GetLimit(int list) const;              // the pitch; -1: there is no instrument
    String GetStaveTypeName() const;
    bool IsSmall() const;

    // Each is one step to undo.
    void SetLimit(int list, int pitch);
    void SetStaveType(const String& name);
    void SetSmall(bool isSmall);

private:
    Instrument* GetInstrument() const;
    StaveTypeChange* GetTypeChange() const; // that is selected; null: something else is

    ScoreView& view_;
    Music& music_;
    Stave* stave_ = nullptr;
};
