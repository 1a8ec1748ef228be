/*
 * Runs an arrangement in steps that share their results through members. Load fills copied_ from
 * the clipboard, Analyse uses it up and leaves streams in the splitter, and Assign plans these
 * onto staves and has them written. ReplacesMusicAfter reads the same streams, so it makes sense
 * only between Analyse and Assign. Score, style and progress are not owned and have to outlive the
 * object.
 */
#include "arranging/arranger.h"

#include "arranging/arrange_planner.h"
#include "arranging/arrangement_writer.h"
#include "arranging/hands.h"
#include "core/progress_callback.h"
#include "document/file_clipboard.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/notes/note_rest.h"
#include "score/selection/passage_edge.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kAnalysed = 5; // percent
constexpr int kDone = 100;

struct Extent {
    int32_t start = 0;
    int32_t end = 0;
};

Extent GetExtent(const std::vector<PendingItemList>& streams) {
    if (streams.empty()) return {};
    // Begins with a real start, since 0 would win against streams that all begin later.
    Extent extent{streams.front().GetStart(), 0};
    for (const PendingItemList& stream : streams) {
        extent.start = std::min(extent.start, stream.GetStart());
        extent.end = std::max(extent.end, stream.GetEnd());
    }
    return extent;
}

bool HasNotes(const Music& music, const Stave& stave, int32_t from, int32_t to) {
    // Stops at the last bar, so the range may reach beyond the end of the score.
    for (int index = music.PositionToBar(from).bar; index <= music.GetNumBars(); ++index) {
        const int32_t start = music.GetBarStartPosition(index);
        if (start >= to) return false;
        const Bar& bar = *stave.GetBarAt(index);
        const bool isFound = std::ranges::any_of(bar.Items(), [&](const Item* item) {
            const auto* const chord = As<NoteRest>(item);
            // A note counts where it begins; one that is held into the range from before does not.
            return chord && chord->HasNotes() && start + chord->Position() >= from &&
                   start + chord->Position() < to;
        });
        if (isFound) return true;
    }
    return false;
}

} // namespace

Arranger::Arranger(Score& score, const ArrangeStyle& style, ProgressCallback* progress)
    : score_(score), style_(style), progress_(progress) {
    if (progress) progress->SetRange(0, kDone);
}

ArrangeResult Arranger::Load(const EditContext& edit) {
    if (!FileClipboard::Get().HasContents()) return ArrangeResult::NothingToArrange;
    copied_ = FileClipboard::Get().Load(score_, edit);
    return ArrangeResult::Fine;
}

ArrangeResult Arranger::Analyse() {
    if (progress_ && !progress_->SetPosition(0)) return ArrangeResult::Cancelled;
    // Has to come before the splitting, which takes its lines from the chords as they are then.
    EvenOutHands(copied_);
    // Leaves copied_ empty, so another analysis needs another Load.
    const ArrangeResult result = splitter_.Run(std::exchange(copied_, {}));
    if (progress_ && !progress_->SetPosition(kAnalysed)) return ArrangeResult::Cancelled;
    return result;
}

std::vector<int> Arranger::GetStaves(const SelectionRange& target, const EditContext& edit) const {
    std::vector<int> staves;
    // The system's stave has no player to give a line to.
    for (const int number : target.FilteredStaves(score_.GetMusic(), edit))
        if (number != Music::kSystemStaveNumber) staves.push_back(number);
    return staves;
}

bool Arranger::ReplacesMusicAfter(const SelectionRange& target, const EditContext& edit) const {
    const Music& music = score_.GetMusic();
    const auto [start, end] = GetExtent(splitter_.GetStreams());
    const int32_t behind = GetEndOfPassage(music, target);
    // Where the written music will end. Music from 512 to 2560 that is put at 1024 reaches 1024 +
    // 2560 - 512 = 3072. If that is not beyond the passage, the range to search is empty and the
    // answer is false.
    const int32_t last = music.GetBarStartPosition(target.GetStartBar()) +
                         std::max<int>(target.GetStartSr(), 0) + end - start;
    return std::ranges::any_of(GetStaves(target, edit), [&](int number) {
        return HasNotes(music, music.GetStaveAt(number), behind, last);
    });
}

ArrangeResult Arranger::Assign(const SelectionRange& target, const EditContext& edit) {
    Music& music = score_.GetMusic();
    std::vector<PendingItemList>& streams = splitter_.GetStreams();
    // The extent of no streams would be 0 to 0, which is no place to write from.
    if (streams.empty()) return ArrangeResult::NothingToArrange;
    const auto [earliest, latest] = GetExtent(streams);
    ArrangePlanner planner(music, streams, style_, progress_);
    ArrangeResult result = planner.Plan(GetStaves(target, edit));
    if (result == ArrangeResult::Fine) {
        const BarPlace start{target.GetStartBar(), target.GetStartSr()};
        ArrangementWriter writer(music, edit, start, earliest, latest);
        // Tempo signs follow only when all notes are in. After a stop there are none, though the
        // streams written so far remain.
        if (writer.Write(planner.GetAssignments(), progress_))
            writer.WriteTempo(splitter_.GetTempo());
        else
            result = ArrangeResult::Cancelled;
    }
    // Reached after a failed plan and after a stop, too.
    if (progress_) progress_->SetPosition(kDone);
    return result;
}
