/*
 * Writes breaks, multirest ends and stave gaps into the bars of a score, under the edit context
 * given at construction. Several methods start from the present pages: they look up the system
 * that holds a bar and work from its first bar and its end bar, which is one past its last. A
 * change throws the pages away, so what is needed of them is gathered first and written
 * afterwards. The gap above a system is stored as the gap below the system stave, so edits of gaps
 * treat that stave much like the ones under it.
 */
#include "document/layout_editor.h"

#include "document/score.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edits/song_edits.h"
#include "score/lines/system_line.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/selection/selection_range.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <vector>

namespace {

// What may follow a bar, as bits of BarBreak.
enum : int { kSystemGoesOn = 1, kPageEnds = 4 };

// Takes one bit out of a break type. If nothing is left, the bar would have no outcome to choose
// from, so the caller names a substitute: 5 without 4 gives 1, but 4 without 4 gives 0 and
// therefore the substitute.
BarBreak Without(BarBreak type, int bit, BarBreak otherwise) {
    const int rest = static_cast<int>(type) & ~bit;
    return rest == 0 ? otherwise : static_cast<BarBreak>(rest);
}

void CopyPlaces(Item& item, const PartSelection& from, const BarEditContext& to) {
    SystemItemPositions* const places = item.GetYPositions();
    // Items without a set of places have nothing to copy.
    if (!places) return;
    item.SetDx(item.GetDx(from), to);
    // A line has a second end, with a sideways offset here and a height for each place in the loop
    // below.
    auto* const line = dynamic_cast<SystemLine*>(&item);
    if (line) line->SetRhDx(line->GetRhDx(from), to);
    for (int place = 0; place < SystemItemPositions::kPlaces; ++place) {
        // Values are read with the source's selection and written with the context of the edit, so
        // they pass from one part to the other.
        places->SetDy(item, place, places->GetDy(from, place), to);
        places->SetShown(item, place, places->IsShown(from, place), to);
        if (line) line->SetEndDy(place, line->GetEnds().GetDy(from, place), to);
    }
}

} // namespace

// The score and its music are held by reference and must outlive the editor; the edit context is a
// copy.
LayoutEditor::LayoutEditor(Score& score, const EditContext& edit)
    : score_(score), music_(score.GetMusic()), edit_(edit) {}

BarSpacing& LayoutEditor::GetBar(int index) const {
    return music_.GetScoreBar(index);
}

// --- Breaks ---

void LayoutEditor::SetBreaks(int first, int last, BarBreak type) {
    // Does nothing when last is before first, which MakeIntoSystem relies on for a range of one
    // bar.
    for (int bar = first; bar <= last; ++bar)
        GetBar(bar).SetBreakType(type, edit_);
}

// Reads from the pages of the given part what happens after a bar. If a system holds bars 5 to 8,
// its end bar is 9: bar 7 gives MiddleOfSystem, since 8 < 9, while bar 8 gives EndOfSystem, or
// EndOfPage if the page's end bar is 9 too. None also stands for a bar that is on no page.
BarBreak LayoutEditor::GetLaidOutBreak(int bar, const PartSelection& part) const {
    if (bar == music_.GetNumBars()) return BarBreak::None; // what is added goes on in its line
    const Page* const page = score_.GetPages().GetPageForBar(part, bar);
    const System* const system = page ? page->FindSystemOfBar(bar) : nullptr;
    if (!system) return BarBreak::None;
    if (bar + 1 < system->GetEndBar()) return BarBreak::MiddleOfSystem;
    return bar + 1 == page->GetEndBar() ? BarBreak::EndOfPage : BarBreak::EndOfSystem;
}

void LayoutEditor::LockBreaks(int first, int last) {
    // Found out before the first change, which throws the pages away.
    first = std::max(first - 1, 1);
    // Entries are counted from the first bar after it was moved back, so index 0 is the bar before
    // the passage, or bar 1 if there is none.
    std::vector<BarBreak> breaks;
    for (int bar = first; bar <= last; ++bar)
        breaks.push_back(GetLaidOutBreak(bar, edit_));
    // Bars with None keep the setting they have; the last bar of the score is one of them.
    for (int bar = first; bar <= last; ++bar)
        if (breaks[bar - first] != BarBreak::None)
            GetBar(bar).SetBreakType(breaks[bar - first], edit_);
}

// For bars 5 to 8, the system is made to end after bars 4 and 8, and bars 5 to 7 are held
// together.
void LayoutEditor::MakeIntoSystem(int first, int last) {
    const MusicOptions& rules = music_.GetEngravingRules();
    const auto endSystem = [&](int bar) {
        BarSpacing& spacing = GetBar(bar);
        // Clearing one bit instead of setting a fixed type keeps a choice that the bar already
        // had, such as the end of a page.
        spacing.SetBreakType(Without(spacing.GetBreakType(edit_.part, rules), kSystemGoesOn,
                                     BarBreak::EndOfSystemOrPage),
                             edit_);
    };
    if (first > 1) endSystem(first - 1);
    SetBreaks(first, last - 1, BarBreak::MiddleOfSystem);
    endSystem(last);
}

// Sets page ends around the passage and removes those inside it. System breaks inside stay: bars
// without the page bit are not written, and the others lose just that bit.
void LayoutEditor::MakeIntoPage(int first, int last) {
    const MusicOptions& rules = music_.GetEngravingRules();
    if (first > 1) GetBar(first - 1).SetBreakType(BarBreak::EndOfPage, edit_);
    for (int bar = first; bar < last; ++bar) {
        BarSpacing& spacing = GetBar(bar);
        const BarBreak type = spacing.GetBreakType(edit_.part, rules);
        if (static_cast<int>(type) & kPageEnds)
            spacing.SetBreakType(Without(type, kPageEnds, BarBreak::MiddleOrEndOfSystem), edit_);
    }
    GetBar(last).SetBreakType(BarBreak::EndOfPage, edit_);
}

void LayoutEditor::ToggleBreak(int bar, BarBreak type) {
    const Page* const page = score_.GetPages().GetPageForBar(edit_, bar);
    const System* const system = page ? page->FindSystemOfBar(bar) : nullptr;
    // In a multirest the break belongs after its last bar, since the bars within it are not drawn
    // apart. A bar that is on no page is used as it is.
    BarSpacing& spacing = GetBar(system ? system->StepLastBar(bar) : bar);
    const MusicOptions& rules = music_.GetEngravingRules();
    const BreakKind kind = spacing.GetBreakKind(edit_.part, rules);
    const bool isPage = type == BarBreak::EndOfPage;
    // True if a break of the kind asked for is there already, but comes from the automatic layout
    // or from the score instead of this part's own setting.
    const bool isFromElsewhere =
        isPage ? kind == BreakKind::AutoPage || kind == BreakKind::ScorePage
               : kind == BreakKind::AutoSystem || kind == BreakKind::ScoreSystem;
    if (!isFromElsewhere) {
        // The break is this part's own or there is none of this kind: the same type again removes
        // it, another type replaces it.
        const bool isOn = spacing.GetBreakType(edit_.part, rules) == type;
        spacing.SetBreakType(isOn ? BarBreak::None : type, edit_);
    } else if (!spacing.SuppressesAutoLayout(edit_.part)) {
        // Clearing the bar's own type would not remove a break that comes from elsewhere, so it is
        // suppressed instead.
        spacing.SetSuppressAutoLayout(true, edit_);
    } else {
        // Suppressed by an earlier call: the next one lifts that and makes the break the bar's
        // own.
        spacing.SetSuppressAutoLayout(false, edit_);
        spacing.SetBreakType(type, edit_);
    }
    EndSectionBeforeSong(music_, spacing.BarNum() + 1, edit_);
}

void LayoutEditor::SplitSystem(int bar) {
    constexpr int gap = 320;
    // The gap must not push the second half to the next line.
    const Page* const page = score_.GetPages().GetPageForBar(edit_, bar);
    const System* const system = page ? page->FindSystemOfBar(bar) : nullptr;
    // With bars 5 to 8 in the system, the end bar is 9 and bars 5 to 7 are held together; the
    // break after bar 8 stays as it was. If the bar is the last of its system, both halves are on
    // different lines anyway and nothing is held.
    if (system && bar + 1 < system->GetEndBar())
        SetBreaks(system->GetFirstBar(), system->GetEndBar() - 2, BarBreak::MiddleOfSystem);
    GetBar(bar + 1).SetLhsIndent(gap, edit_);
    // Keeps a multirest from running across the gap.
    GetBar(bar).SetEndsMultirest(true, edit_);
}

// --- Multirests ---

void LayoutEditor::ToggleMultirest(int first, int last) {
    const int before = first - 1;
    // The bars count as a group of their own when a multirest ends just before them and at their
    // last bar. For a passage from bar 1 this reads bar 0, which is not written below.
    const bool isOwnAlready =
        GetBar(before).EndsMultirest(edit_.part) && GetBar(last).EndsMultirest(edit_.part);
    if (before > 0) GetBar(before).SetEndsMultirest(!isOwnAlready, edit_);
    // An end inside the passage would divide the rest. For bars 3 to 6, the ends at 3 to 5 are
    // cleared, and those at 2 and 6 are switched on or off together.
    for (int bar = first; bar < last; ++bar)
        GetBar(bar).SetEndsMultirest(false, edit_);
    GetBar(last).SetEndsMultirest(!isOwnAlready, edit_);
}

void LayoutEditor::ToggleMultirestEnd(int bar) {
    GetBar(bar).SetEndsMultirest(!GetBar(bar).EndsMultirest(edit_.part), edit_);
}

// --- Staves ---

void LayoutEditor::CopyFromPart(int32_t source) {
    const PartSelection from(source);
    // The source's layout is read for the whole score before the edit's part is changed.
    std::vector<BarBreak> breaks; // of the bars from 1 on
    for (int bar = 1; bar <= music_.GetNumBars(); ++bar) {
        const BarBreak type = GetLaidOutBreak(bar, from);
        // Where staves are more, the page may have no room for as many lines.
        breaks.push_back(type == BarBreak::EndOfSystem ? BarBreak::EndOfSystemOrPage : type);
    }
    // None is written as well, unlike in LockBreaks, so breaks that this part had by itself do not
    // survive the copy.
    for (int bar = 1; bar <= music_.GetNumBars(); ++bar)
        GetBar(bar).SetBreakType(breaks[bar - 1], edit_);

    score_.GetScoreOptions().CopyBreakSettingsFromPart(source, edit_);
    MusicOptions& rules = music_.GetEngravingRules();
    rules.SetTacetMultiRestText(rules.GetTacetMultiRestText(source), edit_);

    for (const auto& bar : music_.GetSystemStave().Bars())
        for (Item* const item : bar->Items())
            CopyPlaces(*item, from, bar->Context(edit_));
    edit_.Changes().RedrawAllStaves();
}

void LayoutEditor::SetStaveGap(const SelectionRange& passage, Side side, int16_t gap) {
    const StaveSet staves = passage.FilteredStaves(music_, edit_);
    struct Stretch {
        StaveBase* stave; // above the gap
        int firstBar;
        int endBar;
    };
    // Found out before the first change, which throws the pages away.
    std::vector<Stretch> stretches;
    // Goes from system to system. The first one may begin before the passage and the last one may
    // reach beyond it; both are taken whole.
    for (int bar = passage.GetStartBar();
         bar <= std::min(passage.GetEndBar(), music_.GetNumBars());) {
        const Page* const page = score_.GetPages().GetPageForBar(edit_, bar);
        const System* const system = page ? page->FindSystemOfBar(bar) : nullptr;
        if (!system) break;
        // Gaps are stored with the stave above them. Over the top stave of a system that is the
        // system stave, so its gap is the distance between systems.
        StaveBase* above = &music_.GetSystemStave();
        for (const StaveLayout& stave : system->GetStaves()) { // that it shows
            if (staves.Contains(stave.index))
                stretches.push_back({side == Side::Above ? above : stave.stave,
                                     system->GetFirstBar(), system->GetEndBar()});
            // Moves on past staves outside the passage too, so that Above finds the nearest stave
            // shown, with hidden ones left out.
            above = stave.stave;
        }
        bar = system->GetEndBar();
    }
    const PartIdSet& parts = music_.GetParts().GetPartIds();
    // For the first system a plain 0 would lose the room for the title, so the default and that
    // room are written out as a size, marked as usual. Any other gap is taken as given.
    const StaveGap gapUnderTitle =
        gap == 0
            ? StaveGap(score_.GetScoreOptions().GetDefaultSystemGap(edit_) + Page::kRoomForTitle,
                       true)
            : StaveGap(gap);
    for (const Stretch& stretch : stretches) {
        for (int bar = stretch.firstBar; bar < stretch.endBar; ++bar) {
            // The title stands over the first system alone, so just bar 1 of the system stave
            // needs the larger gap.
            const bool isUnderTitle = bar == 1 && stretch.stave->IsSystemStave();
            stretch.stave->GetBarAt(bar)->ChangeGapBelowStave(
                isUnderTitle ? gapUnderTitle : StaveGap(gap), parts, edit_);
        }
    }
}

void LayoutEditor::SetDefaultSystemGap(int16_t gap) {
    KeepRoomForTitle([&] { score_.GetScoreOptions().SetDefaultSystemGap(gap, edit_); });
}

// Pages take the default gap off the one above their first system, so a gap of its own has to grow
// with the default for the system to stay where it is. Its bars are those from the first on that
// ask for the same.
void LayoutEditor::KeepRoomForTitle(const std::function<void()>& changeOptions) {
    struct OwnGap {
        Bar* bar;
        PartSelection part;
        int aboveDefault;
    };
    std::vector<OwnGap> kept;
    // An edit of the full score also looks at the parts, each of which is measured against its own
    // default.
    std::vector<int32_t> parts{edit_.part};
    if (edit_.part == kFullScore)
        for (const int32_t part : music_.GetParts().GetPartIds())
            parts.push_back(part);
    // A reference, so the same calls give the old defaults here and the new ones once
    // changeOptions has run.
    const ScoreOptions& options = score_.GetScoreOptions();
    for (const int32_t number : parts) {
        PartSelection part(number);
        part.force = true;
        const auto gapOf = [&](int bar) {
            return music_.GetSystemStave().GetBarAt(bar)->GapBelowStave().Get(part);
        };
        const StaveGap gap = music_.GetNumBars() > 0 ? gapOf(1) : StaveGap();
        // A size of 0 follows the default by itself and is left out. The run ends at the first bar
        // with a different gap.
        for (int bar = 1; gap.size > 0 && bar <= music_.GetNumBars() && gapOf(bar) == gap; ++bar)
            kept.push_back({music_.GetSystemStave().GetBarAt(bar), part,
                            gap.size - options.GetDefaultSystemGap(part)});
    }

    changeOptions();
    for (const auto& [bar, part, aboveDefault] : kept) {
        // With a default of 200 and a gap of 500, 300 is kept; a new default of 260 then gives
        // 560. The lower limit is 1 because 0 would ask for the default, and the upper one is what
        // 16 bits hold.
        const int gap = std::clamp(options.GetDefaultSystemGap(part) + aboveDefault, 1, INT16_MAX);
        // Read again, as changeOptions may have changed the bar itself. The mark for a usual gap
        // is carried over.
        const StaveGap old = bar->GapBelowStave().Get(part);
        if (gap != old.size)
            bar->SetGapBelowStave(StaveGap(gap, old.isUsual), EditContext(part, edit_));
    }
}
