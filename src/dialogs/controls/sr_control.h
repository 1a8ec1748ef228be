#pragma once

#include "graphics/gui_font.h"
#include "gui/controls/masked_combo_box.h"
#include "score/text/rhythm_text.h"

// A length, written and chosen as notes of the score's music font. The digits 1 to 6 type them.
class SrControl : public MaskedComboBox {
public:
    SrControl(EventWindow* dialog, ComboBoxCallback* callback, int id, int length,
              const String& musicFont, RhythmTextForm form);

    void SetValue(int length);
    int GetValue() const;
    void SetFont(const GuiFont&) override; // it keeps its own

    bool OnParentCommand(int code) override;

private:
    static constexpr int kRefresh = 1000; // a notification of its own

    String GetFieldText() const { return GuiWindow::GetText(); }
    bool NormaliseText();
    bool NormaliseSum();
    void ApplyListChoice(int index);
    void InsertIntoSum(const String& note);
    void PostRefresh() const;
    void ShowText();

    GuiFont font_;
    String text_;
    RhythmTextForm form_;
    int insertStart_ = 0; // where a choice goes into a sum
    int insertEnd_ = 0;
};
