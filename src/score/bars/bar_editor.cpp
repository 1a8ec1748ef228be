/*
 * Makes boundaries in a voice of one bar, clears stretches of it and writes them again in values
 * that follow the beats or the tuplet. SplitAt finds a writable position and MakeBoundary either
 * fills a gap or hands the sounding item to CutAt. New music goes through RenotateSpan or
 * FillRests, which both end in InsertPiece; deletion goes through ClearVoiceSpan, which reports
 * how far the removed music reached so that rests can cover it. Lengths are worked out in notated
 * units and turned into bar positions when an item is stored. Writing clears nothing, so a span
 * has to be emptied before it is filled.
 */
#include "score/bars/bar_editor.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/notes/beam_groups.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"

#include <algorithm>
#include <climits>

namespace {

// Where an item that fills its voice ends, in the coordinates of the tuplets around it.
int NotatedEnd(const Item& item, const TupletList& tuplets, int barLength) {
    const auto* chord = As<NoteRest>(item);
    // A rhythmic item that is no NoteRest, such as a bar rest, is taken to last to the end of the
    // bar.
    if (!chord) return barLength;
    return tuplets.ToNotatedOffset(item.Position()) + chord->GetDuration();
}

} // namespace

// The bar and the meter are held by reference and must outlive the editor; the edit context is a
// copy.
BarEditor::BarEditor(Bar& bar, const BeamGroups& meter, const EditContext& edit)
    : bar_(bar), meter_(meter), edit_(edit) {}

BarEditContext BarEditor::Context() const {
    return bar_.Context(edit_);
}

void BarEditor::Remove(Item& item) {
    bar_.RemoveItem(item, edit_);
}

// Works on a copy of the model. `at` is notated while the stored position counts from the bar, and
// the answer is the notated end, from which the caller can go on.
int BarEditor::InsertPiece(const NoteRest& model, const TupletList& tuplets, int at,
                           NoteValue value, bool isHeld, bool withBeams) {
    auto piece = std::make_shared<NoteRest>(model);
    piece->StorePosition(static_cast<int16_t>(tuplets.ToBarPosition(at)));
    piece->StoreDuration(value.Duration());
    const bool isWhole = value.Duration() == model.GetDuration();
    for (Note& note : piece->BuildNotes()) {
        // Ties are added here but not taken away: with isHeld false the notes keep whatever ties
        // the model had.
        if (isHeld && !note.IsHeld()) note.SetTied(true);
        // What was recorded is the length of the whole note.
        if (!isWhole) note.SetLiveFlag(Note::UseLiveDuration, false);
    }
    // The pointer is moved into the bar, so the steps below use the item that InsertItem hands
    // back.
    NoteRest& added = static_cast<NoteRest&>(*bar_.InsertItem(std::move(piece), edit_, false));
    StretchBrackets(added.Position(), tuplets);
    if (withBeams) UpdateBeams(added);
    return at + value.Duration();
}

void BarEditor::FillRests(uint8_t voice, const TupletList& tuplets, int from, int to) {
    const NoteRest model(0, voice);
    for (const RhythmNotation::Piece& rest : GetNotation(tuplets).GetRests(from, to))
        InsertPiece(model, tuplets, rest.position, rest.value, false, false);
}

void BarEditor::FillEmptyBar() {
    const bool hasMusic = std::any_of(bar_.Items().begin(), bar_.Items().end(), [](Item* item) {
        return item->IsRhythmic() && item->Position() >= 0;
    });
    if (hasMusic) return;

    // An incomplete bar is an upbeat: it has the last groups of the time signature.
    std::vector<int> groups = meter_.GetGroupLengths();
    if (bar_.GetLength() < meter_.BarLength()) std::reverse(groups.begin(), groups.end());
    // Without groups the modulo below would divide by zero, so the bar counts as one group.
    if (groups.empty()) groups.push_back(bar_.GetLength());
    int remaining = bar_.GetLength();
    for (size_t i = 0; remaining > 0; ++i) {
        const int wanted = std::min(groups[i % groups.size()], remaining);
        const NoteValue value = NoteValue::FromDuration(wanted);
        // Takes off what the value really lasts, not what was wanted, so any difference is left
        // for the next round.
        remaining -= value.Duration();
        InsertPiece(NoteRest(0, 1), TupletList(), remaining, value, false, false);
    }
}

void BarEditor::FillSilentUpbeat() {
    Item* const rest = bar_.FindNextItem(0, TypeCode::BarRest, Bar::Filter::All, kAllVoices);
    if (!rest || bar_.GetLength() >= meter_.BarLength() || bar_.FindNoteRestItem(0, kAllVoices))
        return;
    // The bar rest has to go first, because FillEmptyBar does nothing while a rhythmic item stands
    // in the bar.
    Remove(*rest);
    FillEmptyBar();
}

RhythmNotation BarEditor::GetNotation(const TupletList& tuplets) const {
    const int length = bar_.GetContextNotatedLength(tuplets);
    // Inside a tuplet the values follow from its notated length alone; the meter is not passed on.
    return tuplets.IsEmpty() ? RhythmNotation(meter_, length) : RhythmNotation::InTuplet(length);
}

void BarEditor::RenotateSpan(const NoteRest& model, const TupletList& tuplets, int from, int to,
                             bool isHeldOn) {
    // Each round starts where the last piece ended. If ChooseNote gives 400 and then 200 for a
    // span from 0 to 600, the piece at 0 is tied on, while the one at 400 reaches 600 and is tied
    // only if isHeldOn says so.
    for (int at = from; at < to;) {
        const NoteValue value = GetNotation(tuplets).ChooseNote(at, to);
        const bool isLast = at + value.Duration() >= to;
        NoteRest piece(model);
        KeepMarksOfPiece(piece, at == from, isLast);
        at = InsertPiece(piece, tuplets, at, value, !isLast || isHeldOn, true);
    }
}

// What stands around a position in a voice: grace notes do not count.
struct BarEditor::Boundary {
    Item* here = nullptr; // at the position, or the last one before it
    Item* next = nullptr;
};

BarEditor::Boundary BarEditor::FindBoundary(int position, uint8_t voice) const {
    Boundary found;
    for (Item* item : bar_.Items()) {
        if (!item->IsRhythmic() || item->Voices() != voice || IsGraceNote(*item)) continue;
        if (item->Position() > position) {
            found.next = item;
            // Relies on the items being in order of position: the first one behind is the nearest.
            break;
        }
        found.here = item;
    }
    return found;
}

int BarEditor::FindWrittenPosition(int position, uint8_t voice) const {
    const auto at = static_cast<int16_t>(position);
    const NoteRest* here = bar_.FindNoteRestItem(at, voice);
    // The start of an existing note-rest is taken as it is; only other positions are snapped to
    // the tuplet.
    if (here && here->Position() == position) return position;
    return bar_.BuildTupletList(at, voice).SnapToWritten(position);
}

// The answer can differ from the position asked for, so callers go on with the answer.
int BarEditor::SplitAt(int position, uint8_t voice, CutInto kind) {
    position = FindWrittenPosition(position, voice);
    MakeBoundary(position, voice, kind);
    return position;
}

void BarEditor::MakeBoundary(int position, uint8_t voice, CutInto kind) {
    const TupletList tuplets = bar_.BuildTupletList(static_cast<int16_t>(position), voice);
    Boundary around = FindBoundary(position, voice);
    // Whatever began before the tuplet does not reach into it.
    if (around.here && around.here->Position() < tuplets.InnermostStart()) around.here = nullptr;

    // Nothing can be cut at the end of the bar. If the last note ends at 300 and the bar at 400,
    // rests fill 300 to 400.
    if (position >= bar_.GetLength()) {
        const NoteRest* last = As<NoteRest>(around.here);
        if (last) FillRests(voice, tuplets, bar_.GetNoteRestEnd(*last), position);
        return;
    }

    const int contextEnd = bar_.GetContextEnd(tuplets);
    // An item behind the tuplet must not bound the rests, or they would run out of it.
    const bool nextIsInside = around.next && around.next->Position() < contextEnd;
    const int nextStart = nextIsInside ? tuplets.ToNotatedOffset(around.next->Position())
                                       : bar_.GetContextNotatedLength(tuplets);
    const int cut = tuplets.ToNotatedOffset(position);
    const NoteRest* noteRest = As<NoteRest>(around.here);
    // A note-rest that starts here already is the boundary. A bar rest is no NoteRest, so it goes
    // on to CutAt and becomes rests even at position 0.
    if (noteRest && noteRest->Position() == position) return;
    if (around.here && NotatedEnd(*around.here, tuplets, bar_.GetLength()) > cut)
        return CutAt(cut, *around.here, tuplets, kind);
    // Two separate fills make a rest begin at the cut. In an empty voice of a bar of 400, a
    // boundary at 100 gives rests from 0 to 100 and from 100 to 400.
    if (!around.here) FillRests(voice, tuplets, 0, cut);
    FillRests(voice, tuplets, cut, nextStart);
}

void BarEditor::CutAt(int cut, Item& sounding, const TupletList& tuplets, CutInto kind) {
    // Shares ownership, since the item is still read and copied after Remove has taken it out of
    // the bar.
    const std::shared_ptr<Item> old = bar_.Items().Share(&sounding);
    const NoteRest* noteRest = As<NoteRest>(old);
    const int start = tuplets.ToNotatedOffset(std::max<int>(old->Position(), 0));
    const int end = NotatedEnd(*old, tuplets, bar_.GetLength());
    Remove(*old);
    if (!noteRest || noteRest->IsRest()) {
        FillRests(old->Voices(), tuplets, start, cut);
        FillRests(old->Voices(), tuplets, cut, end);
    } else if (kind == CutInto::TiedNotes) {
        // Two copies share the marks: the first keeps those of the beginning and is tied over the
        // cut, the second keeps those of the end and the original ties at its last piece.
        NoteRest beginning(*noteRest);
        NoteRest rest(*noteRest);
        KeepMarksOfPiece(beginning, true, false);
        KeepMarksOfPiece(rest, false, true);
        RenotateSpan(beginning, tuplets, start, cut, true);
        RenotateSpan(rest, tuplets, cut, end, false);
    } else {
        NoteRest beginning(*noteRest);
        // Rests follow now, so no tie may lead on; RenotateSpan ties the pieces before the cut
        // again among themselves.
        for (Note& note : beginning.BuildNotes())
            note.SetTied(false);
        beginning.SetDoubleTremolos(0, BarEditContext(EditContext(), 0)); // its partner is far now
        RenotateSpan(beginning, tuplets, start, cut, false);
        FillRests(old->Voices(), tuplets, cut, end);
    }
}

void BarEditor::MergeRestsFrom(NoteRest& rest, int to) {
    const NoteRest* note = &rest; // the next one, and the tuplet that it stands in, stay
    while (note && !note->HasNotes())
        note = bar_.FindNoteRestItem(static_cast<int16_t>(note->Position() + 1), rest.Voices());
    if (note) {
        to = std::min<int>(to, note->Position());
        for (const TupletSpan& span : bar_.BuildTupletList(note->Position(), rest.Voices()))
            if (span.position > rest.Position()) to = std::min<int>(to, span.position);
    }
    // There is nothing to join if this is a chord or the rest already reaches the end.
    if (rest.HasNotes() || bar_.GetNoteRestEnd(rest) >= to) return;
    const std::shared_ptr<Item> old = bar_.Items().Share(&rest);
    const TupletList tuplets = bar_.BuildTupletList(rest.Position(), rest.Voices());
    int index = bar_.Items().IndexOf(&rest);
    // Refills up to where the removed rests ended, which may lie behind `to`. With rests at 0, 100
    // and 200, the last one 200 long, and `to` at 300, the new rests cover 0 to 400.
    const int end = ClearVoiceSpan(index, old->Voices(), old->Position(), to, to);
    RenotateSpan(NoteRest(0, old->Voices()), tuplets, tuplets.ToNotatedOffset(old->Position()), end,
                 false);
}

// Deletes what the voice holds from an item on: everything before `through`, then the rests that
// show up to the next note, nothing at or after `limit`. Grace notes belong to the note behind
// them: those at `newStart`, to what comes there. Leaves the index at the first item that stays,
// and answers the furthest notated end of what went.
int BarEditor::ClearVoiceSpan(int& index, uint8_t voice, int newStart, int through, int limit) {
    const ItemList& items = bar_.Items();
    if (index >= items.Count()) return 0;
    const TupletList tuplets = bar_.BuildTupletListBefore(*items.At(index), voice);
    limit = std::min(limit, bar_.GetContextEnd(tuplets));
    int furthest = 0;
    while (Item* item = items.At(index)) {
        if (item->Position() >= limit) break;
        const bool isTuplet = item->TypeId() == TypeCode::Tuplet;
        const bool staysBefore = item->Position() == newStart && IsGraceNote(*item);
        // What does not belong to the voice's rhythm is stepped over and stays.
        if (item->Voices() != voice || !(isTuplet || item->IsRhythmic()) || staysBefore) {
            ++index;
            continue;
        }
        if (isTuplet) {
            if (item->Position() >= through) break;
            TupletList inside = tuplets;
            item->ApplyToTuplets(inside, voice);
            const int end = inside.IsEmpty() ? item->Position() : inside.Innermost().end;
            int content = index + 1;
            // Empties the tuplet with an index of its own, so that `index` still points at the
            // tuplet when it is removed below.
            ClearVoiceSpan(content, voice, newStart, INT_MAX, end);
            furthest = std::max(furthest, tuplets.ToNotatedOffset(end));
        } else {
            const NoteRest* noteRest = As<NoteRest>(item);
            // A hidden rest stops the deletion behind `through` just as a note does; visible rests
            // there go, to be written anew.
            const bool stays = noteRest && (noteRest->HasNotes() || item->IsHiddenIn(edit_));
            if (stays && item->Position() >= through) break;
            furthest = std::max(furthest, NotatedEnd(*item, tuplets, bar_.GetLength()));
            TrimBrackets(item->Position(), tuplets);
        }
        // The next item moves up to this index, so the index is not advanced.
        Remove(*item);
    }
    return furthest;
}

void BarEditor::ClearFromPosition(int position, uint8_t voice, int through, int refillFrom,
                                  const TupletList& tuplets, bool stopAtTuplets) {
    const ItemList& items = bar_.Items();
    // Grace notes at the position are passed over, and so is a tuplet beginning there unless
    // stopAtTuplets is set: then it is deleted as a whole.
    const auto isStart = [&](const Item& item) {
        if (item.Voices() != voice) return false;
        if (item.TypeId() == TypeCode::Tuplet) return stopAtTuplets || item.Position() > position;
        return item.IsRhythmic() && (item.Position() > position || !IsGraceNote(item));
    };
    int index = items.FindFirstAtOrAfter(static_cast<int16_t>(position));
    while (index < items.Count() && !isStart(*items.At(index)))
        ++index;
    if (index == items.Count() || items.At(index)->Position() >= bar_.GetContextEnd(tuplets))
        return;
    const int end = ClearVoiceSpan(index, voice, position, through, INT_MAX);
    // Covers what the removed music leaves open behind `refillFrom`. If a note of 400 went from 0
    // and 100 of it is needed, rests fill 100 to 400.
    FillRests(voice, tuplets, refillFrom, end);
}
