/*
 * Exports pages of a score as picture files. Ask fills a dialog with proposed options and passes
 * the user's choice to Export, which finds the pages, makes sure of the folder and lets WriteAll
 * run the filter of the chosen format page by page. Font problems gather in a list that goes to
 * the filter with each request and that Export shows at the end. A false result means that nothing
 * or not everything was written.
 */
#include "app/files/picture_exporter.h"

#include "app/files/score_folders.h"
#include "app/mainwindow/dialog_owner.h"
#include "core/files/disk_folder.h"
#include "core/resources/res_id.h"
#include "core/text/format.h"
#include "dialogs/files/eps_results_dialog.h"
#include "dialogs/files/save_graphics_dialog.h"
#include "dialogs/replace_options_dialog.h"
#include "document/open_score.h"
#include "document/pictures/exported_pages.h"
#include "document/score.h"
#include "graphics/graphics_export_exception.h"
#include "graphics/postscript/font_exception.h"
#include "gui/dialogs/progress_dialog.h"
#include "score/music.h"
#include "score/options/score_options.h"
#include "score/selection/music_selection_list.h"
#include "texts/audio_export.h"
#include "texts/pictures.h"
#include "view/commands/picture_commands.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"

#include <algorithm>

namespace {

// A subfolder counts when it is both switched on and named; otherwise the files go straight into
// the chosen folder.
DiskFolder GetFolder(const SaveGraphicsOptions& options) {
    const DiskFolder folder(options.GetFolder());
    return options.usesSubFolder && options.subFolder.IsNotEmpty()
               ? DiskFolder(folder, options.subFolder)
               : folder;
}

// A passage, or a single object in a bar; 0: neither.
int FindSelectedBar(const MusicSelectionList& selection, const PartSelection& part) {
    if (!selection.IsRange() && selection.GetNumEntries() != 1) return 0;
    const Selection* const first = selection.GetFirst(part);
    return first ? first->GetBarNumber() : 0;
}

// Several pages have their numbers in their names.
DiskFile GetFile(const PictureRequest& request, const String& extension) {
    String name = request.options.fileName;
    Score& score = request.score;
    // The number counts on from the score's first page number: if that is 5, the page with index 2
    // gets the ending _0007. A part of one page keeps the plain name.
    if (score.GetPages().GetPageCount(request.part) > 1)
        name += FormatText(u"_%04d", score.GetScoreOptions().GetFirstPageNumber(request.part) +
                                         request.page.page);
    DiskFile file(GetFolder(request.options), name, extension);
    file.MakeLegalName();
    return file;
}

} // namespace

void PictureExporter::Ask(ScoreView& view, const OpenScore& score) {
    // Finishes text that is still being edited, so that the proposal and the pages are made from
    // the score with it.
    view.CommitTextEdit();
    SaveGraphicsDialog dialog(&dialogs_.GetDialogParent(), ProposeOptions(view, score),
                              view.GetMusic().GetEngravingRules(), view.GetPart());
    if (!dialog.DoModal()) return;
    const SaveGraphicsOptions& options = dialog.GetOptions();
    Export(view.GetScore(), view.GetPart(), options);
    // Kept with the score even when the export failed or was stopped; a cancelled dialog leaves
    // the old options as they were.
    view.GetScore().GetSaveGraphicsOptions() = options;
}

SaveGraphicsOptions PictureExporter::ProposeOptions(ScoreView& view, const OpenScore& score) const {
    const PartSelection& part = view.GetPart();
    SaveGraphicsOptions options = view.GetScore().GetSaveGraphicsOptions();
    const int bar = FindSelectedBar(view.GetMusic().GetSelectionList(), part);
    options.hasSelection = bar > 0;
    // A selected bar proposes the page on which it lies: page index 2 and a first page number of 5
    // give page 7. Without one, the stored range remains.
    if (bar > 0) {
        const int page = view.GetScore().GetPages().GetPageIndexForBar(part, bar);
        options.SetPageRange(
            String(view.GetScore().GetScoreOptions().GetFirstPageNumber(part) + page));
    }

    options.hasRectangle = HasGraphicSelection(view);
    if (options.hasRectangle) {
        const ScoreGeometry& geometry = view.GetGeometry();
        const ScoreRect drawn = view.GetMouseEditor().GetGraphicRectangle().GetArea();
        options.rectanglePage = geometry.GetPageAtX(drawn.CentreX());
        const ScoreRect sheet = geometry.GetPageRect(options.rectanglePage);
        // The drawn rectangle is cut to the sheet that holds its centre and then measured from the
        // sheet's lower left corner, with heights growing upwards. On a sheet with its left at 100
        // and its bottom at 10, a left edge at 90 becomes 0 and one at 150 becomes 50; a lower
        // edge at 30 becomes 20.
        options.rectangle = {std::max(drawn.left, sheet.left) - sheet.left,
                             std::min(drawn.top, sheet.top) - sheet.bottom,
                             std::min(drawn.right, sheet.right) - sheet.left,
                             std::max(drawn.bottom, sheet.bottom) - sheet.bottom};
        options.SetRectangle(true);
    }

    DiskFile named(DiskFolder(u"/"), score.GetTitle());
    named.MakeLegalName();
    // An untitled score has no file name to offer, so its title serves, made legal for a file.
    const String name =
        score.IsUntitled() ? named.GetName() : score.GetFile().GetNameWithoutExtension();
    // Fills in what is empty and leaves names from an earlier export alone.
    if (options.fileName.IsEmpty()) options.fileName = name;
    if (options.subFolder.IsEmpty()) options.subFolder = named.GetName();
    if (options.IsDefaultFolder())
        options.SetFolder(DiskFolder(folders_.GetScores(), u"Pictures").GetPath());
    return options;
}

bool PictureExporter::Export(Score& score, const PartSelection& part,
                             const SaveGraphicsOptions& options) {
    const std::vector<PageSysInfo> pages = FindExportedPages(score, part, options);
    if (pages.empty()) {
        dialogs_.ShowMessage(ResId(Texts::NothingToExport));
        return false;
    }
    if (!HasFolder(options)) return false;
    FontEmbeddingErrors errors;
    bool isComplete = false;
    try {
        isComplete = WriteAll(score, part, options, pages, errors);
    } catch (const GraphicsExportException& failure) {
        // isComplete is still false here, since the assignment was not reached.
        dialogs_.ShowMessage(failure.GetMessage());
    }
    // Shown after a failure or a stop too, as the list was filled by reference while the pages
    // were written.
    if (!errors.empty()) EPSResultsDialog(&dialogs_.GetDialogParent(), errors).DoModal();
    return isComplete;
}

bool PictureExporter::HasFolder(const SaveGraphicsOptions& options) {
    const DiskFolder folder = GetFolder(options);
    if (folder.Exists()) return true;
    if (!dialogs_.AskYesNo(folder.GetPath() + ResId(Texts::DoesNotExistCreateIt).GetString()))
        return false;
    if (folder.EnsureExists()) return true;
    dialogs_.ShowMessage(String(ResId(Texts::CannotCreate), folder.GetPath()));
    return false;
}

bool PictureExporter::WriteAll(Score& score, const PartSelection& part,
                               const SaveGraphicsOptions& options,
                               const std::vector<PageSysInfo>& pages, FontEmbeddingErrors& errors) {
    const GraphicsExportFilterList filters = MakeGraphicsExportFilters();
    // The format's value serves as index, so the filters must come in the order of the formats.
    const GraphicsExportFilter& filter = *filters[static_cast<size_t>(options.format)];
    ProgressDialog progress(&dialogs_.GetDialogParent(), ResId(Texts::ExportingPictures),
                            ProgressDialog::Cancelling::AtOnce);
    progress.SetRange(0, static_cast<int>(pages.size()));
    bool asks = true;
    bool isComplete = true;
    for (int done = 0; const PageSysInfo& page : pages) {
        if (!progress.SetPosition(done++)) return false;
        PictureRequest request{score, part, options, page, {}, errors, viewOptions_};
        request.file = GetFile(request, filter.GetExtension());
        if (asks && request.file.Exists()) {
            ReplaceOptionsDialog question(&dialogs_.GetDialogParent(), request.file.GetName());
            question.DoModal();
            if (question.Stops()) return false;
            if (question.GetChoice() == ReplaceOptionsDialog::kSkip) {
                isComplete = false;
                continue;
            }
            // Replace all ends the questions for the pages that follow; a skipped page leaves them
            // on.
            asks = question.GetChoice() != ReplaceOptionsDialog::kReplaceAll;
        }
        try {
            filter.Export(request);
        } catch (const FontException& failure) { // other pages may do without the font
            dialogs_.ShowMessage(failure.GetReason());
            isComplete = false;
        }
    }
    return isComplete;
}
