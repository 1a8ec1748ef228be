#pragma once

#include "document/print_settings.h"
#include "document/printed_sheet.h"
#include "graphics/gui_bitmap.h"
#include "graphics/printing/print_setup.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/image_static_control.h"
#include "gui/dialogs/gui_dialog.h"

class TreeNode;

// Asks on which printer and which pages are printed, how often, in which order, and how they lie on
// the paper. Some options stay as they were chosen last until the program ends.
class PrintDialog : public GuiDialog, public ComboBoxCallback {
public:
    PrintDialog(GuiWindow* parent, const PrintSettings& settings, const PrintedPageSize& page);

    // Parts have numbers of copies of their own.
    void SetPrintsParts() { printsParts_ = true; }
    const PrintSettings& GetSettings() const { return settings_; }

    // Two of those options outlast the program.
    static void LoadChoices(const TreeNode& section);
    static void StoreChoices(TreeNode& section);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void OnComboLostFocus(GuiComboBox* combo) override;

private:
    void ShowPrinters();
    void ShowScale(int percent);
    int GetScale() const;
    void ShowOrder();
    void FitScale();
    void TellOfPaper();
    void ChooseRange();
    void EnableDependentControls();
    void Accept() override;
    bool ReadPages(PrintSettings& settings);
    void ReadSheet(PrintSettings& settings) const;

    PrintSettings settings_;
    PrintedPageSize page_;
    bool printsParts_ = false;
    PrintSetup setup_;
    std::unique_ptr<GuiComboBox> printers_;
    std::unique_ptr<GuiComboBox> scale_;
    std::unique_ptr<ImageStaticControl> order_;
    std::unique_ptr<GuiBitmap> orderPicture_;
    int scaleBefore_ = 0; // it was made smaller, so that two pages have room
};
