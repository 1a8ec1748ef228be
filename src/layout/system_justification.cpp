// Spreads the bars of a system over its width.
//
// Up to here the x of every position holds the width that must not shrink: room for accidentals,
// for example. When the system is stretched, the space that the notes' length asks for may outgrow
// that width; the position then stretches as a whole (its layout flag is set).

#include "layout/system.h"

#include "layout/bar_questions.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/engraving_styles.h"
#include "score/engraving/start_signs.h"
#include "score/engraving/tab_tuning.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/signatures/key_change.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

// The first positions between the notes of a bar: before it stand the start and the first position.
constexpr int kFirstInnerEntry = 2;

// What is missing when the user pulled a gap together.
int MissingSpace(const Spacing& entry) {
    return std::min(0, entry.GetGapBefore() - entry.GetLastAutoSpace());
}

template <typename Visit>
void VisitInnerEntries(SpacingList& entries, Visit visit) {
    for (int i = kFirstInnerEntry; i < entries.Count() - 1; ++i)
        if (entries[i].GetX() >= 1) visit(entries[i]);
}

// Of the signs that stand behind the barline.
int RoomBehindBarline(const SpacingList& entries) {
    return entries[entries.Count() - 1].GetX() - entries.BarEnd().GetX();
}

int Round(double x) {
    return static_cast<int>(std::lround(x));
}

// A multirest ends where its first bar does, with what stands behind the barline.
void CopyBarEnd(const SpacingList& from, SpacingList& to) {
    to.BarEnd().SetX(from.BarEnd().GetX());
    to[to.Count() - 1].SetX(from[from.Count() - 1].GetX());
}

} // namespace

SpacingList& System::EntriesOf(int bar) const {
    return source_.music.GetScoreBar(bar).LayoutSpacings(source_.part.part);
}

float System::StretchFactor() const {
    if (stretchWidth_ == 0) return 0;
    return static_cast<float>(GetWidth() - GetNaturalWidth()) / stretchWidth_;
}

void System::Justify() {
    if (isJustified_) return;
    isJustified_ = true;
    ReserveKeySignatures();
    // The room of times and repeats, which bars begin with.
    for (const SystemStep& step : steps_)
        fixedWidth_ += EntriesOf(step.firstBar)[0].GetAddedSpace();
    if (stretchWidth_ == 0) LoosenSolidPositions();
    if (const float factor = StretchFactor(); factor > 0) {
        StretchOutgrownPositions(factor);
        // Each that needs its solid width after all leaves less room for the others.
        bool areRestored = true;
        while (areRestored)
            areRestored = RestoreSolidPositions(StretchFactor());
    }
    Place(StretchFactor());
}

// Where a system, or a passage within it, begins, the key in force is shown.
void System::ReserveKeySignatures() {
    const int32_t part = source_.part.part;
    const EngravingStyles styles(source_.music, source_.part);
    const auto startsStaves = [&](const SystemStep& step) {
        return &step == &steps_.front() || GapBefore(source_, step.firstBar) != 0;
    };
    for (auto first = steps_.begin(); first != steps_.end(); ++first) {
        const SystemStep& step = *first;
        BarSpacing& bar = source_.music.GetScoreBar(step.firstBar);
        if (!startsStaves(step) || !bar.DrawsAtSystemStart(SystemStart::KeySig, part)) continue;

        const auto next = std::find_if(std::next(first), steps_.end(), startsStaves);
        const int lastBar = std::prev(next)->lastBar;
        int widest = 0;
        for (const StaveLayout& layout : staves_) {
            const StaveState state =
                GetStateAtSystemStart(*layout.stave, step.firstBar, lastBar, source_.part);
            const KeyChange key = LayOutKeyChange(state, 0, state.GetDisplaySharps());
            widest = std::max(widest, key.width);
            if (step.firstBar == 1) widest = std::max(widest, GetTabTuningWidth(state, styles));
        }
        if (widest == 0) continue;
        widest += source_.Rules().GetPreInitKeyW();
        bar.EditLayout(part).leadIn += widest;
        fixedWidth_ += widest;
    }
}

void System::LoosenSolidPositions() {
    for (const SystemStep& step : steps_)
        VisitInnerEntries(EntriesOf(step.firstBar), [this](Spacing& entry) {
            entry.SetX(entry.GetX() - 1);
            --fixedWidth_;
            ++stretchWidth_;
        });
}

void System::StretchOutgrownPositions(float factor) {
    for (const SystemStep& step : steps_)
        VisitInnerEntries(EntriesOf(step.firstBar), [this, factor](Spacing& entry) {
            const int solid = entry.GetX();
            const int noteSpace = entry.GetLastNoteSpace();
            const float stretchedNote = noteSpace + factor * noteSpace;
            if (stretchedNote < solid) return;

            fixedWidth_ -= solid;
            stretchWidth_ += solid;
            const int gap = std::max(entry.GetGapBefore(), entry.GetLastAutoSpace());
            if (solid + gap + factor * gap <= stretchedNote || gap < noteSpace) {
                entry.SetX(0);
                return;
            }
            stretchWidth_ += entry.GetAddedSpace() + noteSpace - entry.GetGapBefore();
            stretchWidth_ += MissingSpace(entry);
            entry.SetLayoutFlag(true);
        });
}

// With less room to go round, some positions need their solid width after all. Answers whether
// there are any.
bool System::RestoreSolidPositions(float factor) {
    bool areRestored = false;
    for (const SystemStep& step : steps_)
        VisitInnerEntries(EntriesOf(step.firstBar), [&](Spacing& entry) {
            const int solid = entry.GetX();
            const int noteSpace = entry.GetLastNoteSpace();
            if (!entry.GetLayoutFlag() || MissingSpace(entry) < 0) return;
            if (noteSpace + noteSpace * factor >= solid) return;
            fixedWidth_ += solid;
            stretchWidth_ -= solid;
            stretchWidth_ += entry.GetGapBefore() - entry.GetAddedSpace() - noteSpace;
            entry.SetLayoutFlag(false);
            areRestored = true;
        });
    return areRestored;
}

void System::Place(float factor) {
    const int32_t part = source_.part.part;
    Music& music = source_.music;
    double pen = staveLeftX_ + music.GetScoreBar(GetFirstBar()).GetLayout(part).leadIn;
    for (const SystemStep& step : steps_) {
        BarSpacing& first = music.GetScoreBar(step.firstBar);
        if (const int gap = GapBefore(source_, step.firstBar); &step != &steps_.front() && gap != 0)
            pen += first.GetLayout(part).leadIn + gap;
        for (int bar = step.firstBar; bar <= step.lastBar; ++bar)
            music.GetScoreBar(bar).EditLayout(part).x = static_cast<int16_t>(Round(pen));

        SpacingList& entries = EntriesOf(step.firstBar);
        SpacingList& lastEntries = EntriesOf(step.lastBar);
        const int end = entries.Count() - 1;
        for (int i = 0; i <= end; ++i) {
            const bool isRest = i == end - 1 && step.IsMultirest();
            const Spacing& entry = i == end ? lastEntries[lastEntries.Count() - 1] : entries[i];
            const bool isLeftOut = i == end && endsSection_ && &step == &steps_.back();
            if (!isLeftOut)
                pen += Advance(entry, i > 0, isRest ? source_.ExtraRestWidth(step) : 0, factor);
            entries[i].SetX(Round(pen));
        }
        CopyBarEnd(entries, lastEntries);
    }
    if (pen > rightX_ - cautionaryWidth_) Squeeze(pen);
}

// From one position to the next.
double System::Advance(const Spacing& entry, bool mayStretch, int extraWidth, float factor) const {
    const int added = entry.GetAddedSpace();
    int gap = entry.GetGapBefore() + extraWidth;
    int solid = added + entry.GetX();
    if (entry.GetLayoutFlag() && mayStretch) {
        gap = added + entry.GetLastNoteSpace() + MissingSpace(entry);
        solid = added;
    }
    if (gap <= solid) return solid;
    return std::max<double>(solid, gap + double{factor} * (gap - solid));
}

// A system that is wider than the page is pulled together evenly, from its first position on. Keys
// behind barlines keep their room, or they would stand on the barline, unless they fill the line.
void System::Squeeze(double end) {
    const int32_t part = source_.part.part;
    SpacingList& firstEntries = EntriesOf(GetFirstBar());
    const int start =
        firstEntries[1].GetX() > rightX_ ? firstEntries[0].GetX() : firstEntries[1].GetX();
    const int room = rightX_ - cautionaryWidth_ - start;
    int solid = 0;
    for (const SystemStep& step : steps_)
        solid += RoomBehindBarline(EntriesOf(step.firstBar));
    const bool keepsSolid = 2 * solid <= room;
    if (!keepsSolid) solid = 0;
    const double scale = end > start + solid ? (room - solid) / (end - start - solid) : 0;
    int kept = 0; // of the solid room, up to here
    const auto pull = [&](int x) { return Round(start + kept + (x - start - kept) * scale); };

    for (const SystemStep& step : steps_) {
        const bool isFirst = &step == &steps_.front();
        for (int bar = step.firstBar; bar <= step.lastBar; ++bar) {
            BarSpacing::LayoutResult& layout = source_.music.GetScoreBar(bar).EditLayout(part);
            if (!isFirst) layout.x = static_cast<int16_t>(pull(layout.x));
        }
        SpacingList& entries = EntriesOf(step.firstBar);
        const int behindBarline = keepsSolid ? RoomBehindBarline(entries) : 0;
        for (int i = isFirst ? 1 : 0; i < entries.Count(); ++i) {
            if (i == entries.Count() - 1) kept += behindBarline;
            entries[i].SetX(pull(entries[i].GetX()));
        }
        if (!step.IsMultirest()) continue;
        CopyBarEnd(entries, EntriesOf(step.lastBar));
    }
}
