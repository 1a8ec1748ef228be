/*
 * Cuts the end off each score in a folder and writes the rest to a new file beside it. The user
 * chooses the folder and then, once for all scores, where to cut. CutPagesFromFolder runs through
 * the files, and CutScore loads each, finds the first page to drop and deletes the bars from there
 * on.
 */
#include "app/scripting/page_cutter.h"

#include "app/files/score_saver.h"
#include "core/files/disk_folder.h"
#include "core/resources/res_id.h"
#include "dialogs/layout/cut_pages_dialog.h"
#include "document/score.h"
#include "document/score_file.h"
#include "gui/dialogs/folder_chooser.h"
#include "gui/dialogs/progress_dialog.h"
#include "layout/page.h"
#include "score/music.h"
#include "score/stream/score_stream_errors.h"
#include "score/undo/edit_history.h"
#include "texts/document.h"
#include "texts/scripting.h"

#include <algorithm>

namespace {

constexpr const WChar* kCutMark = u"_V";

// A score keeps one bar, which is empty when nothing else is left.
void DeleteBarsFrom(Music& music, int first) {
    const ScopedEdit edit(music, String());
    if (first <= 1) {
        // The new bar goes to the end before the old ones are deleted, so the score is never
        // without a bar. With 5 bars, a sixth is added and 1 to 5 are deleted.
        music.AddBars(music.GetNumBars() + 1, 1, music.GetLengthOfNewBars(), edit);
        music.DeleteBars(1, music.GetNumBars() - 1, edit);
    } else if (first <= music.GetNumBars()) {
        music.DeleteBars(first, music.GetNumBars() - first + 1, edit);
    }
}

void CutScore(const DiskFile& file, const CutPagesDialog& choice, const ScoreSaver& saver) {
    const DiskFile cut(file.GetParent(), file.GetNameWithoutExtension() + kCutMark,
                       file.GetExtension());
    // Asked before anything is read. The exception is not caught in the loop over the files, so a
    // refusal also ends the work on the remaining scores.
    if (!saver.MayReplace(cut)) throw ScoreOutException();
    ScoreInFile in(file);
    Score score(in);
    PageLayouts& pages = score.GetPages();
    const int page = choice.FindFirstPage(pages.GetPageCount(PartSelection()));
    // A negative page means that nothing is cut. The score is still written under the new name.
    if (page >= 0)
        DeleteBarsFrom(score.GetMusic(), pages.GetPage(PartSelection(), page)->GetFirstBar());
    ScoreOutFile out(cut);
    score.WriteDocument(out);
    out.Close();
}

} // namespace

void CutPagesFromFolder(GuiWindow& window, const DiskFolder& start, const ScoreSaver& saver) {
    FolderChooser folder(window, ResId(Texts::FolderOfScores));
    folder.SetPath(start.GetPathString());
    if (!folder.Run()) return;
    CutPagesDialog choice(&window);
    if (!choice.DoModal()) return;

    StringList scores;
    scores.Append(ResId(Texts::ScoreExtension));
    const std::vector<DiskFile> files = DiskFolder(folder.GetPath()).ListFiles(scores);
    ProgressDialog progress(&window, ResId(Texts::CuttingPages),
                            ProgressDialog::Cancelling::AtOnce);
    progress.SetRange(0, static_cast<int>(files.size()));
    int done = 0;
    for (const DiskFile& file : files) {
        if (!progress.SetPositionAndMessage(done++, file.GetName())) return;
        // Names that contain the mark are skipped, so that results of an earlier run are not cut
        // again. They still count as progress.
        if (!file.GetNameWithoutExtension().Contains(kCutMark)) CutScore(file, choice, saver);
    }
}
