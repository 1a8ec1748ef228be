#pragma once

#include "dialogs/parts/part_look_page.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/masked_edit_control.h"

#include <memory>

class Score;

// Page and stave size of parts: those of the score, or their own.
class VirtualPartAppDocSetupDialog : public PartLookPage, public EditControlCallback {
public:
    VirtualPartAppDocSetupDialog(GuiPropertySheet* sheet, Looks& looks, const Score& score);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void EditChanged(EditControl* edit) override;
    bool Apply() override;

private:
    struct Page {
        float shortSide;
        float longSide;
        bool isLandscape;

        bool operator==(const Page&) const = default;
    };
    Page GetPageOfScore() const;
    static Page GetPage(const PartAppearance& look);
    void ShowPage();
    void ShowStaveSize();
    void EnableControls();
    bool StorePage();
    bool StoreStaveSize();

    const Score& score_;
    std::unique_ptr<GuiComboBox> sizes_;
    std::unique_ptr<MaskedEditControl> millimetres_;
    std::unique_ptr<MaskedEditControl> inches_;
    float staveHeight_ = 0; // as typed, in millimetres: what the fields show is rounded
    bool isFilling_ = false;
    bool isPageChanged_ = false; // by the user
    bool isStaveSizeChanged_ = false;
};
