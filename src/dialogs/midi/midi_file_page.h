/*
 * Declares a page that edits import options owned by its caller. BuildControls creates the
 * controls, and the other overrides rely on them, so it has to run first.
 */
#pragma once

#include "gui/dialogs/property_sheet_page.h"

#include <memory>

class GuiComboBox;
class PageSetupChooser;
struct MIDIImportOptions;

// Which staves, sounds and signs a MIDI file gives a score.
class MIDIFilePage : public PropertySheetPage {
public:
    MIDIFilePage(GuiPropertySheet* sheet, MIDIImportOptions& options);
    ~MIDIFilePage() override;

    void BuildControls() override;
    void Activate() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void ListOutputs();
    void EnableControls();

    // The page beside it refers to the same object, which must outlive both.
    MIDIImportOptions& options_;
    std::unique_ptr<GuiComboBox> soundSets_;
    std::unique_ptr<GuiComboBox> outputs_;
    std::unique_ptr<GuiComboBox> frameRates_;
    std::unique_ptr<PageSetupChooser> page_;
};
