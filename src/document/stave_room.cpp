#include "document/stave_room.h"

#include "document/layout_editor.h"
#include "document/score.h"
#include "document/score_data_cache.h"
#include "layout/page.h"
#include "layout/page_painter.h"
#include "layout/system.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/songs.h"
#include "score/engraving/stave_outline.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <optional>

namespace {

bool IsChosenByUser(const StaveGap& gap) {
    return gap.size != 0 && !gap.isForSigns;
}

// To whole half spaces: the next sign has room, too, when it is hardly higher.
StaveGap MakeGapForSigns(int size) {
    constexpr int step = 16;      // 1/32 spaces
    constexpr int highest = 4096; // damaged scores ask for more than a page has
    return StaveGap(std::min((size + step - 1) / step * step, highest), true);
}

// Those of songs that begin further down stand there.
bool HasTitlesAtTop(const Music& music, const Page& page) {
    for (int bar = page.GetFirstBar(); bar < page.GetEndBar(); ++bar) {
        if (!HasTitles(music, bar)) continue;
        const System& system = *page.FindSystemOfBar(bar);
        if (system.GetFirstBar() != bar || !page.HasTitlesOver(system)) return true;
    }
    return false;
}

class RoomMaker {
public:
    RoomMaker(Score& score, const EditContext& edit)
        : score_(score), music_(score.GetMusic()), edit_(edit), times_(score), painter_(edit, 0) {
        painter_.AttachMusic(&music_);
        painter_.SetTimes(&times_);
    }

    void MakeRoom(int firstBar, int lastBar);
    void MakeRoomEverywhere();

private:
    struct Measured {
        const System* system = nullptr;
        bool hasTitles = false; // of a song that begins further down its page
        std::vector<StaveOutline> staves;
    };
    // The last stave of the system above, which can be on the page before.
    struct UpperStave {
        StaveOutline outline;
        int gapBelow = 0;
    };
    int FindLastBarInNeed(const LayoutSource& source) const;
    Measured Measure(const Page& page, const System& system);
    std::optional<UpperStave> MeasureBefore(const Page& page, int firstBar);
    bool MakeRoomOn(const Page& page, int firstBar, int lastBar, std::optional<UpperStave>& above);
    void WidenStaves(const Measured& measured, int firstBar, int lastBar);
    void WidenSystem(const UpperStave& above, const Measured& below);
    void KeepOffTitles(const StaveOutline& titles, const Measured& first);
    void Widen(const StaveBase& stave, int bar, int gap, int usual);
    template <typename Visit>
    void VisitSteps(const System& system, Visit visit) const;

    Score& score_;
    Music& music_;
    const EditContext& edit_;
    ScoreDataCache times_; // worked out where the score shows some
    MusicPainter painter_;
};

// With the places where its bars begin and end.
template <typename Visit>
void RoomMaker::VisitSteps(const System& system, Visit visit) const {
    const auto& steps = system.GetSteps();
    for (size_t i = 0; i < steps.size(); ++i) {
        const auto startOf = [&](size_t step) {
            return music_.GetScoreBar(steps[step].firstBar).GetLayout(edit_.part).x;
        };
        visit(steps[i].firstBar, i == 0 ? system.GetLeftX() : startOf(i),
              i + 1 < steps.size() ? startOf(i + 1) : system.GetRightX());
    }
}

void RoomMaker::Widen(const StaveBase& stave, int bar, int gap, int usual) {
    Bar& place = *stave.GetBarAt(bar);
    const StaveGap own = place.GapBelowStave().Get(edit_);
    if (gap <= (own.size == 0 ? usual : own.size) || IsChosenByUser(own)) return;
    const StaveGap wider = MakeGapForSigns(gap);
    // Parts share the room under their staves with the score. Their systems are others.
    if (stave.IsSystemStave())
        place.ChangeGapBelowStave(wider, music_.GetParts().GetPartIds(), edit_);
    else
        place.SetGapBelowStave(wider, edit_);
}

void RoomMaker::WidenStaves(const Measured& measured, int firstBar, int lastBar) {
    const int usual = score_.GetScoreOptions().GetDefaultStaveGap(edit_);
    const auto& staves = measured.system->GetStaves();
    for (size_t i = 0; i + 1 < staves.size(); ++i)
        VisitSteps(*measured.system, [&](int bar, int left, int right) {
            if (bar < firstBar || bar > lastBar) return;
            Widen(*staves[i].stave, bar,
                  FindStaveDistance(measured.staves[i], measured.staves[i + 1], left, right),
                  usual);
        });
}

void RoomMaker::WidenSystem(const UpperStave& above, const Measured& below) {
    const int usual = score_.GetScoreOptions().GetDefaultSystemGap(edit_);
    const int firstBar = below.system->GetFirstBar();
    if (below.hasTitles) {
        const int distance = FindStaveDistance(above.outline, below.staves.front(),
                                               below.system->GetLeftX(), below.system->GetRightX());
        return Widen(
            music_.GetSystemStave(), firstBar,
            std::max(distance + Page::kBetweenSongs - above.gapBelow, usual + Page::kRoomForTitle),
            usual);
    }
    VisitSteps(*below.system, [&](int bar, int left, int right) {
        const int distance = FindStaveDistance(above.outline, below.staves.front(), left, right);
        Widen(music_.GetSystemStave(), bar, distance - above.gapBelow, usual);
    });
}

// The first system of a song has a room of its own under the title. It grows when a sign would
// touch that.
void RoomMaker::KeepOffTitles(const StaveOutline& titles, const Measured& first) {
    constexpr int tolerance = 16;
    constexpr int belowLargeLetters = 24; // more than between staves
    Bar& bar = *music_.GetSystemStave().GetBarAt(first.system->GetFirstBar());
    const StaveOutline& stave = first.staves.front();
    const int missing = FindStaveDistance(titles, stave, 0, first.system->GetRightX()) +
                        belowLargeLetters - (titles.GetStaveMiddle() - stave.GetStaveMiddle());
    const ScoreOptions& options = score_.GetScoreOptions();
    const int room = options.GetDefaultSystemGap(edit_) + Page::kRoomForTitle;
    const StaveGap own = bar.GapBelowStave().Get(edit_);
    if (bar.GetIndex() > 1 && own.size == 0) // as where it was moved to
        return bar.SetGapBelowStave(
            MakeGapForSigns(std::max(first.system->GetSystemGap() + missing, room)), edit_);
    if (missing <= tolerance || (own.size != room && IsChosenByUser(own))) return;
    constexpr int farthest = 256;
    const int gap = first.system->GetSystemGap() + std::min(missing, farthest);
    bar.SetGapBelowStave(MakeGapForSigns(gap), edit_);
}

RoomMaker::Measured RoomMaker::Measure(const Page& page, const System& system) {
    return {&system, page.HasTitlesOver(system), PagePainter(page, painter_).MeasureSystem(system)};
}

// Pages of one system each keep them apart.
static bool CanMoveToNextPage(const Page& page) {
    return page.GetSystemCount() > 1;
}

std::optional<RoomMaker::UpperStave> RoomMaker::MeasureBefore(const Page& page, int firstBar) {
    const int bar = page.FindSystemOfBar(firstBar)->GetFirstBar() - 1;
    if (!page.Contains(bar) && !CanMoveToNextPage(page)) return std::nullopt;
    const Page* const before = score_.GetPages().GetPageForBar(edit_, bar);
    if (!before) return std::nullopt;
    const System& system = *before->FindSystemOfBar(bar);
    return UpperStave{Measure(*before, system).staves.back(), system.GetStaves().back().gapBelow};
}

// The first system of a page keeps clear of the one before, too: it moves down when that one comes
// to its page. False when the last bar has been reached.
bool RoomMaker::MakeRoomOn(const Page& page, int firstBar, int lastBar,
                           std::optional<UpperStave>& above) {
    const int first = page.IndexOfSystem(*page.FindSystemOfBar(firstBar));
    for (int i = first; i < page.GetSystemCount(); ++i) {
        Measured measured = Measure(page, page.GetSystem(i));
        const int bar = measured.system->GetFirstBar();
        const bool isUnderTitles = bar == 1 || (i == 0 && HasTitlesAtTop(music_, page));
        if (above && !isUnderTitles) WidenSystem(*above, measured);
        if (isUnderTitles && !measured.staves.empty())
            KeepOffTitles(
                PagePainter(page, painter_).MeasureTitles(measured.staves.front().GetStaveTop()),
                measured);
        if (bar > lastBar) return false; // it only had to keep clear of the last one
        WidenStaves(measured, firstBar, lastBar);
        above = UpperStave{std::move(measured.staves.back()),
                           measured.system->GetStaves().back().gapBelow};
    }
    if (!CanMoveToNextPage(page)) above.reset();
    return above || page.GetEndBar() <= lastBar;
}

void RoomMaker::MakeRoom(int firstBar, int lastBar) {
    const Page* page = score_.GetPages().GetPageForBar(edit_, firstBar);
    if (!page) return;
    std::optional<UpperStave> above = MeasureBefore(*page, firstBar);
    for (int bar = firstBar; page && MakeRoomOn(*page, bar, lastBar, above);) {
        bar = page->GetEndBar();
        page = score_.GetPages().GetPageForBar(edit_, bar);
    }
}

// Lines of a single stave keep apart by themselves in parts: only titles need room there.
int RoomMaker::FindLastBarInNeed(const LayoutSource& source) const {
    int bar = music_.GetNumBars();
    if (Page::KeepsSystemsApart(source) && music_.GetParts().GetPartStaves(edit_.part).size() == 1)
        while (bar > 1 && !HasTitles(music_, bar))
            --bar;
    return bar;
}

// Its pages will be others then, so that these are kept by nobody.
void RoomMaker::MakeRoomEverywhere() {
    if (music_.GetNumStaves() == 0) return;
    const LayoutSource source{music_, score_.GetScoreOptions(), edit_};
    const int lastBar = FindLastBarInNeed(source);
    int number = source.options.GetFirstPageNumber(edit_);
    std::optional<UpperStave> above;
    for (int bar = 1; bar <= lastBar; ++number) {
        const Page page(source, bar, number, Page::Use::Measured);
        MakeRoomOn(page, bar, page.GetEndBar() - 1, above);
        bar = page.GetEndBar();
    }
}

} // namespace

void MakeRoomInNewPart(Score& score, const EditContext& edit) {
    Music& music = score.GetMusic();
    EditContext own(edit);
    own.force = true;
    for (int bar = 2; bar <= music.GetNumBars(); ++bar) { // the first has its room under the title
        if (music.GetScoreBar(bar - 1).IsSectionEnd(edit.part)) continue; // as songs of an edition
        Bar& place = *music.GetSystemStave().GetBarAt(bar);
        if (place.GapBelowStave().Get(edit).isForSigns) place.SetGapBelowStave(0, own);
    }
    MakeStaveRoomEverywhere(score, edit);
}

void MakeStaveRoomEverywhere(Score& score, const EditContext& edit) {
    RoomMaker(score, edit).MakeRoomEverywhere();
    score.GetPages().Forget(edit); // any that are there already
}

void MakeStaveRoom(Score& score, int firstBar, int lastBar, const EditContext& edit) {
    RoomMaker(score, edit).MakeRoom(std::max(firstBar, 1), lastBar);
}
