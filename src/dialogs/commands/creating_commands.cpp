/*
 * Each command opens a modal dialog over the score view and, if the user accepts, builds a tool
 * from the answers and passes it to UseTool. Cancelling returns before any tool exists, so the
 * score is untouched. The dialogs only collect values; changing the score is left to the tools.
 */
#include "dialogs/commands/creating_commands.h"

#include "core/resources/res_id.h"
#include "dialogs/create_bars_dialog.h"
#include "dialogs/signatures/bar_number_dialog.h"
#include "dialogs/signatures/clef_styles_dialog.h"
#include "dialogs/signatures/key_signature_dialog.h"
#include "dialogs/signatures/rehearsal_mark_dialog.h"
#include "dialogs/signatures/time_signature_dialog.h"
#include "dialogs/signatures/transposition_dialog.h"
#include "dialogs/signatures/tuplet_dialog.h"
#include "graphics/tiff_file.h"
#include "gui/dialogs/file_dialog.h"
#include "score/music.h"
#include "score/pictures/graphic_data.h"
#include "score/text/score_text_source.h"
#include "texts/placing.h"
#include "texts/score_commands.h"
#include "view/edit/selected_place.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/bar_number_tool.h"
#include "view/tools/clef_tool.h"
#include "view/tools/create_bars_tool.h"
#include "view/tools/graphic_tool.h"
#include "view/tools/key_signature_tool.h"
#include "view/tools/rehearsal_mark_tool.h"
#include "view/tools/time_signature_tool.h"
#include "view/tools/tool_use.h"
#include "view/tools/transposition_tool.h"
#include "view/tools/tuplet_tool.h"

// What stands at the start of a bar goes to the next one from a selected note: the dialog says
// which.
static String GetTitleForSign(const ScoreView& view, int nameText) {
    // Without a bar number for the new sign the title is the plain name.
    const String name = ResId(nameText).GetString();
    const std::optional<int> bar = GetBarNumberForNewSign(view);
    return bar ? String(ResId(Texts::SignAtBar), name, String(*bar)) : name;
}

void CreateClef(ScoreView& view) {
    ClefStylesDialog dialog(&view, view.GetMusic());
    // The dialog can be accepted with no style chosen, and then there is nothing to create.
    if (!dialog.DoModal() || !dialog.GetChosenStyle().IsSet()) return;
    UseTool<ClefTool>(view, dialog.GetChosenStyle(), dialog.IsRepeated());
}

void CreateKeySignature(ScoreView& view) {
    KeysignatureDialog dialog(&view, view.GetMusic());
    if (!dialog.DoModal()) return;
    UseTool<KeySignatureTool>(
        view,
        KeySignatureTool::Key{dialog.IsOpenKey() ? kOpenKey : dialog.GetSharps(), dialog.IsMajor(),
                              dialog.HasDoubleBarline(), dialog.IsOneStaffOnly()});
}

void CreateTimeSignature(ScoreView& view) {
    TimeSignatureDialog dialog(&view, view.GetMusic(), GetTitleForSign(view, Texts::TimeSignature));
    if (!dialog.DoModal()) return;
    UseTool<TimeSignatureTool>(
        view, TimeSignatureTool::Time{dialog.GetBeamGroups(), dialog.GetTimeSignatureText(),
                                      static_cast<TimeSignature::Symbol>(dialog.GetSymbol()),
                                      dialog.GetPickUpLength(), dialog.IsAnnounced()});
}

void CreateBars(ScoreView& view) {
    const Music& music = view.GetMusic();
    // How many bars can still be added. Were the limit 1000, a score of 990 bars would leave 10,
    // which the dialog receives as its bound; a full score opens no dialog.
    const int room = Music::kMostBars - music.GetNumBars();
    if (room < 1) return;
    CreateBarsDialog dialog(&view, music.GetTextSource().GetMusicTextFont().GetName(), room);
    if (dialog.DoModal()) UseTool<CreateBarsTool>(view, dialog.GetCount(), dialog.GetLength());
}

void CreateBarNumber(ScoreView& view) {
    BarNumberDialog dialog(&view);
    if (dialog.DoModal()) UseTool<BarNumberTool>(view, dialog.GetNumber());
}

void CreateTuplet(ScoreView& view) {
    TupletDialog dialog(&view);
    if (!dialog.DoModal()) return;
    // Refers into the dialog, which therefore has to live until the tool is made. A left number of
    // 3 and a right one of 2 give three notes in the time of two.
    const TupletDialog::Answer& answer = dialog.GetAnswer();
    UseTool<TupletTool>(view, TupletTool::Ratio{.notes = answer.left,
                                                .inTimeOf = answer.right,
                                                .format = answer.format,
                                                .bracket = answer.bracket,
                                                .hasFixedSpan = answer.hasFixedSpan});
}

void CreateTransposition(ScoreView& view) {
    TranspositionDialog dialog(&view);
    // The transposed key goes first and the concert key second; the tool's constructor relies on
    // that order.
    if (dialog.DoModal())
        UseTool<TranspositionTool>(view, dialog.GetTransposed(), dialog.GetConcert());
}

void CreateRehearsalMark(ScoreView& view) {
    RehearsalMarkDialog dialog(&view, GetTitleForSign(view, Texts::RehearsalMark));
    if (dialog.DoModal()) UseTool<RehearsalMarkTool>(view, dialog.GetMark());
}

void CreatePicture(ScoreView& view) {
    // Lives until the program ends and is shared by all score views. It is never deleted, so no
    // destructor runs for it at exit.
    static DiskFolder& folder = *new DiskFolder; // where the last one was
    FileDialogType type;
    type.name = ResId(Texts::TIFFPictures).GetString();
    for (const WChar* const extension : {u"tif", u"tiff"})
        type.extensions.Append(extension);
    FileDialog dialog(&view, FileDialog::Purpose::Open, ResId(Texts::ChoosePicture).GetString(),
                      {type});
    dialog.SetInitialFolder(folder);
    if (!dialog.Run()) return;
    // Refers into the dialog's list of files, so the dialog must outlive its use. A successful run
    // has at least one file.
    const DiskFile& file = dialog.GetFiles().front();
    // Remembered before the file is read, so the next dialog opens here even if this picture turns
    // out to be unreadable.
    folder = file.GetParent();
    const std::optional<TiffPicture> picture = ReadTiffFile(file);
    if (!picture) return view.GetOwner().ShowMessage(ResId(Texts::CannotReadPicture).GetString());
    // The pixels are held by a shared pointer to const data, so holders can share one picture that
    // none of them changes through it.
    UseTool<GraphicTool>(view,
                         std::make_shared<const GraphicData>(picture->pixels, picture->width,
                                                             picture->xDensity, picture->yDensity));
}
