/*
 * Groups the notes of one voice into tuplets, which can be nested, as they come in order of time.
 * Open groups form a stack with the outermost at the front, and notes go to the innermost. Gaps
 * between notes are counted as silence in the open groups. A group that is full, or is told to
 * end, leaves the stack, tells its notes of their tuplet and hands them on to the one around it.
 * Finishing closes what can be closed and drops the rest.
 */
#include "exchange/musicxml/tuplet_grouper.h"

#include "exchange/musicxml/nodes/measure_node.h"

#include <algorithm>
#include <cmath>

void TupletGrouper::Add(NoteNode& note, double start, double end) {
    if (note.GetTimeModification())
        AddToTuplets(note, start);
    else
        Finish(start);
    // Only now, because the steps above measure the gap from the end of the previous note.
    end_ = end;
    if (!note.HasType()) return;
    const TupletRatio ratio = note.GetTimeModification().value_or(TupletRatio{1, 1});
    const double written = double(note.GetDottedLength()) * ratio.normal / ratio.actual;
    // Sums up how far the times run from the written lengths, so that a later start can be
    // compared with the grid as written.
    drift_ += end - start - written / kQuarterNote;
}

void TupletGrouper::AddToTuplets(NoteNode& note, double start) {
    const TupletRatio& whole = *note.GetTimeModification();
    const int length = note.GetDottedLength();
    // The outermost group must hold the note's whole ratio, or the note belongs to none of the
    // open ones.
    if (!open_.empty() && !open_.front().Holds(whole)) Finish(start);
    FillUntil(start);
    if (open_.empty()) Begin(note.GetOuterTuplet().value_or(whole), length, start);
    // The outer one goes on, though the inner one has too few notes.
    while (open_.size() > 1 && !FindInner(whole) && whole.actual != open_.back().actual)
        CloseInnermost(false);
    if (const auto inner = FindInner(whole)) Begin(*inner, length, start);
    // A tuplet that is too long was refused, and the note stays without one.
    if (open_.empty()) return;
    open_.back().notes.push_back(&note);
    open_.back().length += length;
    CloseFull(note.CountTupletEnds());
}

// Groups whose length divides evenly may end here even if they look too short. What is still open
// after the silence is forgotten, and its notes join no tuplet.
void TupletGrouper::Finish(double time) {
    CloseFull(static_cast<int>(open_.size()));
    FillUntil(time);
    open_.clear();
}

// Turns the gap into written length, rounded to the shortest step: a third of a beat inside a
// triplet counts as a quaver. Each group takes only what it has room for. When that fills it, it
// closes and the next one out gets the remainder.
void TupletGrouper::FillUntil(double time) {
    constexpr int shortest = 4;
    while (!open_.empty()) {
        Group& group = open_.back();
        const double missing = (time - end_) * kQuarterNote * group.actual / group.normal;
        const int room = group.ratio.unit * group.ratio.actual - group.length;
        const int silence =
            static_cast<int>(std::min<double>(std::round(missing / shortest) * shortest, room));
        if (silence <= 0) return;
        group.length += silence;
        // Moves on by the sounding time of the silence, so that the next turn doesn't count it
        // again.
        end_ += double(silence) * group.normal / group.actual / kQuarterNote;
        CloseFull(0);
    }
}

// How many of its notes are silent before the first one: no tuplet begins at a third of a beat.
static int CountSilentNotes(const TupletRatio& ratio, double start) {
    constexpr int grid = 8;
    constexpr double tolerance = 0.5;
    const auto isOn = [](double position, int step) {
        return std::abs(std::remainder(position, step)) < tolerance;
    };
    const double position = start * kQuarterNote;
    if (isOn(position, grid)) return 0;
    // Steps back note by note until a multiple of the unit is reached. A triplet quaver at two
    // thirds of a beat gets there after two steps, so two notes are silent. If no step fits, none
    // are.
    for (int i = 1; i < ratio.actual; ++i) {
        const double begin = position - double(i) * ratio.GetLength() / ratio.actual;
        if (begin > -tolerance && isOn(begin, ratio.unit)) return i;
    }
    return 0;
}

void TupletGrouper::Begin(TupletRatio ratio, int noteLength, double start) {
    // Where the file gives no unit, the first note stands in for it until the end of the tuplet
    // corrects it.
    if (ratio.unit == 0) ratio.unit = noteLength;
    if (std::max(ratio.unit * ratio.actual, ratio.GetLength()) > MeasureNode::kLongest) return;
    const bool isInner = !open_.empty();
    // Only for outermost tuplets, as gaps inside an open one have already been filled.
    const bool followsSilence = !isInner && start > end_;
    const int silent = followsSilence ? CountSilentNotes(ratio, start - drift_) : 0;
    // The products with the outer group turn written lengths into time at any depth.
    open_.push_back({.ratio = ratio,
                     .actual = ratio.actual * (isInner ? open_.back().actual : 1),
                     .normal = ratio.normal * (isInner ? open_.back().normal : 1),
                     .notes = {},
                     .length = silent * ratio.unit,
                     .silence = silent * ratio.GetLength() / ratio.actual});
}

std::optional<TupletRatio> TupletGrouper::FindInner(const TupletRatio& whole) const {
    if (open_.empty()) return {};
    const Group& outer = open_.back();
    if (!outer.Holds(whole)) return {};
    // Takes the outer ratio out of the whole one: 15:8 inside 3:2 leaves 5:4. Equal numbers mean
    // that the note belongs to the outer group itself.
    const TupletRatio inner{whole.actual / outer.actual, whole.normal / outer.normal, whole.unit};
    return inner.actual == inner.normal ? std::nullopt : std::optional(inner);
}

// Files can leave the unit of a tuplet out, and tell its end instead, or only go on without it: a
// crotchet and a quaver are a triplet, too.
void TupletGrouper::CloseFull(int ends) {
    for (; !open_.empty(); --ends) {
        Group& group = open_.back();
        // A crotchet and a quaver start with a crotchet as unit and look too short. Their length
        // of three quavers divides by 3, so an announced end closes them with the quaver as unit.
        const bool endsHere = ends > 0 && group.length % group.ratio.actual == 0;
        if (group.length < group.ratio.unit * group.ratio.actual && !endsHere) return;
        if (endsHere) group.ratio.unit = group.length / group.ratio.actual;
        CloseInnermost(true);
    }
}

// Inner notes join their own tuplet first and the outer one when that closes. An incomplete group
// tells its notes nothing, but still passes them on with the length they take up in the outer one.
void TupletGrouper::CloseInnermost(bool isComplete) {
    const Group group = std::move(open_.back());
    open_.pop_back();
    if (isComplete)
        for (NoteNode* const note : group.notes)
            note->JoinTuplet({group.notes[0], group.ratio, group.silence});
    if (open_.empty()) return;
    Group& outer = open_.back();
    outer.notes.insert(outer.notes.end(), group.notes.begin(), group.notes.end());
    outer.length += isComplete ? group.ratio.GetLength()
                               : group.length * group.ratio.normal / group.ratio.actual;
}
