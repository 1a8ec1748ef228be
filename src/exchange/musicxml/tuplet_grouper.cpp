#include "exchange/musicxml/tuplet_grouper.h"

#include "exchange/musicxml/nodes/measure_node.h"

#include <algorithm>

void TupletGrouper::Add(NoteNode& note) {
    const TupletRatio& whole = *note.GetTimeModification();
    const int length = note.GetDottedLength();
    if (!open_.empty() && !open_.front().Holds(whole)) Finish();
    if (open_.empty()) Begin(note.GetOuterTuplet().value_or(whole), length);
    // The outer one goes on, though the inner one has too few notes.
    while (open_.size() > 1 && !FindInner(whole) && whole.actual != open_.back().actual)
        CloseInnermost(false);
    if (const auto inner = FindInner(whole)) Begin(*inner, length);
    if (open_.empty()) return;
    open_.back().notes.push_back(&note);
    open_.back().length += length;
    CloseFull(note.CountTupletEnds());
}

void TupletGrouper::Finish() {
    CloseFull(static_cast<int>(open_.size()));
    open_.clear();
}

void TupletGrouper::Begin(TupletRatio ratio, int noteLength) {
    if (ratio.unit == 0) ratio.unit = noteLength;
    if (std::max(ratio.unit * ratio.actual, ratio.GetLength()) > MeasureNode::kLongest) return;
    const bool isInner = !open_.empty();
    open_.push_back({.ratio = ratio,
                     .actual = ratio.actual * (isInner ? open_.back().actual : 1),
                     .normal = ratio.normal * (isInner ? open_.back().normal : 1),
                     .notes = {}});
}

std::optional<TupletRatio> TupletGrouper::FindInner(const TupletRatio& whole) const {
    if (open_.empty()) return {};
    const Group& outer = open_.back();
    if (!outer.Holds(whole)) return {};
    const TupletRatio inner{whole.actual / outer.actual, whole.normal / outer.normal, whole.unit};
    return inner.actual == inner.normal ? std::nullopt : std::optional(inner);
}

// Files can leave the unit of a tuplet out, and tell its end instead, or only go on without it: a
// crotchet and a quaver are a triplet, too.
void TupletGrouper::CloseFull(int ends) {
    for (; !open_.empty(); --ends) {
        Group& group = open_.back();
        const bool endsHere = ends > 0 && group.length % group.ratio.actual == 0;
        if (group.length < group.ratio.unit * group.ratio.actual && !endsHere) return;
        if (endsHere) group.ratio.unit = group.length / group.ratio.actual;
        CloseInnermost(true);
    }
}

void TupletGrouper::CloseInnermost(bool isComplete) {
    const Group group = std::move(open_.back());
    open_.pop_back();
    if (isComplete)
        for (NoteNode* const note : group.notes)
            note->JoinTuplet(*group.notes[0], group.ratio);
    if (open_.empty()) return;
    Group& outer = open_.back();
    outer.notes.insert(outer.notes.end(), group.notes.begin(), group.notes.end());
    outer.length += isComplete ? group.ratio.GetLength()
                               : group.length * group.ratio.normal / group.ratio.actual;
}
