#pragma once

#include "gui/dialogs/gui_dialog.h"
#include "score/signatures/tuplet.h"

// Asks for the ratio of a tuplet, and how it is written.
class TupletDialog : public GuiDialog {
public:
    struct Answer {
        String text = u"3"_s; // "3", or "5:4"
        int left = 3;
        int right = 2;
        Tuplet::NumberFormat format = Tuplet::NumberFormat::Left;
        Tuplet::BracketMode bracket = Tuplet::BracketMode::Automatic;
        bool hasFixedSpan = false;
    };

    explicit TupletDialog(GuiWindow* parent);

    const Answer& GetAnswer() const { return answer_; }

    void BuildControls() override;

private:
    void Accept() override;

    Answer answer_;
};
