/*
 * Appends the music of a chosen score file to an open score as one named edit. AskForScore gets
 * the file, and Append reads it once to compare staves and instruments with those here, then a
 * second time with the part numbers translated by MatchParts. The append does not begin until the
 * stave counts agree and the user has accepted differing instruments.
 */
#include "app/files/score_appender.h"

#include "app/files/file_chooser.h"
#include "app/mainwindow/dialog_owner.h"
#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "document/score.h"
#include "document/score_file.h"
#include "gui/cursor.h"
#include "gui/dialogs/progress_dialog.h"
#include "score/edits/score_append.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave.h"
#include "score/stream/score_stream_errors.h"
#include "score/undo/edit_history.h"
#include "texts/commands.h"
#include "texts/document.h"
#include "texts/editing.h"
#include "texts/files.h"
#include "view/score_view.h"

#include <algorithm>
#include <exception>

namespace {

std::vector<int> GetStaveNumbers(const Music& music, int32_t part) {
    std::vector<int> numbers;
    // The order counts, since MatchParts compares the lists element by element.
    for (const Stave* stave : music.GetParts().GetPartStaves(part))
        numbers.push_back(music.GetStaveNumber(*stave));
    return numbers;
}

// Parts of the same staves are the same part.
ScoreInStream::PartIdMap MatchParts(const Music& music, const Music& other) {
    ScoreInStream::PartIdMap matches;
    for (int32_t part : music.GetParts().GetPartIds()) {
        if (part == kFullScore) continue;
        for (int32_t candidate : other.GetParts().GetPartIds()) {
            // A part of the file that already has a partner is passed over, so two parts here
            // cannot share it.
            const auto isCandidate = [&](const auto& match) { return match.first == candidate; };
            if (candidate == kFullScore || std::ranges::any_of(matches, isCandidate) ||
                GetStaveNumbers(music, part) != GetStaveNumbers(other, candidate))
                continue;
            // The file's number comes first, then the one here: if part 3 here and part 5 in the
            // file both have staves 0 and 1, the pair is 5, 3.
            matches.emplace_back(candidate, part);
            break;
        }
    }
    return matches;
}

} // namespace

void ScoreAppender::AskForScore(ScoreView& view) {
    const FileDialogTypeList types{{ResId(Texts::ScoreFiles).GetString(),
                                    {ResId(Texts::ScoreExtension)},
                                    {ResId(Texts::ScoreFileCode)},
                                    true,
                                    false}};
    const std::vector<DiskFile> chosen =
        chooser_.AskForFiles(ResId(Texts::ChooseScoreToAppend).GetString(), types);
    if (!chosen.empty()) Append(view, chosen.front());
}

// The values of parts come under the numbers that the parts have here, which only the file tells:
// so it is read twice.
void ScoreAppender::Append(ScoreView& view, const DiskFile& file) {
    Music& music = view.GetMusic();
    if (file.Exists() && !ScoreInFile::IsScoreFile(file))
        return dialogs_.ShowMessage(String(ResId(Texts::OnlyScoresCanBeAppended), file.GetName()));
    try {
        ScoreInFile firstStream(file);
        const Score first(firstStream);
        const int staves = first.GetMusic().GetNumStaves();
        // Equal counts are also what lets AskAboutInstruments use one stave index for both scores.
        if (staves != music.GetNumStaves())
            return dialogs_.ShowMessage(String(ResId(Texts::ScoresDifferInStaves), String(staves),
                                               String(music.GetNumStaves())));
        if (!AskAboutInstruments(view, first)) return;

        const BusyCursor busy;
        // Opened after the question, so a refusal leaves no edit behind.
        const ScopedEdit edit(music, ResId(Texts::AppendScore).GetString());
        try {
            const ScoreInStream::PartIdMap parts = MatchParts(music, first.GetMusic());
            ScoreInFile stream(file);
            // Has to be set before the score is read from the stream, which gets a pointer: the
            // map must exist until then.
            stream.SetPartIdMap(&parts);
            const Score other(stream);
            ProgressDialog progress(&dialogs_.GetDialogParent(), ResId(Texts::AppendScore),
                                    ProgressDialog::Cancelling::No);
            AppendScore(music, other.GetMusic(), edit, &progress);
        } catch (const std::exception&) {
            // Takes back a half-done append before the error travels on to the outer handlers,
            // which tell the user.
            music.GetHistory().TakeBackEdit();
            throw;
        }
    } catch (const ScoreInException& error) {
        // These errors carry a text for the user; others get the general message with the file's
        // name.
        ReportException(error);
        dialogs_.ShowMessage(error.GetMessage());
    } catch (const std::exception& error) {
        ReportException(error);
        dialogs_.ShowMessage(ResId(Texts::CannotOpenFile).GetString() + file.GetName());
    }
}

bool ScoreAppender::AskAboutInstruments(const ScoreView& view, const Score& other) {
    const auto nameOf = [&](const Music& music, int stave) {
        const Instrument* const instrument = music.GetStaveAt(stave).GetInstrument();
        // A stave without an instrument counts as having an empty name, so two such staves agree.
        return instrument ? instrument->GetNameText(Instrument::FullName, view.GetPart())
                                .GetPlainText(view.GetPart())
                          : String();
    };
    String differences;
    for (int i = 0; i < view.GetMusic().GetNumStaves(); ++i) {
        const String here = nameOf(view.GetMusic(), i);
        const String there = nameOf(other.GetMusic(), i);
        if (here == there) continue;
        // Staves are counted from 1 for the user: a difference at index 0 is listed as 1.
        differences += u"\n" + String(i + 1) + u": " +
                       String(ResId(Texts::InstrumentsHereAndThere), here, there);
    }
    return differences.IsEmpty() ||
           dialogs_.AskYesNo(ResId(Texts::ScoresDifferInInstruments).GetString() + differences +
                             ResId(Texts::AppendAnyway).GetString());
}
