/*
 * Moves what is selected, either by a drag or by a single nudge. Both begin in Prepare, which
 * chooses thresholds and steps and gathers the objects. A drag then calls DragTo with the whole
 * distance since the press, as often as the pointer moves, and FinishDrag once; Nudge does it all
 * in one call. Axis works out how much of that distance is still due, and Move passes it to the
 * layout or to the gathered objects. These calls share the axes, dragged_ and objects_, so a nudge
 * must not come in the middle of a drag.
 */
#include "view/edit/selection_mover.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edits/moved_notes.h"
#include "score/edits/note_followers.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/instruments/stave_group.h"
#include "score/music.h"
#include "score/notes/chord_editor.h"
#include "score/notes/note_rest.h"
#include "score/painting/view_options.h"
#include "score/pictures/graphic.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/edit/item_mover.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Notes go by steps of the stave, and by octaves; rests from line to line.
constexpr PositionSteps kNoteSteps{{48, 8}, {1, 16}, {32, 112}};
// The vertical step of 32 is twice the 16 of a note, which takes a rest from one line to the next;
// a large step of 64 takes it two lines.
constexpr PositionSteps kRestSteps{{48, 16}, {1, 32}, {32, 64}};
// Accidentals are kept apart in steps of 4.
constexpr PositionSteps kAccidentalSteps{{4, 48}, {4, 0}, {32, 0}};
constexpr PositionSteps kArticulationSteps{{16, 16}, {1, 1}, {32, 32}};
constexpr PositionSteps::Pair kLargeStemStep{1, 8};
constexpr PositionSteps kTieMiddleSteps{{48, 4}, {1, 8}, {1, 32}};

// Handles that shape an object follow the pointer from the start.
constexpr PositionSteps kHandleSteps{{1, 1}, {4, 4}, {32, 32}};

// True only if nothing but such handles is selected in the object. With any other part selected
// too, it moves by its usual steps.
bool IsShapeHandle(const Selection& entry) {
    const int type = entry.GetObject()->TypeId();
    return (type == TypeCode::Slur &&
            entry.GetMask().OnlyIn(Slur::kFirstMidPointHandle, BitMask192::kBits)) ||
           (type == TypeCode::Graphic && entry.GetMask() == BitMask192(Graphic::ResizeHandle));
}

// The tests go from the special to the general. Selected notes decide even if other parts of the
// chord are selected with them, and a mixture of other parts gets the steps of the type.
PositionSteps StepsOf(const Selection& entry) {
    const Editable& object = *entry.GetObject();
    if (IsShapeHandle(entry)) return kHandleSteps;
    const auto* chord = As<NoteRest>(object);
    if (!chord) return object.TypeInfo();
    const BitMask192& mask = entry.GetMask();
    if (mask.AnyIn(NoteRestPart::Notes, NoteRestPart::Accidentals))
        return chord->IsRest() ? kRestSteps : kNoteSteps;
    if (mask.OnlyIn(NoteRestPart::Accidentals, NoteRestPart::TieLeftEnds)) return kAccidentalSteps;
    if (mask.OnlyIn(NoteRestPart::TieMiddles, NoteRestPart::TieRightEnds)) return kTieMiddleSteps;
    if (mask.OnlyIn(NoteRestPart::Articulations, NoteRestPart::ArticulationsEnd))
        return kArticulationSteps;
    PositionSteps steps = object.TypeInfo();
    // Changes a copy, so the steps of the type stay as they are for other chords.
    if (mask == BitMask192(NoteRestPart::Stem)) steps.LargeStep = kLargeStemStep;
    return steps;
}

// These move alone, by steps of their own.
bool MovesAlone(int type) {
    // ChooseSteps and FindObjects both ask this. An object of these kinds is left out of a move
    // unless the dragged one is of the same kind.
    switch (type) {
    case TypeCode::Instrument:
    case TypeCode::Bar:
    case TypeCode::Clef:
    case TypeCode::SpecialBarline:
    case TypeCode::KeySignature:
    case TypeCode::Transposition:
    case TypeCode::RehearsalMark:
    case TypeCode::Barline:
    case TypeCode::Bracket:
    case TypeCode::BarSpacing:
        return true;
    default:
        return false;
    }
}

} // namespace

SelectionMover::SelectionMover(ScoreView& view, ScoreViewOwner& owner)
    : view_(view), owner_(owner), music_(view.GetMusic()), selection_(music_.GetSelectionList()) {}

// --- What moves, and by which steps ---

bool SelectionMover::HasSelectedNotes(const Editable& object) const {
    // In a passage this is false even for a chord inside it, because a passage is not moved note
    // by note.
    if (object.TypeId() != TypeCode::NoteRest || selection_.IsRange()) return false;
    const Selection* const entry = selection_.FindEntry(view_.GetPart(), object);
    return entry && entry->GetMask().AnyIn(NoteRestPart::Notes, NoteRestPart::Accidentals);
}

bool SelectionMover::Prepare(const HitObject& hit, std::optional<POINT> press, bool isLarge) {
    const bool isBar = hit.TypeId() == TypeCode::Bar;
    // A bar can be dragged only while a passage is selected, and a passage only by a bar. A
    // refusal here or on the next line leaves the state of the mover untouched.
    if (!hit.bar || !hit.stave || isBar != selection_.IsRange()) return false;
    if (!isBar && !selection_.FindEntry(view_.GetPart(), *hit.object)) return false;
    dragged_ = hit;
    draggedHasNotes_ = HasSelectedNotes(*hit.object);
    movesSideways_ = false;
    // The axes are emptied before ChooseSteps, which raises the values from zero and also reads
    // dragged_ and draggedHasNotes_, set above.
    x_ = {};
    y_ = {};
    ChooseSteps(isLarge);
    FindObjects(press);
    return true;
}

// The largest thresholds and steps of what moves together.
void SelectionMover::ChooseSteps(bool isLarge) {
    const auto take = [&](const PositionSteps& steps, bool replaces) {
        const PositionSteps::Pair step = isLarge ? steps.LargeStep : steps.Step;
        // A note with thresholds 48 and 8 and an articulation with 16 and 16 that move together
        // need 48 sideways and 16 up or down.
        const auto raise = [&](int& value, int by) { value = replaces ? by : std::max(value, by); };
        raise(x_.threshold, steps.Threshold.x);
        raise(y_.threshold, steps.Threshold.y);
        raise(x_.step, step.x);
        raise(y_.step, step.y);
    };
    if (dragged_.TypeId() == TypeCode::Bar) return take(dragged_.object->TypeInfo(), true);

    MusicSelectionListIterator walk(view_.GetPart(), selection_);
    while (const Selection* entry = walk.Next()) {
        const Editable& object = *entry->GetObject();
        if (MovesAlone(object.TypeId())) {
            if (object.TypeId() == dragged_.TypeId()) take(object.TypeInfo(), true);
            continue;
        }
        // Notes that are selected elsewhere do not make the steps coarser when the dragged object
        // has none selected.
        if (!HasSelectedNotes(object) || draggedHasNotes_) take(StepsOf(*entry), false);
    }
    // Parts of chords are kept in steps; notes on tablature go from string to string.
    y_.snaps = dragged_.TypeId() == TypeCode::NoteRest;
    if (draggedHasNotes_) {
        const auto& stave = static_cast<const Stave&>(*dragged_.stave);
        const StaveState state = stave.GetPartStateBefore(
            EditContext(view_.GetPart(), nullptr), dragged_.bar->GetIndex(), *dragged_.GetItem());
        if (state.IsOnTablature()) y_.step = state.GetStaveLineSeparation() * (isLarge ? 2 : 1);
    }
    // Notes slide freely sideways, while the other parts of a chord snap in both directions.
    x_.snaps = y_.snaps && !draggedHasNotes_;
}

void SelectionMover::FindObjects(std::optional<POINT> press) {
    objects_.clear();
    // A dragged bar moves whole staves through the layout, so there are no single objects to
    // gather.
    if (dragged_.TypeId() == TypeCode::Bar) return;
    const EditContext reading(view_.GetPart(), nullptr);
    const int type = dragged_.TypeId();
    // Found once, before anything moves: MoveBracketEnd and MoveBarlineEnd get the total distance,
    // which counts from the state at the start.
    if (type == TypeCode::Bracket || type == TypeCode::Barline)
        groupEnd_ = LayoutMover(view_, reading).FindGroupEnd(dragged_);

    const ItemMover mover(view_, reading);
    MusicSelectionListIterator walk(view_.GetPart(), selection_);
    while (const Selection* entry = walk.Next()) {
        if (!entry->IsBarItem() || !entry->GetBar()) continue;
        Editable& object = *entry->GetObject();
        if (MovesAlone(object.TypeId()) && object.TypeId() != type) continue;
        // Only the object under the pointer gets the press and the part that was hit; the others
        // begin without either.
        const bool isDragged = &object == dragged_.object;
        MovedObject& moved = objects_.emplace_back();
        moved.hit = {object, entry->GetStave(), entry->GetBar(), isDragged ? dragged_.part : 0};
        moved.mask = entry->GetMask();
        mover.Begin(moved, isDragged ? press : std::nullopt);
    }
}

// The total counts from the press, not from the last call. With threshold 8 and step 16, totals of
// 5, 20, 30 and 33 give 0, 16, 0 and 16, and done ends at 32. Going back to 20 leaves -12 pending,
// which is less than a step, so nothing moves yet.
int SelectionMover::Axis::Advance(int total) {
    const int pending = total - done;
    // The threshold matters only until the first move. The test for zero keeps an axis with
    // threshold 0 from starting before the pointer has moved.
    if (!isStarted && std::abs(pending) >= threshold && pending != 0) isStarted = true;
    if (!isStarted) return 0;
    const int way = snaps && step > 0 ? pending / step * step : pending;
    // Only what is handed out is counted, so the rest of a step stays pending for the next call.
    done += way;
    return way;
}

// --- Drags and nudges ---

bool SelectionMover::StartDrag(const HitObject& hit, POINT press, bool mayMoveSideways) {
    mayMoveSideways_ = mayMoveSideways;
    return Prepare(hit, press, false);
}

bool SelectionMover::DragTo(int dx, int dy, KeyCode keys, const EditContext& edit) {
    const bool wasSideways = x_.isStarted;
    const int wayX = x_.Advance(dx);
    // Must come before y_ advances: a drag that passes both thresholds in the same call then
    // counts as sideways. Once the vertical axis has started first, the drag does not become a
    // sideways one.
    if (x_.isStarted && !wasSideways && !y_.isStarted) movesSideways_ = mayMoveSideways_;
    const int wayY = y_.Advance(dy);
    // Passes on the distances after snapping, so the totals agree with the sum of the moves made
    // so far.
    return (wayX != 0 || wayY != 0) && Move({wayX, wayY, x_.done, y_.done}, keys, edit);
}

// What nobody saw move finds its new place only now.
void SelectionMover::FinishDrag(const EditContext& edit) {
    ItemMover mover(view_, edit);
    for (MovedObject& object : objects_) {
        const bool isLine = object.hit.GetItem()->IsLine();
        // A line that went only up or down is not attached anew; other items are after a move in
        // either direction.
        const bool isMoved = x_.done != 0 || (!isLine && y_.done != 0);
        if (isMoved && !object.isShown && !draggedHasNotes_ && object.hit.GetItem()->GetBar())
            mover.Attach(object, DragWay::Once(x_.done, y_.done));
    }
    // Emptied so that a later call finds nothing to attach a second time.
    objects_.clear();
}

void SelectionMover::Nudge(const HitObject& object, Direction direction, bool isLarge, int steps,
                           bool keepsBelow) {
    if (!Prepare(object, std::nullopt, isLarge)) return;
    const bool isVertical = direction == Direction::Up || direction == Direction::Down;
    const int step = isVertical ? y_.step : x_.step;
    // Leaves before the edit is opened, so a nudge in a direction that has no step makes no edit.
    if (step == 0) return;
    // At least a pixel, or the user sees nothing; but notes go by whole steps.
    const int pixel = view_.GetViewTransform().PixelsToScoreLength(1);
    // If a pixel is worth 6 units, one step of 1 still moves an object by 6. Notes that go two
    // steps of 16 move by 32, whatever a pixel is worth.
    const int length = std::max(steps * step, isVertical && draggedHasNotes_ ? 0 : pixel);
    const bool isForward = direction == Direction::Up || direction == Direction::Right;
    const int way = isForward ? length : -length;
    // Set by hand, because a nudge does not pass through Axis::Advance, where a drag finds its
    // direction.
    movesSideways_ = !isVertical;
    const ScopedEdit edit = view_.BeginEdit(Texts::Move);
    // keepsBelow travels as the Shift key, which Move reads only when it moves the staves of a
    // bar.
    Move(isVertical ? DragWay::Once(0, way) : DragWay::Once(way, 0),
         KeyCode(keepsBelow ? KeyCode::kShift : 0), edit);
    (isVertical ? y_ : x_).done = way;
    // The distance had to be entered in the axis just above, since FinishDrag reads it there to
    // see whether anything moved.
    FinishDrag(edit);
}

// The dragged object alone decides what kind of move this is, whatever else is selected. The
// result tells DragTo whether there was a change.
bool SelectionMover::Move(const DragWay& way, KeyCode keys, const EditContext& edit) {
    const int bar = dragged_.bar->GetIndex();
    LayoutMover layout(view_, edit);
    switch (dragged_.TypeId()) {
    case TypeCode::Instrument: { // its name
        const Selection* const entry = selection_.FindEntry(edit, *dragged_.object);
        return entry && static_cast<Instrument&>(*dragged_.object)
                            .MoveNames(way.dx, way.dy, entry->GetMask(), edit);
    }
    case TypeCode::Bar:
        return way.dy != 0 && layout.MoveStaves(bar, way.dy, keys.IsShift());
    case TypeCode::Bracket:
        // Takes the total instead of the last way, as it is measured from the groupEnd_ found at
        // the start.
        return layout.MoveBracketEnd(dragged_, groupEnd_, way.totalDy);
    case TypeCode::Barline:
        return layout.MoveBarlineEnd(dragged_, groupEnd_, way.totalDy);
    case TypeCode::SpecialBarline:
        return movesSideways_ && layout.MovePosition(bar, kBarEnd, way.dx);
    case TypeCode::BarSpacing:
        // Part 0 moves only in a drag that began sideways; the other parts follow in both
        // directions.
        if (dragged_.part == 0 && !movesSideways_) return false;
        return layout.MoveBarPart(dragged_, way.dx, way.dy);
    default:
        return MoveObjects(way, keys.IsCtrl(), edit);
    }
}

bool SelectionMover::MoveObjects(const DragWay& way, bool isFree, const EditContext& edit) {
    ItemMover mover(view_, edit);
    NoteFollowers followers;
    // A loop of its own, because the followers of all the chords must be collected before the
    // first chord moves. Follow then comes after the last one has moved.
    for (const MovedObject& object : objects_) {
        const bool movesNotes = way.dy != 0 && object.hit.TypeId() == TypeCode::NoteRest &&
                                object.hit.GetItem()->GetBar();
        const int bar = movesNotes ? object.hit.bar->GetIndex() : 0;
        if (movesNotes) followers.Collect(*object.hit.stave, bar, bar);
    }
    for (MovedObject& object : objects_) {
        if (!object.hit.GetItem()->GetBar()) continue; // it went with something else
        if (object.hit.TypeId() == TypeCode::NoteRest)
            MoveChord(object, way, edit);
        else if (draggedHasNotes_)
            mover.MoveVertically(object, way.dy);
        else
            mover.Move(object, way, isFree);
        // A move may put the object in another bar or on another stave, and the next Move reads
        // its bar from dragged_.
        if (object.hit.object == dragged_.object) dragged_ = object.hit;
    }
    followers.Follow(edit);
    return !objects_.empty();
}

void SelectionMover::MoveChord(MovedObject& object, const DragWay& way, const EditContext& edit) {
    NoteRest& chord = static_cast<NoteRest&>(*object.hit.object);
    const bool hasNotes = object.mask.AnyIn(NoteRestPart::Notes, NoteRestPart::Accidentals);
    // Only a drag that began sideways shifts notes in time order on the page: a grace note moves
    // by itself, any other chord takes its whole position in the bar along.
    if (hasNotes && way.dx != 0 && movesSideways_) {
        if (chord.IsGraceNote())
            ItemMover(view_, edit).MoveGraceNote(object, way);
        else
            LayoutMover(view_, edit)
                .MovePosition(object.hit.bar->GetIndex(), chord.Position(), way.dx);
    }
    const int bar = object.hit.bar->GetIndex();
    const auto& stave = static_cast<const Stave&>(*object.hit.stave);
    const StaveState state = GetStateWhereShown(chord, edit);
    ChordEditor editor(chord, object.mask, state, object.hit.bar->Context(edit));
    // Without selected notes, only parts such as accidentals or articulations move, and the
    // selection and the sound stay out of it.
    if (!hasNotes) return editor.DragParts(way.dx, way.dy);
    if (way.dy == 0) return;
    editor.DragNotesVertically(way.dy);
    MoveHeldNotes(editor, selection_, edit);
    // The drag can change which notes of the chord the mask stands for, so it is read back from
    // the editor. The next step of the drag starts from this mask, and the entry in the selection
    // must match it.
    object.mask = editor.GetSelected();
    Selection* const entry = selection_.IsRange() ? nullptr : selection_.FindEntry(edit, chord);
    if (entry && !(entry->GetMask() == object.mask))
        entry->SetMask(object.mask, object.hit.bar->Context(edit));
    // Only the chord under the pointer sounds, not the others that move with it.
    if (&chord == dragged_.object && owner_.GetViewOptions().soundsDraggedNotes)
        owner_.PlayNotes(chord, music_, stave, bar, false);
}
