/*
 * Opens the dialogs for the symbols, lines, noteheads and stave types of a score. The create
 * commands pass what was chosen on to a tool or, for a slur, straight to the line command. The
 * edit commands open the same symbol and line dialogs in their house style form. After the dialogs
 * for noteheads and stave types the owner is told to refresh the properties of the selection,
 * whether or not they were confirmed.
 */
#include "dialogs/commands/house_style_commands.h"

#include "dialogs/staves/stave_types_dialog.h"
#include "dialogs/styles/line_styles_dialog.h"
#include "dialogs/styles/note_styles_dialog.h"
#include "dialogs/styles/symbols_dialog.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/items/item_create_spec.h"
#include "score/music.h"
#include "score/notes/note_properties.h"
#include "texts/signs.h"
#include "view/commands/line_commands.h"
#include "view/edit/keypad_input.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/symbol_tool.h"
#include "view/tools/tool_use.h"

void CreateSymbol(ScoreView& view) {
    SymbolsDialog dialog(&view, view.GetMusic(), ResId(Texts::Symbols).GetString(),
                         SymbolsDialog::Form::Create, view.GetOwner().GetCommandSet());
    if (!dialog.DoModal()) return;
    const int chosen = dialog.GetChosenIndex();
    // The test for a negative index has to come first, since At is asked for that index next. An
    // empty symbol is refused too, as there would be nothing to place.
    if (chosen < 0 || view.GetMusic().GetHouseStyle().Symbols().At(chosen).IsEmpty())
        return view.ShowTextMessage(Texts::ChooseSymbolFirst);
    UseTool<SymbolTool>(view, view.GetScore(), chosen, dialog.GetPlacement(), dialog.GetFlag());
}

void CreateLine(ScoreView& view) {
    LineStylesDialog dialog(view, LineStylesDialog::Form::Create);
    if (!dialog.DoModal() || !dialog.GetChosenId().IsSet()) return;
    const StyleId id = dialog.GetChosenId();
    // An id that is not found gives null and goes on to the line tool. The CreateLine that takes
    // an id is another overload, not this function again.
    const LineStyle* const style = view.GetMusic().GetHouseStyle().LineStyles().Find(id);
    // Slurs and bends go to the selected note, as from the menu.
    if (style && style->Category == LineCategory::Slur) return CreateLine(view, id);
    UseLineTool(view, id);
}

void EditSymbols(ScoreView& view) {
    SymbolsDialog(&view, view.GetMusic(), ResId(Texts::EditSymbols).GetString(),
                  SymbolsDialog::Form::HouseStyle, view.GetOwner().GetCommandSet())
        .DoModal();
}

void EditLines(ScoreView& view) {
    LineStylesDialog(view, LineStylesDialog::Form::HouseStyle).DoModal();
}

void EditNoteheads(ScoreView& view) {
    NoteStylesDialog dialog(view);
    // Without a selection the dialog still opens, but the chosen notehead is then applied to
    // nothing.
    const bool isSelected = view.GetFirstSelected() != nullptr;
    if (dialog.DoModal() && dialog.GetChosenIndex() >= 0 && isSelected)
        ApplyItemCreateSpec(
            view, ItemCreateSpec::FromInteger(UserProperty::Notehead, dialog.GetChosenIndex()));
    view.GetOwner().SelectionPropertiesChanged(view.GetMusic());
}

void EditStaveTypes(ScoreView& view) {
    StaveTypesDialog(view).DoModal();
    view.GetOwner().SelectionPropertiesChanged(view.GetMusic());
}
