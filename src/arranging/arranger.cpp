#include "arranging/arranger.h"

#include "arranging/arrange_planner.h"
#include "arranging/arrangement_writer.h"
#include "core/progress_callback.h"
#include "document/file_clipboard.h"
#include "document/score.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kAnalysed = 5; // percent
constexpr int kDone = 100;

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
    const ArrangeResult result = splitter_.Run(std::exchange(copied_, {}));
    if (progress_ && !progress_->SetPosition(kAnalysed)) return ArrangeResult::Cancelled;
    return result;
}

ArrangeResult Arranger::Assign(const SelectionRange& target, const EditContext& edit) {
    Music& music = score_.GetMusic();
    std::vector<PendingItemList>& streams = splitter_.GetStreams();
    if (streams.empty()) return ArrangeResult::NothingToArrange;
    std::vector<int> staves;
    for (const int number : target.FilteredStaves(music, edit))
        if (number != Music::kSystemStaveNumber) staves.push_back(number);

    int32_t earliest = streams.front().GetStart();
    int32_t latest = 0;
    for (const PendingItemList& stream : streams) {
        earliest = std::min(earliest, stream.GetStart());
        latest = std::max(latest, stream.GetEnd());
    }
    ArrangePlanner planner(music, streams, style_, progress_);
    ArrangeResult result = planner.Plan(staves);
    if (result == ArrangeResult::Fine) {
        const BarPlace start{target.GetStartBar(), target.GetStartSr()};
        ArrangementWriter writer(music, edit, start, earliest, latest);
        if (!writer.Write(planner.GetAssignments(), progress_)) result = ArrangeResult::Cancelled;
    }
    if (progress_) progress_->SetPosition(kDone);
    return result;
}
