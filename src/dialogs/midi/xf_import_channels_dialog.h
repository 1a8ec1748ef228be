/*
 * Declares a modal dialog that is also the callback of its own table and works on a copy of the
 * channels it is given.
 */
#pragma once

#include "document/import/xf_channels.h"
#include "gui/controls/table_view_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

// Lets the user choose which channels of an XF MIDI file become staves.
class XFImportChannelsDialog : public GuiDialog, public TableViewControlCallback {
public:
    XFImportChannelsDialog(GuiWindow* parent, const XFChannels& channels);

    // The reference is to a member, so it must not outlive the dialog.
    const XFChannels& GetChannels() const { return channels_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void Accept() override;

private:
    void GetTableCellText(intptr_t channel, int column, String& text) override;
    void TableCellClicked(TableViewControl* table, int column, int row) override;
    String GetUse(int channel) const;
    void WantAll(bool areWanted);

    // Clicks change this before the dialog is accepted, so after a cancelled one it can differ
    // from what was passed in.
    XFChannels channels_;
    std::unique_ptr<TableViewControl> table_;
};
