#include "layout/page.h"

#include "layout/bar_questions.h"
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
#include "score/staves/system_stave.h"
#include "score/text/footnotes.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "score/text/text_style_change.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kStaveHeight = 128;

bool HasLongText(const StaveBase& stave, const System& system) {
    for (int bar = system.GetFirstBar(); bar < system.GetEndBar(); ++bar)
        for (const Item* const item : stave.GetBarAt(bar)->Items()) {
            const auto* const text = As<Text>(item);
            const auto* const shared = As<SystemTextItem>(item);
            if (text && !(shared && shared->IsOnPage()) &&
                text->GetStyledString().GetText().Contains(NewLineChange().GetCode()))
                return true;
        }
    return false;
}

} // namespace

// What the next system has to keep clear of; found once.
struct Page::MeasuredLine {
    int firstBar = 0;
    int endBar = 0;
    StaveOutline lastStave;

    bool IsOf(const System& system) const {
        return system.GetFirstBar() == firstBar && system.GetEndBar() == endBar;
    }
};

Page::Page(const LayoutSource& source, int firstBar, int pageNumber, Use use)
    : source_(source), firstBar_(firstBar), endBar_(firstBar + 1), pageNumber_(pageNumber) {
    if (firstBar == 0) return;
    const int remaining = Fill();
    for (const auto& system : systems_)
        system->Justify();
    JustifyVertically(remaining, use);
}

Page::~Page() = default;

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

// An extracted part is a score by now. It has kept its automatic breaks.
bool Page::KeepsSystemsApart(const LayoutSource& source) {
    const ScoreOptions& options = source.options;
    return source.part.part != kFullScore ||
           (options.GetUseAutoSystemBreaks(source.part) &&
            options.GetAutoSystemBreakRule(source.part) == ScoreOptions::BreakAtEvents);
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

// Takes systems until the page is full or a break comes. Answers the height that is left.
int Page::Fill() {
    const ScoreOptions& options = source_.options;
    const PartSelection& part = source_.part;
    const int fullHeight =
        GetUsableHeight(source_) + options.GetDefaultStaveGap(part) + kStaveHeight;
    const float systemFactor = options.GetContractSystemSpacingsFactor(part);
    const float leastHeight = systemFactor > 0 ? fullHeight - fullHeight / systemFactor : 0;
    const int usualGap = options.GetDefaultSystemGap(part);
    int forcedEndBar = 0;
    std::vector<int> breakBars;
    MeasuredLine measured;
    for (;;) {
        SystemPlan plan = PlanNextSystem();
        plan.forcedEndBar = forcedEndBar;
        AddSystem(plan);
        ShareBarsOfLastLines(forcedEndBar);

        System& added = *systems_.back();
        const System* const above =
            systems_.size() > 1 ? systems_[systems_.size() - 2].get() : nullptr;
        const int height = above ? above->GetRemainingHeight() : fullHeight;
        const auto stack = [&](int room) {
            added.StackStaves(room - GetFootnoteRoom(added));
            if (!above && added.GetSystemGap() != usualGap && !HasChosenGap(added) &&
                !IsUnderTitles())
                added.SetSystemGap(usualGap);
        };
        stack(height);
        if (!above && FindRoomForTexts()) stack(height - roomAbove_);
        if (above) FitGapInPart(added, *above, measured);
        const int left = added.GetRemainingHeight() - GetMissingBelow(added);
        bool isFull = !(added.GetBreakFlags() & (SystemContinues | SystemEnds));
        if (above && left < leastHeight && (above->GetBreakFlags() & PageEnds)) {
            systems_.pop_back();
            isFull = true;
        }
        if (!isFull) continue;
        if (!options.GetUseAutoPageBreaks(part) ||
            !ChooseEarlierEnd(fullHeight, breakBars, forcedEndBar))
            break;
    }
    MarkPageBreaks(breakBars);
    endBar_ = systems_.back()->GetEndBar();
    return systems_.back()->GetRemainingHeight() - GetMissingBelow(*systems_.back());
}

// Heights count with the usual room under the last stave. One that has less stands no lower.
int Page::GetMissingBelow(const System& system) const {
    return std::max(
        source_.options.GetDefaultStaveGap(source_.part) - system.GetStaves().back().gapBelow, 0);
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

// By the user, and not by the signs between it and the system above.
bool Page::HasChosenGap(const System& system) const {
    return std::ranges::any_of(system.GetSteps(), [&](const SystemStep& step) {
        const Bar& bar = *source_.music.GetSystemStave().GetBarAt(step.firstBar);
        const StaveGap gap = bar.GapBelowStave().Get(source_.part);
        return gap.size != 0 && !gap.isForSigns;
    });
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

// The systems of a part stand at the usual distance, or as far apart as what is between them needs,
// unless the user chose another. Their staves share the room below them with the score, where the
// next stave is another one.
void Page::FitGapInPart(System& system, const System& above, MeasuredLine& measured) {
    const PartSelection& part = source_.part;
    if (!KeepsSystemsApart(source_) || HasChosenGap(system)) return;
    endBar_ = system.GetEndBar();
    systems_[systems_.size() - 2]->Justify();
    system.Justify();
    PlaceStaves(0, 0);
    MusicPainter painter(part, 0);
    painter.AttachMusic(&source_.music);
    PagePainter page(*this, painter);
    if (!measured.IsOf(above)) measured.lastStave = page.MeasureSystem(above).back();
    std::vector<StaveOutline> staves = page.MeasureSystem(system);
    int needed = FindStaveDistance(measured.lastStave, staves.front(), system.GetLeftX(),
                                   system.GetRightX());
    if (HasTitlesOver(system)) needed += kBetweenSongs;
    measured = {system.GetFirstBar(), system.GetEndBar(), std::move(staves.back())};
    const ScoreOptions& options = source_.options;
    const int usual = options.GetDefaultStaveGap(part) + options.GetDefaultSystemGap(part);
    system.SetSystemGap(std::max(std::max(needed, usual) - above.GetStaves().back().gapBelow, 1));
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

// Texts of several lines over the first stave, such as a dialogue, would reach into the margin, or
// touch the titles and headers there. False when there are none.
bool Page::FindRoomForTexts() {
    roomAbove_ = 0;
    System& first = *systems_.front();
    const StaveBase& top = *first.GetStaves().front().stave;
    if (!HasLongText(top, first) && !HasLongText(source_.music.GetSystemStave(), first))
        return false;
    endBar_ = first.GetEndBar();
    first.Justify();
    PlaceStaves(0, 0);
    MusicPainter painter(source_.part, 0);
    painter.AttachMusic(&source_.music);
    PagePainter page(*this, painter);
    const StaveOutline outline = page.MeasureSystem(first).front();
    const StaveOutline titles = page.MeasureTitles(outline.GetStaveTop());
    const int left = first.GetLeftX();
    const int right = first.GetRightX();
    const MusicOptions& rules = source_.Rules();
    const int edge = rules.GetPageH(source_.part) - rules.GetPageTMargin(source_.part);
    constexpr int belowHeader = 32;
    const int underTitles = FindStaveDistance(titles, outline, left, right) + belowHeader -
                            (titles.GetStaveMiddle() - outline.GetStaveMiddle());
    roomAbove_ = std::max({outline.FindTop(left, right) - edge, underTitles, 0});
    return roomAbove_ > 0;
}

// How far the verses, or a commentary, under the last stave would reach into the margin, where
// printers cut them, or into the footnotes.
int Page::GetRoomForWords() {
    const System& last = *systems_.back();
    const StaveLayout& lowest = last.GetStaves().back();
    bool hasWords = HasLongText(*lowest.stave, last);
    for (int number = last.GetFirstBar(); number < last.GetEndBar() && !hasWords; ++number) {
        const Bar& bar = *lowest.stave->GetBarAt(number);
        hasWords = bar.FindItem(TypeCode::LyricItem, kBarStart, kBarEnd) != nullptr;
    }
    if (!hasWords) return 0;

    PlaceStaves(0, 0);
    MusicPainter painter(source_.part, 0);
    painter.AttachMusic(&source_.music);
    const StaveOutline outline = PagePainter(*this, painter).MeasureSystem(last).back();
    const int depth =
        outline.GetStaveBottom() - outline.FindBottom(last.GetLeftX(), last.GetRightX());
    const ScoreOptions& options = source_.options;
    const PartSelection& part = source_.part;
    const int room = options.GetBelowBottomStaveGap(part) +
                     std::max(lowest.gapBelow - options.GetDefaultStaveGap(part), 0);
    return std::max(depth - room, 0);
}

// Shares out the height that is left between staves and between systems, on a page that is full
// enough. An overfilled page is pulled together the same way.
void Page::JustifyVertically(int remaining, Use use) {
    const PartSelection& part = source_.part;
    const ScoreOptions& options = source_.options;
    const int usable = GetUsableHeight(source_);
    const int systemCount = GetSystemCount();
    int staveGaps = -systemCount;
    for (const auto& system : systems_)
        staveGaps += system->GetStaveCount();

    float staveExtra = 0;
    float systemExtra = 0;
    const float filled = static_cast<float>(usable - remaining) / usable;
    if (filled >= options.GetMinHeightToJustify(part)) {
        remaining -= GetRoomForWords();
        const float ratio = systemCount == 1 ? 1 : options.GetStaveJustifyRatio();
        // The one duet among lines of a single stave must not take the share of all staves.
        if (staveGaps > 0) staveExtra = remaining * ratio / std::max(staveGaps, systemCount);
        if (systemCount > 1)
            systemExtra = static_cast<float>(remaining - static_cast<int>(staveGaps * staveExtra)) /
                          (systemCount - 1);
    }

    PlaceStaves(staveExtra, systemExtra);
    if (remaining < 0 && use == Use::Shown) KeepStavesApart();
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

// On an overfilled page, staves that would come too close for what stands between them keep the
// room that they need. The others give it, all the same share of theirs, as long as they have any.
void Page::KeepStavesApart() {
    MusicPainter painter(source_.part, 0);
    painter.AttachMusic(&source_.music);
    struct Gap {
        StaveLayout* below;
        int height;
        int spare; // of it
    };
    std::vector<Gap> gaps;
    StaveLayout* above = nullptr;
    StaveOutline outlineAbove;
    for (const auto& system : systems_) {
        std::vector<StaveOutline> outlines = PagePainter(*this, painter).MeasureSystem(*system);
        for (size_t i = 0; i < outlines.size(); ++i) {
            StaveLayout& stave = system->GetStaves()[i];
            if (above) {
                const int height = above->y - stave.y;
                const int needed = FindStaveDistance(outlineAbove, outlines[i], system->GetLeftX(),
                                                     system->GetRightX());
                gaps.push_back({&stave, height, height - needed});
            }
            above = &stave;
            outlineAbove = std::move(outlines[i]);
        }
    }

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
