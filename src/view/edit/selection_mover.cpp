#include "view/edit/selection_mover.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "layout/page.h"
#include "layout/place_finder.h"
#include "score/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/changed_bars.h"
#include "score/chord_editor.h"
#include "score/edits/item_placer.h"
#include "score/instruments/instrument.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/note_rest.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/stave.h"
#include "score/stave_state.h"
#include "score/system_stave.h"
#include "score/undo/edit_history.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Notes go by steps of the stave, and by octaves.
constexpr PositionSteps kNoteSteps{{48, 8}, {1, 16}, {32, 112}};

// These move alone, by steps of their own.
bool MovesAlone(int type) {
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

// Selected parts of a bar line's spacing: the left and the right indent of its system.
constexpr int kLeftIndentPart = 1;
constexpr int kRightIndentPart = 3;

// How an item finds its place in the music when it is dragged; others keep theirs.
std::optional<Snap> SnapOfDragged(const Item& item) {
    switch (item.TypeId()) {
    case TypeCode::Clef:
        return Snap::Clef;
    case TypeCode::KeySignature:
        return Snap::Barline;
    case TypeCode::LyricItem:
        return Snap::Lyric;
    case TypeCode::GuitarFrame:
        return Snap::ChordDiagram;
    case TypeCode::Text:
    case TypeCode::SymbolItem:
        return Snap::Symbol;
    default:
        return std::nullopt;
    }
}

// Slurs go from note to note.
Snap SnapOfLine(const Line& line) {
    return line.IsMagnetic() ? Snap::Slur : Snap::Symbol;
}

} // namespace

SelectionMover::SelectionMover(ScoreView& view, ScoreViewOwner& owner)
    : view_(view), owner_(owner), music_(view.GetMusic()), selection_(music_.GetSelectionList()) {}

// --- Thresholds and steps ---

bool SelectionMover::HasSelectedNotes(const Editable& object) const {
    if (object.TypeId() != TypeCode::NoteRest || selection_.IsRange()) return false;
    const Selection* const entry = selection_.FindEntry(view_.GetPart(), object);
    return entry && entry->GetMask().AnyIn(NoteRestPart::Notes, NoteRestPart::Accidentals);
}

PositionSteps SelectionMover::StepsOf(const Editable& object, bool hasNotes) const {
    return hasNotes ? kNoteSteps : object.TypeInfo();
}

bool SelectionMover::Prepare(const HitObject& hit, bool isLarge) {
    const bool isBar = hit.TypeId() == TypeCode::Bar;
    if (!hit.bar || !hit.stave || isBar != selection_.IsRange()) return false;
    if (!isBar && !selection_.FindEntry(view_.GetPart(), *hit.object)) return false;
    dragged_ = hit;
    draggedHasNotes_ = HasSelectedNotes(*hit.object);
    movesSideways_ = false;
    x_ = {};
    y_ = {};
    ChooseSteps(isLarge);
    return true;
}

// The largest thresholds and steps of what moves together.
void SelectionMover::ChooseSteps(bool isLarge) {
    const auto take = [&](const PositionSteps& steps, bool replaces) {
        const PositionSteps::Pair step = isLarge ? steps.LargeStep : steps.Step;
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
        const bool hasNotes = HasSelectedNotes(object);
        if (!hasNotes || draggedHasNotes_) take(StepsOf(object, hasNotes), false);
    }
    y_.snaps = draggedHasNotes_;
}

int SelectionMover::Axis::Advance(int total) {
    const int pending = total - done;
    if (!isStarted && std::abs(pending) >= threshold && pending != 0) isStarted = true;
    if (!isStarted) return 0;
    const int way = snaps && step > 0 ? pending / step * step : pending;
    done += way;
    return way;
}

// --- Drags and nudges ---

bool SelectionMover::StartDrag(const HitObject& hit, bool mayMoveSideways) {
    mayMoveSideways_ = mayMoveSideways;
    return Prepare(hit, false);
}

bool SelectionMover::DragTo(int dx, int dy, bool keepsBelow, const EditContext& edit) {
    const bool wasSideways = x_.isStarted;
    const int wayX = x_.Advance(dx);
    if (x_.isStarted && !wasSideways && !y_.isStarted) movesSideways_ = mayMoveSideways_;
    const int wayY = y_.Advance(dy);
    return (wayX != 0 || wayY != 0) && Move(wayX, wayY, keepsBelow, edit);
}

void SelectionMover::Nudge(const HitObject& object, Direction direction, bool isLarge, int steps,
                           bool keepsBelow) {
    if (!Prepare(object, isLarge)) return;
    const bool isVertical = direction == Direction::Up || direction == Direction::Down;
    const int step = isVertical ? y_.step : x_.step;
    if (step == 0) return;
    // At least a pixel, or the user sees nothing.
    const int pixel = view_.GetViewTransform().PixelsToScoreLength(1);
    const int way = std::max(steps * step, isVertical && y_.snaps ? 0 : pixel);
    const bool isForward = direction == Direction::Up || direction == Direction::Right;
    const int signedWay = isForward ? way : -way;
    movesSideways_ = !isVertical;
    const ScopedEdit edit(music_, ResId(5040_text).GetString(), view_.GetPart().part);
    Move(isVertical ? 0 : signedWay, isVertical ? signedWay : 0, keepsBelow, edit);
}

bool SelectionMover::Move(int dx, int dy, bool keepsBelow, const EditContext& edit) {
    const int bar = dragged_.bar->GetIndex();
    switch (dragged_.TypeId()) {
    case TypeCode::Instrument: { // its name
        const Selection* const entry = selection_.FindEntry(edit, *dragged_.object);
        return entry &&
               static_cast<Instrument&>(*dragged_.object).MoveNames(dx, dy, entry->GetMask(), edit);
    }
    case TypeCode::Bar:
        return dy != 0 && MoveStaves(dy, keepsBelow, edit);
    case TypeCode::SpecialBarline:
        return MovePosition(bar, kBarEnd, dx, edit);
    case TypeCode::BarSpacing:
        if (dragged_.part == kLeftIndentPart || dragged_.part == kRightIndentPart)
            return MoveIndents(dx, edit);
        return MovePosition(bar, kBarEnd, dx, edit);
    default:
        return MoveItems(dx, dy, edit);
    }
}

bool SelectionMover::MoveItems(int dx, int dy, const EditContext& edit) {
    struct Target {
        HitObject hit;
        BitMask192 mask;
    };
    std::vector<Target> targets; // moving changes the selection
    MusicSelectionListIterator walk(edit, selection_);
    while (const Selection* entry = walk.Next())
        if (entry->IsBarItem() && entry->GetBar())
            targets.push_back(
                {{*entry->GetObject(), entry->GetStave(), entry->GetBar(), 0}, entry->GetMask()});

    for (const Target& target : targets) {
        const Item& item = *target.hit.GetItem();
        const bool isDragged = &item == dragged_.object;
        if (MovesAlone(item.TypeId()) && !isDragged && item.TypeId() != dragged_.TypeId()) continue;
        if (item.TypeId() == TypeCode::NoteRest)
            MoveChord(target.hit, target.mask, dx, dy, edit);
        else if (draggedHasNotes_) // things beside moving notes only go up and down with them
            MoveItem(target.hit, 0, dy, edit);
        else if (item.IsLine())
            MoveLine(target.hit, target.mask, dx, dy, edit);
        else
            MoveItem(target.hit, dx, dy, edit);
    }
    return !targets.empty();
}

void SelectionMover::MoveChord(const HitObject& target, const BitMask192& mask, int dx, int dy,
                               const EditContext& edit) {
    NoteRest& chord = static_cast<NoteRest&>(*target.object);
    const int bar = target.bar->GetIndex();
    const StaveState state =
        static_cast<const Stave&>(*target.stave).GetPartStateBefore(edit, bar, chord);
    ChordEditor editor(chord, mask, state, target.bar->Context(edit));
    if (!mask.AnyIn(NoteRestPart::Notes, NoteRestPart::Accidentals))
        return editor.DragParts(dx, dy);

    if (dx != 0 && movesSideways_) MovePosition(bar, chord.Position(), dx, edit);
    if (dy == 0) return;
    editor.DragNotesVertically(dy);
    Selection* const entry = selection_.IsRange() ? nullptr : selection_.FindEntry(edit, chord);
    if (entry && !(entry->GetMask() == editor.GetSelected()))
        entry->SetMask(editor.GetSelected(), target.bar->Context(edit));
    const bool isDragged = &chord == dragged_.object;
    if (isDragged && owner_.GetSoundNoteDrags())
        owner_.PlayNotes(chord, music_, static_cast<const Stave&>(*target.stave), bar, false);
}

void SelectionMover::MoveLine(const HitObject& target, const BitMask192& mask, int dx, int dy,
                              const EditContext& edit) {
    Line& line = static_cast<Line&>(*target.object);
    const BarEditContext context = target.bar->Context(edit);
    const auto sum = [](int a, int b) { return static_cast<int16_t>(a + b); };
    const auto moved = [&](LineOffset offset) {
        return LineOffset{sum(offset.x, dx), sum(offset.y, dy)};
    };
    const auto moveStart = [&] {
        line.SetDx(sum(line.GetDx(edit), dx), context);
        line.SetDy(sum(line.GetDy(edit), dy), context);
    };
    const auto moveEnd = [&] {
        line.SetRhDx(sum(line.GetRhDx(edit), dx), context);
        line.SetRhDy(sum(line.GetRhDy(edit), dy), context);
    };
    const auto isAlone = [&](int handle) { return mask.OnlyIn(handle, handle + 1); };
    if (isAlone(Line::BreakEndHandle))
        return line.SetFirstSegmentOffset(moved(line.GetFirstSegmentOffset(edit)), context);
    if (isAlone(Line::BreakStartHandle))
        return line.SetSecondSegmentOffset(moved(line.GetSecondSegmentOffset(edit)), context);
    const bool isEnd = isAlone(Line::EndHandle);
    const bool isStart = isAlone(Line::StartHandle);
    if (!isEnd) moveStart();
    if (!isStart) moveEnd();
    if (dx == 0 || line.TypeId() == TypeCode::Tuplet) return;
    if (isEnd)
        ReattachLineEnd(target, edit);
    else
        ReattachLine(target, !isStart, edit);
}

void SelectionMover::MoveItem(const HitObject& target, int dx, int dy, const EditContext& edit) {
    Item& item = *target.GetItem();
    const BarEditContext context = target.bar->Context(edit);
    if (dx != 0) item.SetDx(static_cast<int16_t>(item.GetDx(edit) + dx), context);
    if (dy != 0) item.SetDy(static_cast<int16_t>(item.GetDy(edit) + dy), context);
    Reattach(target, edit);
}

// Where something on the same page would hang that stands so far from a place of the music.
std::optional<FoundPlace> SelectionMover::FindPlaceBeside(const StaveBase& stave,
                                                          const BarPlace& place, int dx, int dy,
                                                          uint8_t voices, Snap snap,
                                                          const EditContext& edit) const {
    const Page* const page = view_.GetPage(view_.GetGeometry().GetPageIndexOfBar(place.bar));
    const System* const system = page ? page->FindSystemOfBar(place.bar) : nullptr;
    if (!system || stave.IsSystemStave()) return std::nullopt;
    const StaveLayout* const from = system->FindStaveLayout(static_cast<const Stave&>(stave));
    if (!from) return std::nullopt;
    PlaceQuery query;
    query.x = music_.GetScoreBar(place.bar).GetXForPosition(edit.part, place.position) + dx;
    query.y = from->y + dy;
    query.snap = snap;
    query.voices = voices;
    return PlaceFinder(*page).Find(query);
}

// An item that was dragged over to other music hangs on that from now on, and stays where it is on
// the page.
void SelectionMover::Reattach(const HitObject& target, const EditContext& edit) {
    Item& item = *target.GetItem();
    const std::optional<Snap> snap = SnapOfDragged(item);
    if (!snap) return;
    const int bar = target.bar->GetIndex();
    const std::optional<FoundPlace> place =
        FindPlaceBeside(*target.stave, {bar, item.Position()}, item.GetDx(edit), item.GetDy(edit),
                        item.Voices(), *snap, edit);
    if (!place) return;
    Stave& stave = music_.GetStaveAt(place->stave);
    const bool isSame =
        &stave == target.stave && place->bar == bar && place->position == item.Position();
    if (isSame) return;

    ItemPlacer(music_, edit).Move(item, stave, place->bar, place->position);
    Bar* const newBar = item.GetBar();
    if (!newBar) return;
    const BarEditContext context = newBar->Context(edit);
    item.SetDx(static_cast<int16_t>(place->dx), context);
    item.SetDy(static_cast<int16_t>(place->dy), context);
    if (dragged_.object == &item) dragged_ = {item, &newBar->GetStave(), newBar, dragged_.part};
}

// The same for the start of a line. Its end stays, or comes along.
void SelectionMover::ReattachLine(const HitObject& target, bool withEnd, const EditContext& edit) {
    Line& line = static_cast<Line&>(*target.object);
    const BarPlace before{target.bar->GetIndex(), line.Position()};
    const int oldDx = line.GetDx(edit);
    const std::optional<FoundPlace> place = FindPlaceBeside(
        *target.stave, before, oldDx, line.GetDy(edit), line.Voices(), SnapOfLine(line), edit);
    if (!place || &music_.GetStaveAt(place->stave) != target.stave) return;
    const int32_t way = music_.GetBarStartPosition(place->bar) + place->position -
                        music_.GetBarStartPosition(before.bar) - before.position;
    const int32_t duration = withEnd ? line.GetDuration() : line.GetDuration() - way;
    if (way == 0 || duration <= 0) return;

    ItemPlacer(music_, edit)
        .Move(line, music_.GetStaveAt(place->stave), place->bar, place->position);
    Bar* const bar = line.GetBar();
    if (!bar) return;
    const BarEditContext context = bar->Context(edit);
    const int dx = line.IsMagnetic() ? 0 : place->dx;
    line.SetDuration(duration, context);
    line.SetDx(static_cast<int16_t>(dx), context);
    if (withEnd) line.SetRhDx(static_cast<int16_t>(line.GetRhDx(edit) + dx - oldDx), context);
    if (dragged_.object == &line) dragged_ = {line, target.stave, bar, dragged_.part};
}

void SelectionMover::ReattachLineEnd(const HitObject& target, const EditContext& edit) {
    Line& line = static_cast<Line&>(*target.object);
    const int32_t start = target.bar->GetStartPosition() + line.Position();
    BarPlace end = music_.PositionToBar(start + line.GetDuration());
    // What lasts to the end of a bar ends before its barline.
    if (end.position == 0 && end.bar > 1 && !line.IsMagnetic())
        end = {end.bar - 1, static_cast<int16_t>(music_.GetBarLength(end.bar - 1))};
    if (end.bar > music_.GetNumBars()) return;
    const std::optional<FoundPlace> place =
        FindPlaceBeside(*target.stave, end, line.GetRhDx(edit), line.GetRhDy(edit), line.Voices(),
                        SnapOfLine(line), edit);
    if (!place || &music_.GetStaveAt(place->stave) != target.stave) return;
    const bool isAtBarline = place->position >= music_.GetBarLength(place->bar) - 1;
    const int32_t position = isAtBarline ? music_.GetBarLength(place->bar) : place->position;
    const int32_t duration = music_.GetBarStartPosition(place->bar) + position - start;
    if (duration <= 0 || duration == line.GetDuration()) return;
    const BarEditContext context = target.bar->Context(edit);
    line.SetDuration(duration, context);
    line.SetRhDx(static_cast<int16_t>(line.IsMagnetic() ? 0 : place->dx), context);
}

// --- Room between notes, staves and margins ---

// The room before a position of a bar, which keeps what the notes need at least.
bool SelectionMover::MovePosition(int bar, int position, int dx, const EditContext& edit) {
    if (dx == 0 || !movesSideways_) return false;
    bool isMoved = false;
    music_.GetScoreBar(bar).ChangeSpacings(edit, [&](SpacingList& list) {
        const int index = position == kBarEnd ? list.Count() - 2 : list.FindFrom(position);
        if (index <= 0 || index > list.Count() - 2) return;
        Spacing& entry = list[index];
        const int gap = std::max(entry.GetGapBefore() + dx, 1);
        isMoved = gap != entry.GetGapBefore();
        entry.SetGapBefore(gap);
    });
    return isMoved;
}

bool SelectionMover::MoveIndents(int dx, const EditContext& edit) {
    if (dx == 0) return false;
    const int bar = dragged_.bar->GetIndex();
    const Page* const page = view_.GetPage(view_.GetGeometry().GetPageIndexOfBar(bar));
    const System* const system = page ? page->FindSystemOfBar(bar) : nullptr;
    if (!system) return false;
    BarSpacing& spacing = music_.GetScoreBar(bar);
    const int room = system->GetWidth() / 2;
    if (dragged_.part == kLeftIndentPart)
        spacing.SetLhsIndent(std::clamp(spacing.GetLhsIndent(edit.part) + dx, 0, room), edit);
    else
        spacing.SetRhsIndent(std::clamp(spacing.GetRhsIndent(edit.part) - dx, 0, room), edit);
    return true;
}

bool SelectionMover::MoveStaves(int dy, bool keepsBelow, const EditContext& edit) {
    const int bar = dragged_.bar->GetIndex();
    const Page* const page = view_.GetPage(view_.GetGeometry().GetPageIndexOfBar(bar));
    const System* const system = page ? page->FindSystemOfBar(bar) : nullptr;
    const StaveSet staves = selection_.GetRange().FilteredStaves(music_, edit);
    if (!system || staves.IsEmpty()) return false;
    const std::vector<StaveLayout>& layouts = system->GetStaves();
    const auto indexOf = [&](int stave) {
        const auto found =
            std::find_if(layouts.begin(), layouts.end(),
                         [&](const StaveLayout& each) { return each.index == stave; });
        return static_cast<int>(found - layouts.begin());
    };
    const int top = indexOf(std::max(staves.First(), 0));
    const int bottom = indexOf(staves.Last());
    const int count = static_cast<int>(layouts.size());
    if (top >= count) return false;
    // The room above a system is kept as the gap below the system stave.
    StaveBase& upper =
        top > 0 ? static_cast<StaveBase&>(*layouts[top - 1].stave) : music_.GetSystemStave();
    const int above = top > 0 ? layouts[top - 1].gapBelow : system->GetSystemGap();
    dy = std::min(dy, above - 1);
    const bool changesBelow = keepsBelow && bottom + 1 < count;
    if (changesBelow) dy = std::max(dy, 1 - layouts[bottom].gapBelow);
    if (dy == 0) return false;
    const int below = changesBelow ? layouts[bottom].gapBelow + dy : 0;
    Stave* const lowest = changesBelow ? layouts[bottom].stave : nullptr;
    const int first = system->GetFirstBar();
    const int end = system->GetEndBar();
    const PartIdSet& parts = music_.GetParts().GetPartIds();
    const auto setGap = [&](StaveBase& stave, int gap) {
        for (int i = first; i < end; ++i)
            stave.GetBarAt(i)->ChangeGapBelowStave(static_cast<int16_t>(gap), parts, edit);
    };
    setGap(upper, above - dy);
    if (lowest) setGap(*lowest, below);
    return true;
}
