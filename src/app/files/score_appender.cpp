#include "app/files/score_appender.h"

#include "app/files/file_chooser.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "document/score.h"
#include "document/score_file.h"
#include "gui/cursor.h"
#include "score/edits/score_append.h"
#include "score/instruments/instrument.h"
#include "score/instruments/matched_staves.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/score_options.h"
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
            const auto isCandidate = [&](const auto& match) { return match.first == candidate; };
            if (candidate == kFullScore || std::ranges::any_of(matches, isCandidate) ||
                GetStaveNumbers(music, part) != GetStaveNumbers(other, candidate))
                continue;
            matches.emplace_back(candidate, part);
            break;
        }
    }
    return matches;
}

// Pages that were full before stay as full.
void KeepFullPages(ScoreOptions& options, const ScoreOptions& others, const EditContext& edit) {
    const float theirs = others.GetContractSystemSpacingsFactor(PartSelection());
    if (theirs < options.GetContractSystemSpacingsFactor(PartSelection()))
        options.SetContractSystemSpacingsFactor(theirs, edit);
}

} // namespace

void ScoreAppender::AskForScore(ScoreView& view) {
    const FileDialogTypeList types{{ResId(Texts::ScoreFiles).GetString(),
                                    {ResId(Texts::ScoreExtension)},
                                    {ResId(Texts::ScoreFileCode)},
                                    true,
                                    false}};
    for (const DiskFile& file :
         chooser_.AskForFiles(ResId(Texts::ChooseScoresToAppend).GetString(), types))
        Append(view, file);
}

// The values of parts come under the numbers that the parts have here, which only the file tells:
// so it is read twice.
void ScoreAppender::Append(ScoreView& view, const DiskFile& file) {
    Music& music = view.GetMusic();
    if (file.Exists() && !ScoreInFile::IsScoreFile(file))
        return window_.ShowMessage(String(ResId(Texts::OnlyScoresCanBeAppended), file.GetName()));
    try {
        ScoreInFile firstStream(file);
        const Score first(firstStream);
        const PlayerDifferences players = ComparePlayers(music, first.GetMusic());
        const bool hasOtherPlayers = !players.missing.empty() || !players.further.empty();
        const bool hasOtherCount = first.GetMusic().GetNumStaves() != music.GetNumStaves();
        const bool needsMatch =
            hasOtherCount || (players.canBeMatched && players.isOtherOrder && !hasOtherPlayers);
        if (needsMatch ? !MayMatch(view, first, players) : !AskAboutInstruments(view, first))
            return;

        const BusyCursor busy;
        const ScopedEdit edit(music, ResId(Texts::AppendScore).GetString());
        try {
            if (needsMatch) {
                AddPlayers(music, players.missing, edit);
                ArrangeStavesLike(music, first.GetMusic());
            }
            const ScoreInStream::PartIdMap parts = MatchParts(music, first.GetMusic());
            ScoreInFile stream(file);
            stream.SetPartIdMap(&parts);
            const Score other(stream);
            if (needsMatch) ArrangeStavesLike(music, other.GetMusic());
            AppendScore(music, other.GetMusic(), edit);
            KeepFullPages(view.GetScore().GetScoreOptions(), other.GetScoreOptions(), edit);
        } catch (const std::exception&) {
            music.GetHistory().TakeBackEdit();
            throw;
        }
    } catch (const ScoreInException& error) {
        ReportException(error);
        window_.ShowMessage(error.GetMessage());
    } catch (const std::exception& error) {
        ReportException(error);
        window_.ShowMessage(ResId(Texts::CannotOpenFile).GetString() + file.GetName());
    }
}

// Whether the scores may get the players of each other.
bool ScoreAppender::MayMatch(const ScoreView& view, const Score& other,
                             const PlayerDifferences& players) {
    if (!players.canBeMatched) {
        window_.ShowMessage(String(ResId(Texts::ScoresDifferInStaves),
                                   String(other.GetMusic().GetNumStaves()),
                                   String(view.GetMusic().GetNumStaves())));
        return false;
    }
    String question;
    const auto add = [&](int text, const std::vector<const Instrument*>& list) {
        if (list.empty()) return;
        String names;
        for (const Instrument* const player : list)
            names += (names.IsEmpty() ? u""_s : u", "_s) +
                     InstrumentDisplayName(player, view.GetPart(), -1,
                                           player->GetDefaultInstrumentName(), -1, false);
        question += String(ResId(text), names) + u"\n\n";
    };
    add(Texts::PlayersOfOtherScore, players.missing);
    add(Texts::PlayersOfThisScore, players.further);
    return question.IsEmpty() ||
           window_.AskYesNo(question + ResId(Texts::AppendWithRests).GetString());
}

bool ScoreAppender::AskAboutInstruments(const ScoreView& view, const Score& other) {
    const auto nameOf = [&](const Music& music, int stave) {
        const Instrument* const instrument = music.GetStaveAt(stave).GetInstrument();
        return instrument ? instrument->GetNameText(Instrument::FullName, view.GetPart())
                                .GetPlainText(view.GetPart())
                          : String();
    };
    String differences;
    for (int i = 0; i < view.GetMusic().GetNumStaves(); ++i) {
        const String here = nameOf(view.GetMusic(), i);
        const String there = nameOf(other.GetMusic(), i);
        if (here == there) continue;
        differences += u"\n" + String(i + 1) + u": " +
                       String(ResId(Texts::InstrumentsHereAndThere), here, there);
    }
    return differences.IsEmpty() ||
           window_.AskYesNo(ResId(Texts::ScoresDifferInInstruments).GetString() + differences +
                            ResId(Texts::AppendAnyway).GetString());
}
