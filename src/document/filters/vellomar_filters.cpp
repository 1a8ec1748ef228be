/*
 * Reads and writes score files by streaming a whole score in or out. On the way in, a score of an
 * older major version passes through the host's choice of updates before the request gets it. On
 * the way out, the score goes straight to a file, or to memory for a caller who finishes it.
 * Saving for an older version joins these paths: the score is written to memory, read back as a
 * copy, changed, and written to the file.
 */
#include "document/filters/vellomar_filters.h"

#include "core/logging/errors.h"
#include "core/logging/file_logger.h"
#include "core/resources/res_id.h"
#include "document/older_score.h"
#include "document/open_score.h"
#include "document/score.h"
#include "document/score_file.h"
#include "document/score_updater.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "texts/document.h"
#include "texts/older_files.h"

#include <chrono>

namespace {

// Extension and file code are the same for each version, so that only the name and the number tell
// the entries of a dialog apart: 0 for opening, 4, 3 or 2 for saving.
FileDialogType ScoreFileType(int version, int name = Texts::ScoreFiles) {
    return {ResId(name), {ResId(Texts::ScoreExtension)}, {ResId(Texts::ScoreFileCode)}, version};
}

// What an undo could bring back is no part of the file.
ScoreOutForm FormFor(const Score& score) {
    ScoreOutForm form;
    form.leftOutParts = score.GetMusic().GetParts().GetRemovedPartIds();
    return form;
}

// False: the user gives the score up.
bool UpdateOldScore(Score& score, const ScoreInStream& stream, ImportRequest& request) {
    // The upper 16 bits are the major version: 0x00030005 >> 16 is 3. Against a newest major of 4
    // such a file is offered updates, while 0x00040001 is not, whatever its lower half.
    const uint32_t newestMajor = SaveFormatVersion(kCurrentSaveKind) >> 16;
    const uint32_t version = stream.GetFileVersion();
    if (stream.IsTreeNodeMode() || version >> 16 >= newestMajor) return true;
    ScoreUpdateOptions options;
    switch (
        request.host->ChooseUpdates(options, score.GetMusic(), version, request.file.GetName())) {
    case ImportHost::Updating::No:
        return true;
    case ImportHost::Updating::GiveUp:
        return false;
    case ImportHost::Updating::Yes:
        break;
    }
    // The host was given the options by reference, so they now hold what it chose.
    ScoreUpdater(score, version, options).Update(*request.host);
    request.isConverted = true;
    // The file on disk still has the old form, so the updated score counts as unsaved.
    score.SetModified(true);
    return true;
}

} // namespace

String VellomarImportFilter::GetExtension() const {
    return ResId(Texts::ScoreExtension);
}

String VellomarImportFilter::GetFileType() const {
    return ResId(Texts::ScoreFileCode);
}

void VellomarImportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back(ScoreFileType(0));
}

bool VellomarImportFilter::Import(ImportRequest& request) {
    const DiskFile& file = request.file;
    // Either sign is enough: a score file under another name is read, and one with the right name
    // but unreadable contents gets a message instead of being passed on in silence.
    if (!file.GetExtension().EqualsNoCase(GetExtension()) && !ScoreInFile::IsScoreFile(file))
        return true;
    try {
        ScoreInFile stream(file);
        stream.SetProgressCallback(request.progress);
        auto score = std::make_unique<Score>(stream);
        // The order matters: only a score that was read to its end is offered updates, and repairs
        // are told only of one that is kept.
        if (stream.IsReadingStopped() || !UpdateOldScore(*score, stream, request)) return true;
        if (score->HasRepairedStaves()) request.host->TellOfRepairs();
        request.result = std::move(score);
    } catch (const Exception& error) {
        request.host->ShowMessage(String(ResId(Texts::CannotOpenBecause)) + file.GetPath() + u": " +
                                  error.GetMessage());
    }
    return true;
}

String VellomarExportFilter::GetExtension() const {
    return ResId(Texts::ScoreExtension);
}

String VellomarExportFilter::GetFileType() const {
    return ResId(Texts::ScoreFileCode);
}

void VellomarExportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back(ScoreFileType(kVersion));
}

bool VellomarExportFilter::Export(const OpenScore& open, const ExportRequest& request) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point start = Clock::now();
    LogLine(u"save") << u"-- export filter - start";

    const Score& score = open.GetScore();
    ScoreOutFile stream(request.file, FormFor(score));
    score.WriteDocument(stream);
    // Closed before the clock is read again, so that the logged time covers it.
    stream.Close();

    const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start);
    LogLine(u"save") << u"-- export filter - finished " << static_cast<int>(time.count()) << u"ms";
    return true;
}

std::unique_ptr<ScoreOutMemory> VellomarExportFilter::WriteToMemory(const OpenScore& open,
                                                                    int32_t part) {
    const Score& score = open.GetScore();
    ScoreOutForm form = FormFor(score);
    form.compressesAtEnd = true;
    auto stream = std::make_unique<ScoreOutMemory>(form);
    stream->SetCurrentPartId(part);
    score.WriteDocument(*stream);
    return stream;
}

void VellomarOldVersionExportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back(ScoreFileType(3, Texts::Version3Scores));
    types.push_back(ScoreFileType(2, Texts::Version2Scores));
}

// The open score stays as it is: a copy is brought into the old form.
bool VellomarOldVersionExportFilter::Export(const OpenScore& score, const ExportRequest& request) {
    // The removed parts are left out here already, so the form of the file below needn't name
    // them.
    ScoreInStream stream(WriteToMemory(score)->Finish());
    const Score copy(stream);
    // Has to come before the writing, and take the same version as the save kind, so that contents
    // and format agree.
    PrepareForOlderVersion(copy.GetMusic(), request.version);
    ScoreOutForm form;
    form.saveKind = request.version;
    ScoreOutFile file(request.file, form);
    copy.WriteDocument(file);
    file.Close();
    return true;
}
