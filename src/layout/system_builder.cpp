/*
 * Fills a system with steps from the plan's first bar on and adds up the widths they need. For
 * each step Build measures it, tests its room, counts it and lets the break rules narrow the
 * allowed flags; the loop ends when these no longer let the system continue or when a step is
 * refused. Counters and totals describe the steps taken so far, so the order inside the loop
 * matters. Measure also leaves the solid widths in the score's bars, where Justify picks them up.
 */
#include "layout/system_builder.h"

#include "layout/bar_questions.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/signatures/time_of_stave.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"

#include <algorithm>

namespace {

// What the user added to a gap stays as it is when the system is stretched.
int NaturalSpace(const Spacing& entry) {
    return entry.GetGapBefore() - entry.GetAddedSpace();
}

} // namespace

SystemBuilder::SystemBuilder(System& system, const SystemPlan& plan)
    : system_(system), plan_(plan), source_(system.source_), options_(source_.options),
      rules_(source_.Rules()), part_(source_.part), multirests_(source_) {}

void SystemBuilder::Build() {
    SetMargins();
    const int startWidth =
        rules_.GetPreInitClefW() + rules_.GetInitClefW() + rules_.GetPostInitsW();
    Music& music = source_.music;
    music.GetScoreBar(plan_.firstBar).EditLayout(part_.part).leadIn = startWidth;
    system_.fixedWidth_ = startWidth;
    system_.trailingEmptyBars_ = plan_.trailingEmptyBars;

    // Without SystemEnds in it, the first step is taken even if it is too wide, so a system has at
    // least one step.
    int allowed = SystemContinues;
    for (int bar = plan_.firstBar; allowed & SystemContinues;) {
        const BarSpacing& before = music.GetScoreBar(bar - 1);
        music.GetScoreBar(bar).SetFollowsMultirestEnd(
            bar > 1 && (before.EndsMultirest(kFullScore) || before.IsSectionEnd(kFullScore)));
        const SystemStep step = NextStep(bar);
        // Noted before the room is tested, so that it covers a refused step too.
        system_.triedEnd_ = step.lastBar + 1;
        StepWidth width = Measure(step);
        const int gap = GapBefore(source_, bar);
        // A gap inside the system begins a new passage: the step pays for the gap and a second
        // startWidth before its room is tested.
        if (bar != plan_.firstBar && gap != 0) {
            music.GetScoreBar(bar).EditLayout(part_.part).leadIn = startWidth;
            width.fixed += startWidth + gap;
        }
        if ((allowed & SystemEnds) && !HasRoomFor(step, width)) break;

        // A silent upbeat gives no time to turn the page.
        if (!IsRest(step))
            system_.trailingEmptyBars_ = 0;
        else if (!IsIrregular(music, step.firstBar))
            system_.trailingEmptyBars_ += step.BarCount();
        system_.steps_.push_back(step);

        BarSpacing& last = music.GetScoreBar(step.lastBar);
        const bool endsScore = step.lastBar == source_.LastBar();
        allowed = endsScore ? static_cast<int>(PageEnds) : AllowedAfter(last, source_);
        // Has to come before WantsSystemBreak, which needs this step in the count.
        CountBars(step, allowed);

        bool breaksSystem =
            !endsScore && allowed != SystemContinues && WantsSystemBreak(step, width);
        // The wish is stored even where the bar suppresses it; only the break itself is dropped.
        last.EditLayout(part_.part).autoSystemBreak = breaksSystem;
        breaksSystem = breaksSystem && !last.SuppressesAutoLayout(part_.part);
        const int weight = PageBreakWeight(step, allowed, breaksSystem);
        if (breaksSystem && allowed != PageEnds) allowed = (allowed & PageEnds) | SystemEnds;
        NotePageBreak(step, weight, allowed);
        // The next step then comes in without a test of its own; HasRoomFor has already counted
        // its width with this one.
        if (allowed == Anything && IsInRepeatSign(source_, step.lastBar)) allowed = SystemContinues;

        // Added last, because HasRoomFor and WantsSystemBreak add the step's width to the totals
        // themselves.
        system_.fixedWidth_ += width.fixed;
        system_.stretchWidth_ += width.stretch;
        bar = step.lastBar + 1;
    }

    system_.breakFlags_ = allowed;
    system_.isRebalanced_ = plan_.isRebalanced || !(allowed & SystemContinues);
    const BarSpacing& last = music.GetScoreBar(system_.GetEndBar() - 1);
    system_.endsSection_ = last.IsSectionEnd(part_.part);
    // Place leaves out the same last position, so its width must not count here either.
    if (system_.endsSection_) {
        const SpacingList& entries = last.GetSpacings(part_.part);
        system_.fixedWidth_ -= entries[entries.Count() - 1].GetGapBefore();
    }
    // Measured after the bars are chosen, so it has no say in what fits, but it leaves less width
    // to stretch them into.
    system_.cautionaryWidth_ = MeasureCautionary(system_.GetEndBar());
    system_.fixedWidth_ += system_.cautionaryWidth_;
}

bool SystemBuilder::HasRoomFor(const SystemStep& step, StepWidth width) const {
    width.stretch += WidthOfRepeatSignAfter(step.lastBar);
    // Systems of a regular number of bars are not cut short: their bars move closer together.
    const bool keepsGroup =
        options_.GetUseAutoSystemBreaks(part_) &&
        options_.GetAutoSystemBreakRule(part_) == ScoreOptions::BreakEveryNBars &&
        countedBars_ == ordinaryBars_;
    // Equal counts mean that anything was allowed after every step so far, upbeats aside. The
    // width is then not asked, and WantsSystemBreak ends the system by number.
    return keepsGroup || Fits(width);
}

void SystemBuilder::SetMargins() {
    const BarSpacing& first = source_.music.GetScoreBar(plan_.firstBar);
    const bool isLeftPage = plan_.pageNumber % 2 == 0;
    const int left = isLeftPage ? rules_.GetPageLMargin(part_) : rules_.GetRightPageLMargin(part_);
    const int right = isLeftPage ? rules_.GetPageRMargin(part_) : rules_.GetRightPageRMargin(part_);
    system_.leftX_ = left + first.GetLhsIndent(part_.part);
    system_.rightX_ = rules_.GetPageW(part_) - right - first.GetRhsIndent(part_.part);
    const int margins[] = {rules_.GetStaffLeftMarginFullNames(part_),
                           rules_.GetStaffLeftMarginShortNames(part_),
                           rules_.GetStaffLeftMarginNoNames(part_)};
    const int names = std::clamp(system_.GetNameFormat(), 0, 2);
    system_.staveLeftX_ = system_.leftX_ + margins[names];
    // Needs staveLeftX_ and rightX_ from above. On a page 7000 wide with margins of 500, no
    // indents and 700 for names, staves run from 1200 to 6500 and fitWidth_ is 5300.
    fitWidth_ = plan_.fitWidth > 0 ? plan_.fitWidth : system_.GetWidth();
}

SystemStep SystemBuilder::NextStep(int bar) const {
    return multirests_.Find(bar).value_or(SystemStep{bar, bar});
}

bool SystemBuilder::IsRest(const SystemStep& step) const {
    return step.isTacet || source_.music.GetScoreBar(step.firstBar).IsEmpty(part_.part);
}

// Leaves in every position the width that must not shrink, for Justify.
SystemBuilder::StepWidth SystemBuilder::Measure(const SystemStep& step) {
    BarSpacing& bar = source_.music.GetScoreBar(step.firstBar);
    SpacingList& entries = bar.LayoutSpacings(part_.part);
    // A flag left from an earlier layout would make Advance treat the position as outgrown.
    for (Spacing& entry : entries)
        entry.SetLayoutFlag(false);

    // Justify adds the added space of this position to the total later. Of a gap of 40 with 10
    // added, 30 is stored; Advance gets 10 + 30 back and has nothing to stretch.
    int start = NaturalSpace(entries[0]);
    if (step.firstBar == plan_.firstBar || GapBefore(source_, step.firstBar) > 0)
        start += bar.GetExtraGapAtStartOfSystem(part_.part);
    entries[0].SetX(start);

    StepWidth width{start, 0};
    if (IsRest(step))
        MeasureRest(step, width);
    else
        MeasureNotes(step, width);
    return width;
}

void SystemBuilder::MeasureRest(const SystemStep& step, StepWidth& width) {
    Music& music = source_.music;
    // What stands behind the barline comes from the step's last bar, as in Place; the other
    // positions come from its first.
    SpacingList& lastEntries = music.GetScoreBar(step.lastBar).LayoutSpacings(part_.part);
    Spacing& end = lastEntries[lastEntries.Count() - 1];
    end.SetX(NaturalSpace(end));
    width.fixed += end.GetGapBefore();
    width.stretch = source_.ExtraRestWidth(step);
    SpacingList& entries = music.GetScoreBar(step.firstBar).LayoutSpacings(part_.part);
    for (int i = 1; i < entries.Count() - 1; ++i) { // a silent upbeat can have a rest of its own
        width.fixed += entries[i].GetAddedSpace();
        width.stretch += NaturalSpace(entries[i]);
        entries[i].SetX(0);
    }
}

void SystemBuilder::MeasureNotes(const SystemStep& step, StepWidth& width) {
    SpacingList& entries = source_.music.GetScoreBar(step.firstBar).LayoutSpacings(part_.part);
    const int last = entries.Count() - 1;
    // These two don't stretch: x and the added space together make up the whole gap.
    for (const int edge : {1, last}) {
        entries[edge].SetX(NaturalSpace(entries[edge]));
        width.fixed += entries[edge].GetGapBefore();
    }
    for (int i = 2; i < last; ++i) {
        Spacing& entry = entries[i];
        const int solid = entry.GetSolidAtStart() + entry.GetSolidAtEnd();
        // A gap of 100 with 10 added and 20 solid gives 30 fixed and 70 to stretch. The limit
        // keeps the stretch from falling below 0: a gap of 25 would be fixed at 25.
        const int fixed = std::min<int>(entry.GetGapBefore(), solid + entry.GetAddedSpace());
        width.fixed += fixed;
        width.stretch += entry.GetGapBefore() - fixed;
        entry.SetX(solid);
    }
}

bool SystemBuilder::Fits(const StepWidth& width) const {
    // The scale works on what the step leaves over. Of 5000, a step of 800 leaves 4200, too little
    // for 4400 so far; a scale of 1.1 makes that 4620, and the step fits.
    const float room = (fitWidth_ - width.stretch - width.fixed) * plan_.fitScale;
    return room >= system_.GetNaturalWidth();
}

// Of the bars that have their sign in common with the bar: they stay on its line.
int SystemBuilder::WidthOfRepeatSignAfter(int bar) const {
    int width = 0;
    // If bar 7 shares its sign with bar 8, testing 7 adds all the gaps of 8.
    while (IsInRepeatSign(source_, bar)) {
        ++bar;
        for (const Spacing& entry : source_.music.GetScoreBar(bar).GetSpacings(part_.part))
            width += entry.GetGapBefore();
    }
    return width;
}

void SystemBuilder::CountBars(const SystemStep& step, int allowed) {
    // This runs once for each step, so a multirest counts as one.
    if (IsIrregular(source_.music, step.lastBar)) return;
    ++countedBars_;
    if (allowed == Anything) ++ordinaryBars_;
}

bool SystemBuilder::WantsSystemBreak(const SystemStep& step, const StepWidth& width) const {
    if (!options_.GetUseAutoSystemBreaks(part_)) return false;
    if (options_.GetAutoSystemBreakRule(part_) == ScoreOptions::BreakEveryNBars) {
        const int group = options_.GetRegularAutoSystemBreakGroupSize(part_);
        // Without the first test a system would break right after an upbeat, as 0 is a multiple of
        // any group; the second prevents a division by 0.
        return ordinaryBars_ > 0 && group > 0 && ordinaryBars_ % group == 0;
    }

    const float filled =
        static_cast<float>(system_.GetNaturalWidth() + width.fixed + width.stretch) / fitWidth_;
    // With 4000 so far, a step of 500 fills 0.9 of 5000, enough for a minimum of 0.8, but the step
    // must also suit a break.
    return filled >= options_.GetMinFullSystemForAutoSystemBreaks(part_) &&
           SuitsSystemBreak(source_, step);
}

int SystemBuilder::PageBreakWeight(const SystemStep& step, int allowed, bool breaksSystem) const {
    constexpr int none = -1;
    const int emptyBars = system_.trailingEmptyBars_;
    const bool afterRest = options_.GetAutoPageBreaksAtBarRests(part_) && emptyBars > 0 &&
                           emptyBars >= options_.GetAutoPageBreaksMinBarRests(part_);
    int weight = none;
    // Where anything is allowed, or the break is an automatic one, a page end needs a long enough
    // rest. Other permitted page ends weigh 0.
    if (allowed == Anything || ((allowed & PageEnds) && breaksSystem))
        weight = afterRest ? emptyBars : none;
    else if (allowed & PageEnds)
        weight = 0;

    if (!options_.GetAutoPageBreaksEveryPage(part_) && plan_.pageNumber % 2 == 0) weight = none;
    // Comes after the test for even pages, so a final barline counts there too.
    const bool atFinalBarline = options_.GetAutoPageBreaksAtFinalBarlines(part_) &&
                                step.lastBar < source_.LastBar() &&
                                EndsWith(source_.music, step.lastBar, BarlineType::Final);
    return atFinalBarline ? 0 : weight;
}

void SystemBuilder::NotePageBreak(const SystemStep& step, int weight, int& allowed) {
    BarSpacing& last = source_.music.GetScoreBar(step.lastBar);
    last.EditLayout(part_.part).goodPageBreak = weight >= 0;
    if (plan_.forcedEndBar != 0) {
        // With a forced end no other bar is noted; at that bar, PageEnds stops the loop in Build.
        if (step.lastBar != plan_.forcedEndBar) return;
        system_.pageBreakBar_ = plan_.forcedEndBar;
        allowed = PageEnds;
        return;
    }
    if (weight < 0) return;
    // With the preference, a rest replaces one no longer than itself, and 0 gives way only to
    // another 0. Rests of 4, 2 and 6 note the first, keep it, then take the third. Without the
    // preference the latest wins.
    const bool isBetter = !options_.GetPreferLongerRestBeforeAutoPageBreak(part_) || weight == 0 ||
                          (pageBreakWeight_ > 0 && weight >= pageBreakWeight_) ||
                          pageBreakWeight_ < 0;
    if (!isBetter) return;
    pageBreakWeight_ = weight;
    system_.pageBreakBar_ = step.lastBar;
}

int SystemBuilder::MeasureCautionary(int nextBar) const {
    if (nextBar > source_.LastBar() ||
        source_.music.GetScoreBar(nextBar - 1).IsSectionEnd(part_.part))
        return 0;
    const Bar* const bar = source_.music.GetSystemStave().GetBarAt(nextBar);
    const auto* const time = static_cast<const TimeSignature*>(
        bar->FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd));
    int width = time && time->IsDrawnBySystem() ? time->GetWidth(part_, source_.music) : 0;
    for (const Stave* const stave : source_.music.GetParts().GetPartStaves(part_.part)) {
        // The staves' own times count only if the system stave has no time signature at all, drawn
        // or not.
        const Text* const own = time ? nullptr : FindTimeOfStave(*stave->GetBarAt(nextBar));
        if (own && !own->IsHiddenIn(part_))
            width = std::max<int>(width, own->GetStyledString().Measure(part_).width);
    }
    // A width of 80 with a gap of 20 takes 120; without a sign no gap is kept either.
    return width > 0 ? width + 2 * rules_.GetGapBeforeTimeSig() : 0;
}
