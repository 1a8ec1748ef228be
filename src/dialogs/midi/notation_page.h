/*
 * Declares a page that both MIDI sheets use, for import and for recording. It edits options it
 * does not own, and its controls exist only once BuildControls has run.
 */
#pragma once

#include "gui/dialogs/property_sheet_page.h"

#include <memory>
#include <vector>

class GuiComboBox;
class IntEditControl;
class NoteCombo;
class SrControl;
class TupletControl;
struct MIDIImportOptions;

// How music that was played, or comes from a MIDI file, is written down.
class NotationPage : public PropertySheetPage {
public:
    NotationPage(GuiPropertySheet* sheet, MIDIImportOptions& options);
    ~NotationPage() override;

    void BuildControls() override;
    void Activate() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void EnableControls();

    // Shared with the other page of the sheet, so a change here is visible there.
    MIDIImportOptions& options_;
    std::unique_ptr<SrControl> shortest_;
    std::unique_ptr<IntEditControl> staccato_; // per cent
    std::unique_ptr<IntEditControl> tenuto_;
    std::unique_ptr<NoteCombo> splitNote_;
    std::unique_ptr<GuiComboBox> splitOctave_;
    // One for each row of the tuplet table, in the same order.
    std::vector<std::unique_ptr<TupletControl>> tuplets_;
};
