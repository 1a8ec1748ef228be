#pragma once

#include "dialogs/styles/alignment_text_style_dialog.h"
#include "dialogs/styles/border_text_style_dialog.h"
#include "dialogs/styles/general_text_style_dialog.h"
#include "dialogs/styles/repeat_text_style_dialog.h"
#include "dialogs/styles/vertical_text_style_dialog.h"
#include "gui/dialogs/tabbed_property_sheet.h"

// Edits all values of a text style. It writes into the style that it is given, also when the user
// cancels afterwards: callers give it a copy. See EditTextStyle for those of a score.
class TextStyleDialog : public TabbedPropertySheet {
public:
    TextStyleDialog(GuiWindow* parent, TextStyle& style, const Music& music);

    bool Run() { return DoModal(); } // false: it was cancelled

private:
    GeneralTextStyleDialog general_;
    BorderTextStyleDialog border_;
    AlignmentTextStyleDialog alignment_;
    VerticalTextStyleDialog vertical_;
    RepeatTextStyleDialog repeat_;
    const PropertySheetPageList pages_;
};

// The user changes a style of the score: one step to undo, none when nothing was changed. False:
// the user cancelled.
bool EditTextStyle(GuiWindow* parent, TextStyle& style, Music& music);
