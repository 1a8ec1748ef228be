#pragma once

#include "gui/controls/numeric_combo_box.h"
#include "gui/controls/owner_draw_control.h"
#include "score/notes/beam_groups.h"

#include <memory>
#include <vector>

class Music;
class MusicPainter;
class SrControl;

// Shows a time signature as the score would.
class TimeSignatureControl : public OwnerDrawControl {
public:
    TimeSignatureControl(EventWindow* dialog, int id, Music& music, const String& text,
                         bool isSymbol);
    ~TimeSignatureControl() override;

    void OnPaint(WindowPaintSurface& surface) override;

private:
    Music& music_;
    String text_;
    bool isSymbol_;
    std::unique_ptr<MusicPainter> painter_;
};

// The choice of a time signature: one of seven that are shown, or any other; its beam groups, and a
// pick-up bar. The dialog around it has the controls.
class TimeSignatureDialogsBase : public NumericComboBoxCallback {
public:
    struct Controls {
        int firstRule; // seven radio buttons in a row, as are the pictures
        int firstPicture;
        int other;
        int numerator;
        int denominator;
        int hasPickUp;
        int pickUpLength;
    };

    const String& GetNumeratorText() const { return numeratorText_; } // may be a sum: "3+2+2"
    int GetDenominator() const { return denominator_; }
    int GetSymbol() const { return symbol_; } // of the house style; 0: numbers
    String GetTimeSignatureText() const;      // with the codes of styled text
    const BeamGroups& GetBeamGroups() const { return groups_; }
    bool HasPickUp() const { return pickUpLength_ > 0; }
    int GetPickUpLength() const { return pickUpLength_; } // 0: no pick-up bar

    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void OnComboLostFocus(GuiComboBox* combo) override;
    bool ValidateNumericText(GuiComboBox* combo, const String& text, int& value) override;

protected:
    TimeSignatureDialogsBase(EventWindow& dialog, Music& music, const Controls& controls);
    ~TimeSignatureDialogsBase();

    void MakeTimeControls();
    // True when the control belongs to the choice.
    bool HandleTimeCommand(int id);
    void SetBeamGroups(const BeamGroups& groups) { groups_ = groups; }
    // What the controls hold now. False: there are too many beats.
    bool ReadTime();
    bool AcceptTime();    // the same, and keeps it for the next time
    void ReadOther();     // what was typed

private:
    void ChooseRule(int rule);
    void SetOther(bool isOn);
    void ShowOther();
    void ListNumerators(int denominator);
    void RememberOther() const;
    int FindCheckedRule() const; // the number of rules: another time signature

    EventWindow& dialog_;
    Music& music_;
    const Controls controls_;
    std::vector<std::unique_ptr<TimeSignatureControl>> pictures_;
    std::unique_ptr<NumericComboBox> numeratorBox_;
    std::unique_ptr<GuiComboBox> denominatorBox_;
    std::unique_ptr<SrControl> pickUpBox_;
    int numerator_ = 4;
    int denominator_ = 4;
    int symbol_ = 0;
    bool isOther_ = false;
    String numeratorText_;
    int pickUpLength_ = 0;
    BeamGroups groups_;
};
