#pragma once

#include "document/save_graphics_options.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/gui_list_box.h"
#include "gui/controls/list_box_callback.h"
#include "gui/controls/masked_combo_box.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/parts/part_selection.h"

#include <memory>
#include <vector>

class MusicOptions;
class ZoomComboBox;
struct ZoomSetting;

// Asks which pages become pictures, of which kind and how large, and where they go. Users say what
// the pictures are for; that has a kind, and a size that stays as it was chosen last until the
// program ends.
class SaveGraphicsDialog : public GuiDialog, public ListBoxCallback, public ComboBoxCallback {
public:
    struct Size {
        double scale = 0;      // 0: as large as on the screen
        double resolution = 0; // dots per inch; 0: it follows the scale
    };

    SaveGraphicsDialog(GuiWindow* parent, const SaveGraphicsOptions& options,
                       const MusicOptions& rules, const PartSelection& part = PartSelection());
    ~SaveGraphicsDialog() override;

    const SaveGraphicsOptions& GetOptions() const { return options_; }
    void ChooseTarget(int row); // what the pictures are for

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void OnComboLostFocus(GuiComboBox* combo) override;
    void OnComboEnter(GuiComboBox* combo) override;

private:
    void ShowPages();
    void ChoosePages(int button);
    void PageListChanged();
    void EnableControls();
    void ChooseFolder();

    void ReadCombo(const GuiComboBox* combo);
    void FollowResolution(double dotsPerInch);
    void FollowScale();
    // Staves of whole dots: their lines look alike.
    double Fitted(double dotsPerMm) const;
    void ShowScale();
    void ShowResolution(double dotsPerInch);

    void Accept() override;

    SaveGraphicsOptions options_;
    const double staveHeight_; // millimetres
    std::vector<Size> sizes_;  // of each target
    std::unique_ptr<GuiListBox> targets_;
    std::unique_ptr<ZoomComboBox> scaleBox_;
    std::unique_ptr<MaskedComboBox> resolutionBox_;
    int target_ = 0;
    int pagesButton_ = 0; // that was chosen before a list of pages was typed
    double scale_ = 1;
    bool isScreenSize_ = false;
    String shownScale_; // what the boxes have, to see what the user changes
    String shownResolution_;
};
