/*
 * Declares a grid that edits the sounds of a set in place, with overrides that turn cell text into
 * numbers and back and store the result.
 */
#pragma once

#include "gui/controls/vellomar_list_view_control.h"

class MIDIDeviceType;
struct MIDINamedPatch;

// The sounds of a set as a grid, one a row.
class SoundsListControl : public VellomarListViewControl {
public:
    SoundsListControl(EventWindow* page, int id, ListViewControlCallback* listener,
                      MIDIDeviceType& set);

    void ShowSounds();
    void ShowSound(int row);
    void SelectSound(int row);
    bool EndCellEdit(); // false: it was refused

private:
    void FillCellCombo(GuiComboBox* combo, int row, int column) override;
    void GetCellSpinRange(int column, int row, int& minimum, int& maximum, int& step) override;
    String FormatSpinValue(int value) override;
    int ParseSpinValue(const String& text) override;
    // Passes the text on as typed, so that a number out of range reaches ChangeSound and is
    // refused with a message.
    String WithinRange(const String& text) override { return text; }
    void CellEdited(const String& text, int row, int column, intptr_t value) override;
    void CheckToggled(int row, int column) override;

    // Answers 0 when the value was accepted.
    int ChangeSound(MIDINamedPatch& sound, int column, const String& text) const;
    void ChooseChannels(int row);
    void ChooseNotes(int row);

    // Held by reference, so the set must outlive the grid.
    MIDIDeviceType& set_;
    bool wasRefused_ = false; // the last edit
};
