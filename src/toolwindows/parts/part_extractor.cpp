/*
 * Writes chosen parts of a score to files of their own, one file per part. Run settles the choices
 * and the folder, WriteParts goes through the parts, and MayWrite decides about each target that
 * already exists. Each part is turned into bytes here and handed to a background writer, whose
 * result FinishFile collects before the next job starts. written_ gathers the files, and Run opens
 * them if the remembered options say so.
 */
#include "toolwindows/parts/part_extractor.h"

#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "dialogs/parts/virtual_part_extract_dialog.h"
#include "dialogs/replace_options_dialog.h"
#include "document/filters/vellomar_filters.h"
#include "document/open_score.h"
#include "document/part_file_names.h"
#include "document/score.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/stream/score_out_memory.h"
#include "score/stream/score_stream_errors.h"
#include "texts/audio_export.h"
#include "texts/document.h"
#include "texts/files.h"
#include "texts/parts.h"
#include "toolwindows/parts/parts_host.h"
#include "view/score_view.h"

#include <utility>

namespace {

// Files hold where the user looked at the score last.
void StoreViews(const OpenScore& score) {
    // The cast is unchecked: every view of the score must be a ScoreView.
    for (int i = 0; i < score.GetViewCount(); ++i)
        static_cast<const ScoreView*>(score.GetView(i))->SaveView();
}

// Gaps before codas go on in the part, but only its layout knows behind which bars.
bool HasGapsInSystems(const Music& music) {
    // Bars count from 1. The first has no bar before it, so its indent is no gap between bars.
    for (int bar = 2; bar <= music.GetNumBars(); ++bar)
        if (music.GetScoreBar(bar).GetLhsIndent(kFullScore) != 0) return true;
    return false;
}

} // namespace

bool PartExtractor::Run(bool asks, const DiskFolder& folder) {
    asks_ = asks;
    // Made even when nothing is asked, because the parts, the file pattern and the folder are read
    // from it either way.
    VirtualPartExtractDialog dialog(&frame_, score_.GetMusic());
    dialog.SetFolder(GetFirstFolder(folder));
    if (asks && !dialog.DoModal()) return false;
    if (!MakeFolder(dialog.GetFolder())) return false;

    std::vector<int32_t> parts = dialog.GetChosenParts();
    if (parts.empty()) parts = score_.GetMusic().GetParts().GetPartsInScoreOrder();
    wanted_ = parts.size();
    WriteParts(parts, dialog.GetFilePattern(), dialog.GetFolder());
    if (!VirtualPartExtractDialog::GetRemembered().opensFiles) return false;
    bool hasOpened = false;
    // The |= calls OpenFile for every file; a short-circuiting || would stop after the first that
    // opens.
    for (const DiskFile& file : written_)
        hasOpened |= host_.OpenFile(file);
    return hasOpened;
}

// The first folder that exists wins: the wanted one, the remembered one, then the one of the
// score's file. The last resort is returned unchecked, and MakeFolder deals with it if it is not
// there.
DiskFolder PartExtractor::GetFirstFolder(const DiskFolder& wanted) const {
    const DiskFile file = score_.GetFile();
    for (const DiskFolder& folder : {wanted, VirtualPartExtractDialog::GetRemembered().folder,
                                     file.IsSet() ? file.GetParent() : DiskFolder()})
        if (folder.Exists()) return folder;
    return host_.GetScoresFolder();
}

bool PartExtractor::MakeFolder(const DiskFolder& folder) const {
    if (folder.Exists()) return true;
    const String question(ResId(Texts::NoFolderMakeIt), folder.GetPath());
    constexpr UINT kKind = MB_YESNOCANCEL | MB_ICONQUESTION;
    // Without questions the folder is made at once. With them, No and Cancel both end the run.
    if (asks_ && ShowMessageBox(frame_.GetHandle(), question, kKind) != IDYES) return false;
    if (folder.EnsureExists()) return true;
    if (asks_)
        ShowMessageBox(frame_.GetHandle(), String(ResId(Texts::CannotCreate), folder.GetPath()),
                       MB_OK);
    return false;
}

// While one file is compressed and written, the next part is read from the score.
void PartExtractor::WriteParts(const std::vector<int32_t>& parts, const String& pattern,
                               const DiskFolder& folder) {
    StoreViews(score_);
    const bool needsLayout = HasGapsInSystems(score_.GetMusic());
    const std::vector<String> names = MakePartFileNames(score_, pattern, parts);
    ProgressDialog progress(&frame_, ResId(Texts::ExtractingParts).GetString(),
                            ProgressDialog::Cancelling::AtOnce);
    progress.SetRange(0, static_cast<int>(parts.size()));
    for (size_t i = 0; i < parts.size() && !isStopped_; ++i) {
        if (!progress.SetPosition(static_cast<int>(i))) break;
        const DiskFile file(folder, names[i], ResId(Texts::ScoreExtension).GetString());
        // A skipped part never enters written_, so HasWrittenAll turns false.
        if (!MayWrite(file)) continue;
        // The count itself is not needed; the call is there to have the part laid out before it is
        // written.
        if (needsLayout) score_.GetScore().GetPages().GetPageCount(PartSelection(parts[i]));
        std::vector<BackgroundWriter::Job> job;
        job.push_back({file.GetPath(), VellomarExportFilter::WriteToMemory(score_, parts[i])});
        // The earlier file must be finished before Start, and before push_back: on failure
        // FinishFile removes the last entry of written_, which has to be the earlier file and not
        // this one.
        FinishFile();
        writer_.Start(std::move(job));
        isWriting_ = true;
        written_.push_back(file);
    }
    // The loop leaves its last file with the writer, also after a cancel, so it is collected here.
    FinishFile();
}

// One that fails does not keep the others back.
void PartExtractor::FinishFile() {
    // Does nothing when no job runs, so the first round of the loop may call it too. The flag is
    // cleared whatever the result.
    if (!std::exchange(isWriting_, false) || writer_.Finish()) return;
    const String path = written_.back().GetPath();
    written_.pop_back();
    ::ShowMessage(path + u": " + ScoreOutException().GetMessage());
}

bool PartExtractor::MayWrite(const DiskFile& file) {
    if (!file.Exists()) return true;
    if (host_.IsFileOpen(file)) { // it would overwrite the new one when it is saved
        if (asks_) ::ShowMessage(String(ResId(Texts::TargetIsOpen), file.GetName()));
        return false;
    }
    // Covers two cases: without questions replacesAll_ is still false, so the existing file stays;
    // after "replace all" it is true, so no dialog comes up again.
    if (!asks_ || replacesAll_) return replacesAll_;
    ReplaceOptionsDialog dialog(&frame_, file.GetName());
    dialog.DoModal();
    isStopped_ = dialog.Stops();
    replacesAll_ = dialog.GetChoice() == ReplaceOptionsDialog::kReplaceAll;
    return replacesAll_ || dialog.GetChoice() == ReplaceOptionsDialog::kReplace;
}
