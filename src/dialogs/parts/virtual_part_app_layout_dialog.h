/*
 * Declares the property sheet page where the numbers and the multirest choice of parts are edited.
 * It is handed the looks by reference, next to an object for the actions that go beyond the page.
 */
#pragma once

#include "dialogs/parts/part_look_page.h"
#include "gui/controls/gui_list_box.h"
#include "gui/controls/masked_edit_control.h"

#include <array>
#include <memory>

// Breaks, multirests and distances of parts.
class VirtualPartAppLayoutDialog : public PartLookPage {
public:
    VirtualPartAppLayoutDialog(GuiPropertySheet* sheet, Looks& looks, PartLookActions& actions);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    // A number that the user may type. `shown` tells whether he has.
    struct Field {
        std::unique_ptr<MaskedEditControl> edit;
        String shown;
    };
    // NumberCount comes last because it sizes fields_. A new number goes before it, so that each
    // value stays an index into that array.
    enum Number { Indent, GapAbove, Distance, Threshold, NumberCount };

    std::optional<int> GetDistance() const;
    void ShowNumber(Number number, const std::optional<String>& text);
    void StoreNumber(Number number, double value);

    PartLookActions& actions_;
    std::array<Field, NumberCount> fields_;
    std::unique_ptr<GuiListBox> multirests_;
    int shownMultirests_ = -1;
};
