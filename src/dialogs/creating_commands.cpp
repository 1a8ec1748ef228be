/*
 * Runs the dialogs that create clefs, key signatures and time signatures. None of them changes the
 * score here: once the dialog is confirmed, its answers go into a tool, which is handed to the
 * view. A cancelled dialog leaves the view with the tool it had.
 */
#include "dialogs/creating_commands.h"

#include "dialogs/clef_styles_dialog.h"
#include "dialogs/key_signature_dialog.h"
#include "dialogs/time_signature_dialog.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/clef_tool.h"
#include "view/tools/key_signature_tool.h"
#include "view/tools/time_signature_tool.h"
#include "view/tools/tool_use.h"

// The tool type is named by the caller and the rest is deduced. Braced lists cannot be deduced, so
// callers spell out types such as KeySignatureTool::Key.
template <typename SomeTool, typename... Values>
static void Use(ScoreView& view, const Values&... values) {
    UseTool(view, std::make_unique<SomeTool>(view.GetPart(), view.GetOwner(), values...));
}

void CreateClef(ScoreView& view) {
    ClefStylesDialog dialog(&view, view.GetMusic());
    // Confirming without a chosen style creates no tool either.
    if (!dialog.DoModal() || !dialog.GetChosenStyle().IsSet()) return;
    Use<ClefTool>(view, dialog.GetChosenStyle(), dialog.IsRepeated());
}

void CreateKeySignature(ScoreView& view) {
    KeysignatureDialog dialog(&view, view.GetMusic());
    if (!dialog.DoModal()) return;
    Use<KeySignatureTool>(view,
                          KeySignatureTool::Key{dialog.IsOpenKey() ? kOpenKey : dialog.GetSharps(),
                                                dialog.IsMajor(), dialog.HasDoubleBarline(),
                                                dialog.IsOneStaffOnly()});
}

void CreateTimeSignature(ScoreView& view) {
    TimeSignatureDialog dialog(&view, view.GetMusic());
    if (!dialog.DoModal()) return;
    Use<TimeSignatureTool>(
        view, TimeSignatureTool::Time{dialog.GetBeamGroups(), dialog.GetTimeSignatureText(),
                                      static_cast<TimeSignature::Symbol>(dialog.GetSymbol()),
                                      dialog.GetPickUpLength(), dialog.IsAnnounced()});
}
