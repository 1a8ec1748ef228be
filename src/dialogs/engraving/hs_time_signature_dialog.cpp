/*
 * Offers the text styles meant for time signatures in a list, stores the chosen one, and ties the
 * gap before the signature to its rule. The list shows names, while styles_ holds the matching
 * ids, and GetSelectedStyle turns the selected row into an id for both the writer and the style
 * button.
 */
#include "dialogs/engraving/hs_time_signature_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "texts/engraving.h"

HS_TimeSignatureDialog::HS_TimeSignatureDialog(HouseStyleSheetContext& context,
                                               GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::TimeSignaturesPage, 813_dialog) {}

void HS_TimeSignatureDialog::BuildControls() {
    auto list = std::make_unique<GuiListBox>(this, nullptr, 503);
    const StyleId& chosen = GetRules().GetTimeSignatureTextStyle(GetEdit());
    for (const auto& style : GetHouseStyle().TextStyles()) {
        if (!style->HasFlag(TextStyle::TimeSignatureText)) continue;
        const int row = list->AddString(style->GetName());
        if (style->GetId() == chosen) list->SetSelection(row);
        // One id is added for each row, in the same order, so that a row can serve as index. The
        // list must not sort its rows.
        styles_.push_back(style->GetId()); // names can be the same
    }
    // The page takes over the list below; this pointer only serves to read the selection.
    list_ = list.get();
    Keep(std::move(list));
    BindWriter([this] {
        // Without a selection the rule keeps its style.
        if (const StyleId style = GetSelectedStyle(); style.IsSet())
            GetRules().SetTimeSignatureTextStyle(style, GetEdit());
    });
    BindDistance(504, ENGRAVING_RULE(GapBeforeTimeSig));
    BindStyleButton(502, [this] { return GetSelectedStyle(); });
    EnableControl(502, !styles_.empty()); // there may be none chosen yet
}

// A negative row means that nothing is selected and gives an unset id.
StyleId HS_TimeSignatureDialog::GetSelectedStyle() const {
    const int row = list_->GetSelection();
    return row >= 0 ? styles_[static_cast<size_t>(row)] : StyleId();
}
