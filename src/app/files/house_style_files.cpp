/*
 * Carries house styles into and out of the score in a view, and stores a whole score as manuscript
 * paper. Import reads a chosen style file into the score or one part; Export and SaveAsPaper hand
 * their data to a component manager, which creates the file. Import and Export first commit the
 * text being edited. Each step that the user can cancel comes before anything is written.
 */
#include "app/files/house_style_files.h"

#include "app/mainwindow/dialog_owner.h"
#include "components/house_style_importer.h"
#include "components/vellomar_component_manager.h"
#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "dialogs/styles/export_house_style_dialog.h"
#include "dialogs/styles/import_house_style_dialog.h"
#include "document/open_score.h"
#include "document/score.h"
#include "document/score_file.h"
#include "gui/cursor.h"
#include "texts/files.h"
#include "texts/house_styles.h"
#include "view/score_view.h"

#include <exception>

namespace {

HouseStyleImport EverythingOf(int32_t part) {
    // A part can take over only engraving rules and spacing; the full score takes everything.
    if (part == kFullScore) return HouseStyleImport::Everything();
    HouseStyleImport choice;
    choice.engravingRules = choice.spacing = true;
    return choice;
}

} // namespace

void HouseStyleFiles::Import(ScoreView& view) {
    view.CommitTextEdit();
    const int32_t part = view.GetPart().part;
    HouseStyleImport choice = EverythingOf(part);
    ImportHouseStyleDialog dialog(&dialogs_.GetDialogParent(), choice, part != kFullScore);
    if (!dialog.DoModal()) return;
    const DiskFile file = HouseStyleImporter::Find(dialog.GetChosenName());
    if (!file.IsSet()) return;
    try {
        // Opened inside the try block, so that an unreadable file is reported like a failed
        // import.
        ScoreInFile stream(file);
        if (stream.IsTreeNodeMode()) dialogs_.ShowMessage(ResId(Texts::OldHouseStyleIsUpdated));
        // Comes after the message, which needs the normal cursor. It also ends before the catch
        // block runs, so an error is not shown under a busy cursor.
        const BusyCursor busy;
        HouseStyleImporter(view.GetScore(), part).Import(stream, choice);
    } catch (const std::exception& error) {
        ShowExceptionMessage(error);
    }
}

void HouseStyleFiles::Export(ScoreView& view) {
    view.CommitTextEdit();
    ExportHouseStyleDialog dialog(&dialogs_.GetDialogParent());
    if (!dialog.DoModal()) return;
    VellomarComponentManager houseStyles(ComponentKind::HouseStyles,
                                         &dialogs_.GetNotAgainMessages());
    houseStyles.Rescan();
    ComponentName name(dialog.GetName());
    // Captures by reference, so it is good only during the CreateComponent call below.
    const auto write = [&](ScoreOutStream& stream) {
        WriteHouseStyle(stream, view.GetScore(), view.GetPart().part);
    };
    houseStyles.CreateComponent(name, write, VellomarComponentManager::IfExists::Ask);
}

void HouseStyleFiles::SaveAsPaper(const OpenScore& score) {
    if (!dialogs_.AskYesNo(ResId(Texts::SaveAsPaper))) return;
    // The paper gets its name from the title, so the score needs one first.
    if (score.IsUntitled()) return dialogs_.ShowMessage(ResId(Texts::SaveBeforeMakingPaper));
    VellomarComponentManager papers(ComponentKind::ManuscriptPaper);
    papers.Rescan();
    ComponentName name(score.GetTitle());
    if (papers.Exists(name) && !dialogs_.AskYesNo(ResId(Texts::ReplaceExistingOne))) return;
    // The question about replacing was asked above, hence Replace here, where Export lets the
    // manager ask.
    if (!papers.CreateComponent(name, score.GetScore(),
                                VellomarComponentManager::IfExists::Replace))
        dialogs_.ShowMessage(ResId(Texts::CannotSavePaper));
}
