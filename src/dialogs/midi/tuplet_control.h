/*
 * Offers four degrees of complexity in a combo box whose row numbers are the values of
 * TupletComplexity, so the texts must stay in the order of that enum.
 */
#pragma once

#include "core/resources/res_id.h"
#include "gui/controls/gui_combo_box.h"
#include "score/options/renotation_options.h"
#include "texts/midi_options.h"

// How freely played notes may be read as one kind of tuplet.
class TupletControl : public GuiComboBox {
public:
    TupletControl(EventWindow* dialog, int id, TupletComplexity complexity)
        : GuiComboBox(dialog, nullptr, id) {
        for (const int text : {Texts::NoTuplets, Texts::SimpleTuplets, Texts::ModerateTuplets,
                               Texts::ComplexTuplets})
            AddString(ResId(text).GetString());
        SetSelection(static_cast<int>(complexity));
    }
    // No selection counts as row 0, the one for no tuplets.
    TupletComplexity GetComplexity() const {
        return static_cast<TupletComplexity>(std::max(GetSelection(), 0));
    }
};
