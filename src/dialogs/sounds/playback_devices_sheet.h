#pragma once

#include "gui/controls/vellomar_list_view_control.h"
#include "gui/controls/vellomar_list_view_control_callback.h"
#include "gui/dialogs/property_sheet_page.h"

#include <memory>

class MIDIDeviceType;
class MIDISetupHost;

// The outputs that scores are heard through. Changes hold at once.
class PlaybackDevicesSheet : public PropertySheetPage, private VellomarListViewControlCallback {
public:
    PlaybackDevicesSheet(GuiPropertySheet* sheet, MIDISetupHost& host);
    ~PlaybackDevicesSheet() override;

    void Fill(); // again, after the devices were listed anew
    // Staves may need other sounds: the kind of an output was changed, or of the one that is heard
    // first.
    bool HasChangedTypes() const;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void ListCellFillCombo(VellomarListViewControl* list, GuiComboBox* combo, int row,
                           int column) override;
    void ListCellSpinRange(VellomarListViewControl* list, int column, int row, int& minimum,
                           int& maximum, int& step) override;
    void ListCellActivated(VellomarListViewControl* list, int row, int column) override;
    void ListCellEdited(const String& text, int row, int column, intptr_t value) override;
    void Test(int row);

    MIDISetupHost& host_;
    std::unique_ptr<VellomarListViewControl> list_;
    const MIDIDeviceType* firstType_ = nullptr; // of the output that is heard first
    bool hasChangedType_ = false;
};
