/*
 * Rewrites a range of bars in half or double note values, on the system stave as well as on the
 * others. Everything is tested first, so a refusal leaves the music untouched. Then lines are
 * recorded, and the items of each bar get new values and places. Bar lengths, line durations, time
 * signatures, beams and speed follow in that order. The steps share positions measured in the old
 * score, which is why these are gathered before anything moves.
 */
#include "score/edits/note_value_scaling.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edits/respacer.h"
#include "score/edits/speed_keeping.h"
#include "score/lines/line.h"
#include "score/lyrics/syllables.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/beam_groups.h"
#include "score/notes/duration.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <map>
#include <memory>
#include <utility>
#include <vector>

namespace {

constexpr int kShortestCode = 1; // a 512th note
constexpr int kLongestCode = 12; // a longa
// Bar positions are stored in 16 bits with a sign, which this limit fits into. A bar of up to 8192
// can still be doubled.
constexpr int kLongestBar = 1 << 14;
constexpr int kSmallestUnit = 64; // lower number of a time signature

// Serves for one run over one passage. The start and end are read when it is made and stay those
// of the old score, even after the bars have changed their lengths.
class Scaler {
public:
    Scaler(Music& music, int first, int last, bool halves, const EditContext& edit)
        : music_(music), first_(first), last_(last), halves_(halves), edit_(edit),
          start_(music.GetBarStartPosition(first)), end_(music.GetBarStartPosition(last + 1)) {}

    bool IsPossible() const;
    void Scale();

private:
    // Halving drops a remainder, so 7 becomes 3.
    int Scaled(int units) const { return halves_ ? units / 2 : units * 2; }
    // Where a place in the score goes: notes keep to their tuplets.
    int32_t Moved(int32_t place) const;
    // Prefers the exact new place of a note or tuplet on this stave, and falls back on the plain
    // proportion for places where none begins or ends.
    int32_t Moved(const StaveBase& stave, int32_t place) const;
    int MovedInTuplets(int position, const TupletList& tuplets) const;
    template <typename Visit>
    void VisitBars(Visit visit) const;

    void CollectLines();
    void ScaleBar(Bar& bar);
    void FindNewPlaces(const Bar& bar);
    void ScaleItem(Item& item, const Bar& bar);
    void ScaleLength(int barIndex);
    void ScaleTimes();
    void PutTime(int bar, std::shared_ptr<Item> time);
    std::shared_ptr<TimeSignature> MakeScaled(const TimeSignature& time) const;
    void BeamAnew() const;

    Music& music_;
    const int first_;
    const int last_;
    const bool halves_;
    const EditContext edit_;
    const int32_t start_;
    const int32_t end_;

    // From the old place in the score to the new one, both counted from the start of the music.
    std::map<std::pair<const StaveBase*, int32_t>, int32_t> places_; // of notes and tuplets
    struct LineSpan {
        Line* line;
        int32_t start;
        int32_t end;
    };
    // With the old start and end, as the items have moved by the time the durations are set.
    std::vector<LineSpan> lines_;
    struct Beamed {
        NoteRest* noteRest;
        Bar* bar;
        bool isSungApart; // it had no flag, and has a syllable of its own
    };
    std::vector<Beamed> beamed_; // as the time signature says
};

// Begins at the system stave, since the time signatures lie there.
template <typename Visit>
void Scaler::VisitBars(Visit visit) const {
    for (int i = Music::kSystemStaveNumber; i < music_.GetNumStaves(); ++i)
        for (int bar = first_; bar <= last_; ++bar)
            visit(*music_.GetStave(i).GetBarAt(bar));
}

// Changes nothing, and has to pass before Scale, which doesn't test any limits itself.
bool Scaler::IsPossible() const {
    const auto fits = [&](const Item* item) {
        // Halving doubles the lower number, so a signature over 64 can't be halved.
        if (item->TypeId() == TypeCode::TimeSignature)
            return !halves_ ||
                   static_cast<const TimeSignature*>(item)->GetDenominator() < kSmallestUnit;
        if (item->TypeId() != TypeCode::NoteRest) return true;
        const auto& noteRest = static_cast<const NoteRest&>(*item);
        // Each dot stands for a value one code shorter than the last. Code 4 with two dots reaches
        // down to 2 and can be halved; with three dots it reaches 1 already and can't. Doubling
        // depends on the code alone.
        return halves_ ? noteRest.DurationCode() - noteRest.Dots() > kShortestCode
                       : noteRest.DurationCode() < kLongestCode;
    };
    bool isPossible = true;
    VisitBars([&](const Bar& bar) {
        isPossible = isPossible && (halves_ || bar.GetLength() * 2 <= kLongestBar) &&
                     std::all_of(bar.Items().begin(), bar.Items().end(), fits);
    });
    return isPossible;
}

// Places before the passage stay, those in it are scaled from its start, and those behind it shift
// by the change of its length. With a passage from 1000 to 3000 that is doubled, 2000 goes to 3000
// and 3500 to 5500.
int32_t Scaler::Moved(int32_t place) const {
    if (place <= start_) return place;
    const int32_t inside = std::min(place, end_) - start_;
    return start_ + Scaled(inside) + std::max(place - end_, 0);
}

int32_t Scaler::Moved(const StaveBase& stave, int32_t place) const {
    const auto found = places_.find({&stave, place});
    return found == places_.end() ? Moved(place) : found->second;
}

// From the outermost one on, each has its place in the one around it.
int Scaler::MovedInTuplets(int position, const TupletList& tuplets) const {
    // Scales the written offset rather than the place in the bar, which is rounded inside a
    // tuplet. Two thirds of 256 is kept as 170 or 171, and doubling that gives 340 or 342, but two
    // thirds of 512 is 341. The two lists grow together: one leads from old places to written
    // offsets, the other from scaled offsets to new places.
    TupletList before;
    TupletList after;
    const auto move = [&](int from) {
        return after.ToBarPosition(Scaled(before.ToNotatedOffset(from)));
    };
    for (const TupletSpan& span : tuplets) {
        TupletSpan scaled = span;
        scaled.position = static_cast<int16_t>(move(span.position));
        scaled.end = static_cast<int16_t>(move(span.end));
        scaled.unit = static_cast<uint16_t>(Scaled(span.unit));
        // Added only after its ends were moved, because they are counted in the tuplets around it
        // and not in its own time.
        before.Add(span);
        after.Add(scaled);
    }
    return move(position);
}

// Has to run before the items of the bar are changed, as it reads their old positions and tuplets.
void Scaler::FindNewPlaces(const Bar& bar) {
    const int32_t start = bar.GetStartPosition();
    const auto add = [&](int position, const TupletList& tuplets) {
        // The first item found at a place decides, so whatever else begins there on this stave
        // lands on the same spot.
        places_.try_emplace({&bar.GetStave(), start + position},
                            Moved(start) + MovedInTuplets(position, tuplets));
    };
    for (const Item* const item : bar.Items()) {
        if (item->TypeId() == TypeCode::Tuplet) {
            // A tuplet's own ends are placed by those around it, a note by its own tuplet too. The
            // end is recorded as well, since ScaleItem needs it for the new length.
            const TupletList around = bar.BuildTupletListBefore(*item, item->Voices());
            add(item->Position(), around);
            add(static_cast<const Tuplet&>(*item).GetEndPosition(), around);
        } else if (item->TypeId() == TypeCode::NoteRest) {
            add(item->Position(), bar.BuildTupletList(item->Position(), item->Voices()));
        }
    }
}

// Those that begin before the passage can reach into it.
void Scaler::CollectLines() {
    for (int i = Music::kSystemStaveNumber; i < music_.GetNumStaves(); ++i) {
        for (int number = 0; number <= last_; ++number) {
            const Bar& bar = *music_.GetStave(i).GetBarAt(number);
            for (Item* const item : bar.Items()) {
                // Tuplets are lines too, but ScaleItem gives them their length.
                if (!item->IsLine() || item->TypeId() == TypeCode::Tuplet) continue;
                auto* const line = static_cast<Line*>(item);
                // Limits markers such as the bar end, and places before the bar, to the bar
                // itself.
                const int32_t start =
                    bar.GetStartPosition() + std::clamp<int>(item->Position(), 0, bar.GetLength());
                // A line that ends exactly where the passage starts keeps its duration and isn't
                // recorded.
                if (start + line->GetDuration() > start_)
                    lines_.push_back({line, start, start + line->GetDuration()});
            }
        }
    }
}

void Scaler::ScaleItem(Item& item, const Bar& bar) {
    const BarEditContext context = bar.Context(edit_);
    // Still the old start, because the bar starts are recomputed only after the last bar has been
    // scaled. The difference below is therefore the position within the new bar.
    const int32_t start = bar.GetStartPosition();
    const auto moved = [&](int position) {
        return Moved(bar.GetStave(), start + position) - Moved(start);
    };
    if (item.TypeId() == TypeCode::NoteRest) {
        auto& noteRest = static_cast<NoteRest&>(item);
        // One code up or down is a factor of two, and the dots scale with it.
        noteRest.SetDurationCode(noteRest.DurationCode() + (halves_ ? -1 : 1), noteRest.Dots(),
                                 context);
    } else if (item.TypeId() == TypeCode::BarRest) {
        auto& rest = static_cast<BarRest&>(item);
        rest.SetDuration(Scaled(rest.GetDuration()), context);
    } else if (item.TypeId() == TypeCode::Tuplet) {
        auto& tuplet = static_cast<Tuplet&>(item);
        // Taken from the new places of both ends, and before the tuplet's own position changes
        // below, as the lookup goes by old positions.
        tuplet.SetTime(Scaled(tuplet.GetUnit()),
                       moved(tuplet.GetEndPosition()) - moved(tuplet.Position()), context);
    }
    // The start of the bar stays where it is, and the bar end is a marker rather than a place that
    // could be scaled.
    if (item.Position() > 0 && item.Position() != kBarEnd)
        item.SetPosition(static_cast<int16_t>(moved(item.Position())), context);
}

void Scaler::ScaleBar(Bar& bar) {
    // The old meter, as the time signatures are changed later. It tells which beams were simply
    // those of the meter.
    const BeamGroups& meter = music_.GetMeter(bar.GetIndex());
    for (Item* const item : bar.Items()) {
        if (item->TypeId() != TypeCode::NoteRest) continue;
        auto* const noteRest = static_cast<NoteRest*>(item);
        if (noteRest->IsGraceNote()) continue;
        const bool hadNoFlag = noteRest->DurationCode() >= NoteValue::kQuarter;
        // A beam that differs from the meter's was set by hand and is kept. Notes of a quarter or
        // longer are taken in any case, for they had no flag to beam. This has to be settled
        // before the values change.
        if (hadNoFlag || noteRest->Beam() == meter.BeamSettingFor(*noteRest, bar))
            beamed_.push_back({noteRest, &bar, hadNoFlag && HasOwnSyllable(*noteRest, bar)});
    }
    FindNewPlaces(bar);
    // In the order in which none passes another one.
    std::vector<std::shared_ptr<Item>> items = bar.Items().Copy();
    // Doubled items move to the right, so the last one goes first. With items at 100 and 200, the
    // second goes to 400 before the first arrives at 200. Halved ones move to the left and go in
    // their usual order.
    if (!halves_) std::ranges::reverse(items);
    for (const auto& item : items)
        ScaleItem(*item, bar);
}

// The notes get the room that their new values ask for when the edit ends.
void Scaler::ScaleLength(int barIndex) {
    // The length belongs to the bar of the score and not to a stave, so it is set once per bar,
    // with a spacing for each part.
    BarSpacing& spacing = music_.GetScoreBar(barIndex);
    const int length = Scaled(spacing.GetBarLength());
    for (const int32_t part : music_.GetParts().GetPartIds())
        spacing.SetSpacings(SpacingList(length, SpacingList::kEmptyBarGap),
                            EditContext(PartSelection(part), edit_));
    edit_.Changes().AddChangedSigns(barIndex);
}

// The lower number changes where it can: 4/4 becomes 4/8 when halved and 4/2 when doubled. Below 1
// there is none, so 3/1 doubles to 6/1. Groups that differ from the usual ones are carried over
// while the upper number stays, since they still add up to it.
std::shared_ptr<TimeSignature> Scaler::MakeScaled(const TimeSignature& time) const {
    const BeamGroups& old = time.GetBeamGroups();
    const bool isWhole = !halves_ && old.Bottom() == 1;
    const int top = isWhole ? old.Top() * 2 : old.Top();
    const int bottom = isWhole ? 1 : halves_ ? old.Bottom() * 2 : old.Bottom() / 2;
    const bool isUsual = isWhole || old == BeamGroups(old.Top(), old.Bottom());
    auto scaled = std::static_pointer_cast<TimeSignature>(time.Clone());
    scaled->StoreTime(isUsual ? BeamGroups(top, bottom) : BeamGroups(top, bottom, old.GetGroups()));
    return scaled;
}

// Leaves one signature at the start of the bar. One that is there already is released before it is
// removed, while it still has its place.
void Scaler::PutTime(int bar, std::shared_ptr<Item> time) {
    Bar& place = *music_.GetSystemStave().GetBarAt(bar);
    if (Item* const old = place.FindItem(TypeCode::TimeSignature, kBarStart, kBarStart)) {
        Respacer(music_, edit_).ReleaseItem(*old);
        place.RemoveItem(*old, edit_);
    }
    Respacer(music_, edit_).PlaceItem(*place.AddItemUndoable(std::move(time), edit_));
}

// What holds before the passage holds again behind it.
void Scaler::ScaleTimes() {
    const auto timeAt = [&](int bar) {
        return static_cast<const TimeSignature*>(music_.GetSystemStave().GetBarAt(bar)->FindItem(
            TypeCode::TimeSignature, kBarStart, kBarStart));
    };
    // Searches backwards and gives null when it gets down to bar 0 without finding a signature.
    const auto timeInForce = [&](int bar) {
        while (bar > 0 && !timeAt(bar))
            --bar;
        return bar > 0 ? timeAt(bar) : nullptr;
    };
    const TimeSignature* const before = timeInForce(first_);
    const TimeSignature* const after = timeInForce(last_);
    // Comes first, while the signature in force at the end is still the old one. The steps below
    // can replace that very item. No signature is needed if the next bar has its own or the
    // passage ends the music.
    if (after && last_ < music_.GetNumBars() && !timeAt(last_ + 1))
        PutTime(last_ + 1, after->Clone());
    // The signature can come from an earlier bar, which keeps it; the first bar of the passage
    // gets a scaled one of its own.
    if (before) PutTime(first_, MakeScaled(*before));
    for (int bar = first_ + 1; bar <= last_; ++bar)
        if (const TimeSignature* const time = timeAt(bar)) PutTime(bar, MakeScaled(*time));
}

// Sung notes that had no flags stay apart, as each has its syllable.
void Scaler::BeamAnew() const {
    // Needs the new time signatures, because the meter is asked again for each bar.
    for (const Beamed& each : beamed_)
        BarEditor(*each.bar, music_.GetMeter(each.bar->GetIndex()), edit_)
            .UpdateBeams(*each.noteRest);
    // Set after the last update, so none of them joins these notes again. Two sung quarters that
    // became eighths each start anew.
    for (const Beamed& each : beamed_)
        if (each.isSungApart) each.noteRest->SetBeam(BeamSetting::Start, each.bar->Context(edit_));
}

// The order matters: lines are recorded before items move, and signatures are replaced before
// beams are made from them.
void Scaler::Scale() {
    CollectLines();
    VisitBars([&](Bar& bar) { ScaleBar(bar); });
    for (int bar = first_; bar <= last_; ++bar)
        ScaleLength(bar);
    music_.RecomputeBarStarts(first_);
    for (const LineSpan& each : lines_) {
        const Bar& bar = *each.line->GetBar();
        // Both ends go through the old places. A line that begins before the passage keeps its
        // start and changes only by what lies in the passage.
        each.line->SetDuration(Moved(bar.GetStave(), each.end) - Moved(bar.GetStave(), each.start),
                               bar.Context(edit_));
    }
    ScaleTimes();
    BeamAnew();
    KeepSpeed(music_, first_, last_, halves_, edit_);
    edit_.Changes().RelayoutFrom(first_);
    edit_.Changes().SetPlaybackChanged();
}

} // namespace

bool ScaleNoteValues(Music& music, int firstBar, int lastBar, NoteValueScale scale,
                     const EditContext& edit) {
    Scaler scaler(music, firstBar, lastBar, scale == NoteValueScale::Halve, edit);
    if (!scaler.IsPossible()) return false;
    scaler.Scale();
    return true;
}
