#include "layout/page.h"

#include "layout/bar_questions.h"
#include "layout/measured_lines.h"
#include "layout/page_painter.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/songs.h"
#include "score/engraving/stave_outline.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave.h"
#include "score/text/footnotes.h"
#include "score/text/text_item.h"
#include "score/text/text_style_change.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kStaveHeight = 128;
constexpr int kNearPageTexts = 16; // so much nearer than usual, lines stay where they are

// How systems keep apart in parts, whose staves share the gaps below them with the score, where the
// next stave is another one. An extracted part is a score by now: it has kept its automatic breaks.
bool IsLikePart(const LayoutSource& source) {
    const ScoreOptions& options = source.options;
    return source.part.part != kFullScore ||
           (options.GetUseAutoSystemBreaks(source.part) &&
            options.GetAutoSystemBreakRule(source.part) == ScoreOptions::BreakAtEvents);
}

} // namespace

Page::Page(const LayoutSource& source, int firstBar, int pageNumber, Heights when)
    : source_(source), firstBar_(firstBar), triedEnd_(firstBar + 1), pageNumber_(pageNumber) {
    static int64_t pagesMade = 0;
    id_ = ++pagesMade;
    if (firstBar == 0) return;
    Fill();
    if (when == Heights::Now) Place();
}

Page::~Page() = default;

void Page::Place() {
    if (isPlaced_ || firstBar_ == 0) return;
    isPlaced_ = true;
    MeasureLines();
    JustifyVertically(GetHeightLeft());
}

int Page::IndexOfSystem(const System& system) const {
    for (int i = 0; i < GetSystemCount(); ++i)
        if (systems_[i].get() == &system) return i;
    return -1;
}

const System* Page::FindSystemOfBar(int bar) const {
    const auto after = std::upper_bound(systems_.begin(), systems_.end(), bar,
                                        [](int number, const std::unique_ptr<System>& system) {
                                            return number < system->GetFirstBar();
                                        });
    if (after == systems_.begin() || !(*std::prev(after))->Contains(bar)) return nullptr;
    return std::prev(after)->get();
}

bool Page::IsBehindBreak(const System& system) const {
    const int first = system.GetFirstBar();
    return first > firstBar_ &&
           !(AllowedAfter(source_.music.GetScoreBar(first - 1), source_) & SystemContinues);
}

bool Page::HasTitlesOver(const System& system) const {
    return system.GetStaveCount() > 0 && HasTitles(source_.music, system.GetFirstBar()) &&
           IsBehindBreak(system);
}

int Page::GetTitleTop(const System& system) const {
    return system.GetStaves().front().y + kStaveHeight / 2 + kRoomForTitle +
           source_.options.GetAboveTopStaveGap(source_.part);
}

int Page::GetUsableHeight(const LayoutSource& source) {
    const MusicOptions& rules = source.Rules();
    const ScoreOptions& options = source.options;
    const PartSelection& part = source.part;
    return rules.GetPageH(part) - options.GetAboveTopStaveGap(part) -
           options.GetBelowBottomStaveGap(part) - rules.GetPageTMargin(part) -
           rules.GetPageBMargin(part) - kStaveHeight;
}

void Page::AddSystem(const SystemPlan& plan) {
    systems_.push_back(std::make_unique<System>(source_, plan));
    triedEnd_ = std::max(triedEnd_, systems_.back()->GetTriedEnd());
}

SystemPlan Page::PlanNextSystem() const {
    const float noteFactor = source_.options.GetContractNoteSpacingsFactor(source_.part);
    SystemPlan plan;
    plan.firstBar = systems_.empty() ? firstBar_ : systems_.back()->GetEndBar();
    plan.trailingEmptyBars = systems_.empty() ? 0 : systems_.back()->GetTrailingEmptyBars();
    plan.pageNumber = pageNumber_;
    plan.fitScale = noteFactor > 0 ? 1 / noteFactor : 1;
    return plan;
}

// Takes systems until the page is full or a break comes.
void Page::Fill() {
    const ScoreOptions& options = source_.options;
    const PartSelection& part = source_.part;
    const int fullHeight =
        GetUsableHeight(source_) + options.GetDefaultStaveGap(part) + kStaveHeight;
    const float systemFactor = options.GetContractSystemSpacingsFactor(part);
    const float leastHeight = systemFactor > 0 ? fullHeight - fullHeight / systemFactor : 0;
    int forcedEndBar = 0;
    std::vector<int> breakBars;
    for (;;) {
        SystemPlan plan = PlanNextSystem();
        plan.forcedEndBar = forcedEndBar;
        AddSystem(plan);
        ShareBarsOfLastLines(forcedEndBar);

        System& added = *systems_.back();
        const System* const above =
            systems_.size() > 1 ? systems_[systems_.size() - 2].get() : nullptr;
        added.ChooseStaves();
        ChooseSystemGap(above, added);
        if (!above) roomAbove_ = 0;
        const int height = above ? above->GetRemainingHeight() : fullHeight;
        added.SetRemainingHeight(height - added.GetHeight() - GetFootnoteRoom(added));
        bool isFull = !(added.GetBreakFlags() & (SystemContinues | SystemEnds));
        if (above && (above->GetBreakFlags() & PageEnds) && !HasHeightLeft(leastHeight)) {
            systems_.pop_back();
            isFull = true;
        }
        if (!isFull) continue;
        if (!options.GetUseAutoPageBreaks(part)) break;
        MeasureLines();
        if (!ChooseEarlierEnd(fullHeight, breakBars, forcedEndBar)) break;
    }
    for (const auto& system : systems_)
        system->Justify();
    MarkPageBreaks(breakBars);
}

// Heights count with the usual room under the last stave. One that has less stands no lower.
int Page::GetMissingBelow(const System& system) const {
    return std::max(
        source_.options.GetDefaultStaveGap(source_.part) - system.GetStaves().back().gapBelow, 0);
}

int Page::GetHeightLeft() const {
    return systems_.back()->GetRemainingHeight() - GetMissingBelow(*systems_.back());
}

// Lines need more than their usual distances, never less: where those are too much for the page,
// nothing has to be measured.
bool Page::HasHeightLeft(float least) {
    if (GetHeightLeft() < least) return false;
    MeasureLines();
    return GetHeightLeft() >= least;
}

// The footnotes of all systems stand under the last one.
int Page::GetFootnoteRoom(const System& system) const {
    const auto heightBefore = [&](int bar) {
        return GetFootnoteHeight(source_.music, source_.part, firstBar_, bar - 1);
    };
    return heightBefore(system.GetEndBar()) - heightBefore(system.GetFirstBar());
}

// A system that ends at a break may be nearly empty, after one that was full. Both go, and one that
// takes its share of their bars begins anew.
void Page::ShareBarsOfLastLines(int forcedEndBar) {
    if (systems_.size() < 2) return;
    const System& last = *systems_.back();
    const System& above = *systems_[systems_.size() - 2];
    if ((last.GetBreakFlags() & SystemContinues) || above.IsRebalanced()) return;
    const int width = above.GetWidth();
    const int fitWidth = above.GetWantedWidth() + last.GetWantedWidth();
    const float share = static_cast<float>(width) / static_cast<float>(width + last.GetWidth());
    systems_.resize(systems_.size() - 2);
    SystemPlan plan = PlanNextSystem();
    plan.forcedEndBar = forcedEndBar;
    plan.fitScale = share;
    plan.fitWidth = fitWidth;
    plan.isRebalanced = true;
    AddSystem(plan);
}

// Those that are new. What they need beyond their usual distances is taken from the height that is
// left under them.
void Page::MeasureLines() {
    for (int i = 0; i < GetSystemCount(); ++i) {
        System& system = *systems_[i];
        if (system.IsMeasured()) continue;
        const int usual = system.GetHeight();
        Measure(system);
        if (i > 0) {
            MoveBelow(*systems_[i - 1], system);
        } else {
            PlaceStaves(0, 0);
            roomAbove_ = FindRoomAbove(system);
        }
        const int taken = system.GetHeight() - usual + (i > 0 ? 0 : roomAbove_);
        for (int j = i; j < GetSystemCount(); ++j)
            systems_[j]->SetRemainingHeight(systems_[j]->GetRemainingHeight() - taken);
    }
}

void Page::Measure(System& system) {
    system.Justify();
    std::shared_ptr<const LineRoom> room = source_.lines ? source_.lines->Find(system) : nullptr;
    if (!room) {
        MusicPainter painter(source_.part, 0);
        painter.AttachMusic(&source_.music);
        painter.SetTimes(source_.times);
        room = PagePainter(*this, painter).MeasureRoom(system);
        if (source_.lines) source_.lines->Add(system, room);
    }
    system.TakeRoom(std::move(room));
}

// They stand at the top of the page, unless a break before them takes them further down.
bool Page::IsUnderTitles() const {
    const Music& music = source_.music;
    int bar = firstBar_;
    if (bar == 1) return true; // where they can come
    while (!HasTitles(music, bar)) {
        if (bar == music.GetNumBars()) return false;
        if (!(AllowedAfter(music.GetScoreBar(bar), source_) & SystemContinues)) return false;
        ++bar;
    }
    return true;
}

bool Page::IsDistanceChosen(const System& above, const System& system) const {
    return system.IsGapChosen() || (above.GetStaves().back().isGapChosen && !IsLikePart(source_));
}

// The usual one, unless the user chose another. Above the first system, it is that below titles, or
// the usual one: what another system needed above it doesn't count.
void Page::ChooseSystemGap(const System* above, System& system) {
    const ScoreOptions& options = source_.options;
    const PartSelection& part = source_.part;
    if (!above) {
        if (!system.IsGapChosen() && !IsUnderTitles())
            system.SetSystemGap(options.GetDefaultSystemGap(part));
        return;
    }
    if (IsDistanceChosen(*above, system)) return;
    int gap = system.GetSystemGap();
    if (IsLikePart(source_))
        gap = options.GetDefaultStaveGap(part) + options.GetDefaultSystemGap(part) -
              above->GetStaves().back().gapBelow;
    else if (HasTitlesOver(system))
        gap = std::max(gap, options.GetDefaultSystemGap(part) + kRoomForTitle);
    system.SetSystemGap(std::max(gap, 1));
}

// As far as what stands between them needs, unless the user chose the distance.
void Page::MoveBelow(const System& above, System& system) {
    if (IsDistanceChosen(above, system)) return;
    const int needed = FindNeededDistance(above, system) - above.GetStaves().back().gapBelow;
    system.SetSystemGap(std::max(system.GetSystemGap(), needed));
}

int Page::FindNeededDistance(const System& above, const System& system) const {
    const StaveOutline& lower = above.GetRoom().bottom;
    const StaveOutline& upper = system.GetRoom().top;
    const int left = system.GetLeftX();
    const int right = system.GetRightX();
    if (!HasTitlesOver(system)) {
        // Older files name gaps that let rehearsal marks stand beside what hangs from the line
        // above.
        const bool isInFile = system.HasStoredGap() && !IsLikePart(source_);
        return isInFile ? FindStaveDistance(lower, upper, left, right)
                        : FindLineDistance(lower, upper, left, right);
    }
    MusicPainter painter(source_.part, 0);
    painter.AttachMusic(&source_.music);
    const StaveOutline withTitles = PagePainter(*this, painter).MeasureTitlesOver(system);
    return FindLineDistance(lower, withTitles, left, right) + kBetweenSongs;
}

// Looks for a place where the page turns better: after a long rest, for example. When there is one,
// the systems from there on go, and the page is to end there.
bool Page::ChooseEarlierEnd(int fullHeight, std::vector<int>& breakBars, int& forcedEndBar) {
    const PartSelection& part = source_.part;
    const float mostEmpty = (1 - source_.options.GetAutoPageBreaksMinPageFull(part)) * fullHeight;
    const System& last = *systems_.back();
    if (last.GetPageBreakBar() == last.GetEndBar() - 1) return false;

    for (int i = GetSystemCount() - 1; i >= 0; --i) {
        if (systems_[i]->GetRemainingHeight() > mostEmpty) return false;
        const int bar = systems_[i]->GetPageBreakBar();
        if (bar == 0) continue;
        breakBars.push_back(bar);
        if (source_.music.GetScoreBar(bar).SuppressesAutoLayout(part.part)) continue;
        systems_.resize(i);
        forcedEndBar = bar;
        return true;
    }
    return false;
}

void Page::MarkPageBreaks(const std::vector<int>& breakBars) const {
    const int32_t part = source_.part.part;
    Music& music = source_.music;
    for (int bar = firstBar_; bar < systems_.back()->GetEndBar(); ++bar)
        if (!music.GetScoreBar(bar).SuppressesAutoLayout(part))
            music.GetScoreBar(bar).EditLayout(part).autoPageBreak = false;
    for (const int bar : breakBars)
        music.GetScoreBar(bar).EditLayout(part).autoPageBreak = true;
}

// By how much the first system has to move down for what stands over it to be clear of titles and
// headers, and inside the margin.
int Page::FindRoomAbove(const System& first) const {
    constexpr int belowLargeLetters = 24; // more than between staves
    StaveOutline stave = first.GetRoom().top;
    stave.MoveTo(first.GetStaves().front().y);
    const int left = first.GetLeftX();
    const int right = first.GetRightX();
    MusicPainter painter(source_.part, 0);
    painter.AttachMusic(&source_.music);
    const StaveOutline titles = PagePainter(*this, painter).MeasureTitles();
    const int underTitles = FindStaveDistance(titles, stave, left, right) + belowLargeLetters -
                            (titles.GetStaveMiddle() - stave.GetStaveMiddle());
    const MusicOptions& rules = source_.Rules();
    const int edge = rules.GetPageH(source_.part) - rules.GetPageTMargin(source_.part);
    return std::max(
        {stave.FindTop(left, right) - edge, underTitles > kNearPageTexts ? underTitles : 0, 0});
}

// Verses, or a commentary.
static bool HasWordsBelow(const StaveBase& stave, const System& system) {
    for (int bar = system.GetFirstBar(); bar < system.GetEndBar(); ++bar)
        for (const Item* const item : stave.GetBarAt(bar)->Items()) {
            const auto* const text = As<Text>(item);
            if (item->TypeId() == TypeCode::LyricItem ||
                (text && text->GetStyledString().GetText().Contains(NewLineChange().GetCode())))
                return true;
        }
    return false;
}

// How far words under the last stave would reach into the margin, where printers cut them, or into
// the footnotes. Low notes and dynamics stand in the margin as they would between staves.
int Page::GetRoomBelow() const {
    const System& last = *systems_.back();
    if (!HasWordsBelow(*last.GetStaves().back().stave, last)) return 0;

    const StaveOutline& stave = last.GetRoom().bottom;
    const int depth = stave.GetStaveBottom() - stave.FindBottom(last.GetLeftX(), last.GetRightX());
    const ScoreOptions& options = source_.options;
    const PartSelection& part = source_.part;
    const int room =
        options.GetBelowBottomStaveGap(part) +
        std::max(last.GetStaves().back().gapBelow - options.GetDefaultStaveGap(part), 0);
    return std::max(depth - room, 0);
}

// How far what hangs from the last line reaches into the texts at the foot of the page.
int Page::FindReachIntoFoot() const {
    const System& last = *systems_.back();
    StaveOutline stave = last.GetRoom().bottom;
    stave.MoveTo(last.GetStaves().back().y);
    MusicPainter painter(source_.part, 0);
    painter.AttachMusic(&source_.music);
    const StaveOutline texts = PagePainter(*this, painter).MeasureFoot();
    const int reach = FindStaveDistance(stave, texts, last.GetLeftX(), last.GetRightX()) -
                      (stave.GetStaveMiddle() - texts.GetStaveMiddle());
    return reach > kNearPageTexts ? reach : 0;
}

// Shares out the height that is left between staves and between systems, on a page that is full
// enough. An overfilled page is pulled together the same way.
void Page::JustifyVertically(int remaining) {
    const int usable = GetUsableHeight(source_);
    const float filled = static_cast<float>(usable - remaining) / usable;
    if (filled < source_.options.GetMinHeightToJustify(source_.part)) {
        PlaceStaves(0, 0);
    } else {
        remaining -= GetRoomBelow();
        ShareOut(remaining);
        if (const int reach = FindReachIntoFoot(); reach > 0) {
            remaining -= std::min(reach, CountSpareHeight());
            ShareOut(remaining);
        }
    }
    if (remaining < 0) KeepStavesApart();
}

void Page::ShareOut(int height) {
    const int systemCount = GetSystemCount();
    int staveGaps = -systemCount;
    for (const auto& system : systems_)
        staveGaps += system->GetStaveCount();
    const float ratio = systemCount == 1 ? 1 : source_.options.GetStaveJustifyRatio();
    // The one duet among lines of a single stave must not take the share of all staves.
    const float staveExtra = staveGaps > 0 ? height * ratio / std::max(staveGaps, systemCount) : 0;
    const float systemExtra =
        systemCount > 1 ? static_cast<float>(height - static_cast<int>(staveGaps * staveExtra)) /
                              (systemCount - 1)
                        : 0;
    PlaceStaves(staveExtra, systemExtra);
}

void Page::PlaceStaves(float staveExtra, float systemExtra) {
    const PartSelection& part = source_.part;
    const ScoreOptions& options = source_.options;
    const MusicOptions& rules = source_.Rules();
    float y = options.GetDefaultSystemGap(part) + rules.GetPageH(part) -
              options.GetAboveTopStaveGap(part) - rules.GetPageTMargin(part) - kStaveHeight / 2 -
              roomAbove_;
    for (const auto& system : systems_) {
        y -= system->GetSystemGap();
        for (StaveLayout& stave : system->GetStaves()) {
            stave.y = static_cast<int>(std::lround(y));
            y -= stave.gapBelow + staveExtra;
        }
        y += staveExtra - systemExtra;
    }
}

std::vector<Page::Gap> Page::FindGaps() {
    std::vector<Gap> gaps;
    const System* above = nullptr;
    for (const auto& system : systems_) {
        std::vector<StaveLayout>& staves = system->GetStaves();
        const auto add = [&](const StaveLayout& upper, StaveLayout& lower, int natural,
                             int needed) {
            const int height = upper.y - lower.y;
            gaps.push_back({&lower, height, height - std::min(natural, needed)});
        };
        if (above) {
            const StaveLayout& lowest = above->GetStaves().back();
            add(lowest, staves.front(), lowest.gapBelow + system->GetSystemGap(),
                FindNeededDistance(*above, *system));
        }
        for (size_t i = 0; i + 1 < staves.size(); ++i)
            add(staves[i], staves[i + 1], staves[i].gapBelow, system->GetRoom().gaps[i]);
        above = system.get();
    }
    return gaps;
}

// What the gaps can give for the texts at the foot: staves that come a little nearer to each other
// than usual are better than notes that are printed into words.
int Page::CountSpareHeight() {
    constexpr int nearer = 8;
    int spare = 0;
    for (const Gap& gap : FindGaps())
        spare += gap.spare + nearer;
    return std::max(spare, 0);
}

// On an overfilled page, staves that would come too close for what stands between them keep the
// room that they need. The others give it, all the same share of theirs, as long as they have any.
void Page::KeepStavesApart() {
    const std::vector<Gap> gaps = FindGaps();
    int missing = 0;
    for (const Gap& gap : gaps)
        missing += std::max(-gap.spare, 0);
    int available = 0;
    for (const Gap& gap : gaps)
        available += std::max(gap.spare, 0);
    if (missing == 0 || available == 0) return;
    const double given = std::min(1.0, static_cast<double>(missing) / available);
    const double taken = std::min(1.0, static_cast<double>(available) / missing);
    int y = systems_.front()->GetStaves().front().y;
    for (const Gap& gap : gaps) {
        y -=
            gap.height - static_cast<int>(std::lround(gap.spare * (gap.spare > 0 ? given : taken)));
        gap.below->y = y;
    }
}
