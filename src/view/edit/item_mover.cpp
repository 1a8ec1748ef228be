/*
 * Carries out the steps of a drag. A step first changes the stored offsets; then, if the object's
 * bar is shown, the music near its new place is looked up and the object is hung there with the
 * offset that remains. Begin has to run before the first Move, as it notes in the MovedObject what
 * later steps count from: scales, grip, page position and lift. Once an object has changed its
 * bar, its hit is renewed, and edit contexts have to be taken from that again.
 */
#include "view/edit/item_mover.h"

#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/songs.h"
#include "score/bars/system_item_positions.h"
#include "score/bars/system_places.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/line_style.h"
#include "score/lines/arpeggio_reach.h"
#include "score/lines/system_line.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/pictures/graphic.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/key_signature.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "view/edit/item_snap.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

namespace {

bool IsAlone(const BitMask192& mask, int handle) {
    return mask.OnlyIn(handle, handle + 1);
}

LineOffset Moved(LineOffset offset, int dx, int dy) {
    return {static_cast<int16_t>(offset.x + dx), static_cast<int16_t>(offset.y + dy)};
}

// At which stave of the system the user has a line of all of it; 0 stands for every one.
int PlaceOfHandle(const BitMask192& mask) {
    const int first = SystemLine::GetHandle(0, false);
    const int handle = mask.NextBit(first);
    // Each place has two handles in a row, so half the distance from the first one gives the
    // place: 5 past it is place 2. Several handles at once, or none from the first on, count as 0.
    return handle < 0 || !mask.HasExactlyOne() ? 0 : (handle - first) / 2;
}

int FirstMidPoint(const BitMask192& mask, const Slur& slur) {
    const int bit = mask.NextBit(Slur::kFirstMidPointHandle);
    const int index = bit - Slur::kFirstMidPointHandle;
    // A slur without middle points is still taken to have the handle with index 0, hence the count
    // of at least one. A handle past the last middle point answers -1.
    return bit >= 0 && index < std::max(slur.CountMidPoints(), 1) ? index : -1;
}

} // namespace

ItemMover::ItemMover(ScoreView& view, const EditContext& edit)
    : view_(view), music_(view.GetMusic()), edit_(edit) {}

// --- Where things are ---

ItemMover::Place ItemMover::FindBar(int bar) const {
    const int index = view_.GetGeometry().GetPageIndexOfBar(bar);
    const Page* const page = view_.GetPage(index);
    // Page and system may come out null, so they have to be tested before they are followed.
    return {page, page ? page->FindSystemOfBar(bar) : nullptr, index};
}

int ItemMover::GetX(const BarPlace& place) const {
    return music_.GetScoreBar(place.bar).GetXForPosition(edit_.part, place.position);
}

// Heights on small staves are stored as on others.
int ItemMover::ToStaveSize(const StaveBase& stave, int length) const {
    // The system stave has to be ruled out first, as the cast holds only for other staves.
    if (stave.IsSystemStave() || !static_cast<const Stave&>(stave).Small().Get(edit_))
        return length;
    const int percent = music_.GetEngravingRules().GetSmallStaveScale(edit_);
    // At a scale of 75, a drawn length of 30 is stored as 40. The division drops fractions, which
    // is why Move and MoveLine convert running totals and not single steps.
    return percent > 0 ? length * 100 / percent : length;
}

// Selecting something may have left them to be drawn again.
const VisiblePageList& ItemMover::GetDrawnPages() const {
    // Regions are recorded by painting, so the view is repainted before they are first used;
    // isDrawn_ spares later calls the same work.
    if (!isDrawn_) view_.Repaint(true);
    isDrawn_ = true;
    return view_.GetVisiblePages();
}

// Asking for the page of a bar would lay out all pages before it.
bool ItemMover::IsShown(int bar) const {
    return std::ranges::any_of(view_.GetVisiblePages(), [&](const VisiblePage& visible) {
        const Page* const page = view_.GetPage(visible.index);
        return page && bar >= page->GetFirstBar() && bar < page->GetEndBar();
    });
}

// A slur over several systems has such a handle in each: the one that was pressed counts.
static std::optional<Slur::Grip> FindGrip(const VisiblePageList& pages, const Slur& slur, int index,
                                          std::optional<POINT> press) {
    std::optional<Slur::Grip> found;
    int64_t distance = 0;
    for (const VisiblePage& page : pages) {
        const DrawnRegion* baseline = nullptr;
        for (const DrawnRegion& region : page.regions) {
            if (region.item != &slur) continue;
            // A handle is measured from the baseline recorded last before it on its page. Handles
            // that come before any baseline are skipped.
            if (region.shape == DrawnRegion::Shape::Baseline) baseline = &region;
            if (!baseline || region.kind != Slur::GetMidPointHandle(index)) continue;
            const int x = (region.left + region.right) / 2;
            const int y = (region.top + region.bottom) / 2;
            const int64_t away =
                press ? std::abs(press->x - page.x - x) + std::abs(press->y - y) : 0;
            // The smallest sum of sideways and vertical distance wins. Without a press it is 0 for
            // each handle, so the first one found stays.
            if (found && away >= distance) continue;
            distance = away;
            found = {index,
                     {baseline->right - baseline->left, baseline->bottom - baseline->top},
                     {x - baseline->left, y - baseline->top}};
        }
    }
    return found;
}

void ItemMover::Begin(MovedObject& object, std::optional<POINT> press) const {
    const Item* const item = object.hit.GetItem();
    if (!item) return;
    // Noted once for the drag. Attach is skipped for an object out of sight, since finding its
    // page could lay out all those before it.
    object.isShown = IsShown(object.hit.bar->GetIndex());
    switch (item->TypeId()) {
    case TypeCode::Slur: {
        const Slur& slur = static_cast<const Slur&>(*item);
        const int index = FirstMidPoint(object.mask, slur);
        // A slur is bent only when a middle handle was taken without the whole slur; otherwise the
        // grip stays empty and it moves like other lines.
        if (index >= 0 && !object.mask.Test(Line::WholeHandle))
            object.grip = FindGrip(GetDrawnPages(), slur, index, press);
        break;
    }
    case TypeCode::Graphic:
        object.xScale = static_cast<const Graphic*>(item)->GetXScale(edit_);
        object.yScale = static_cast<const Graphic*>(item)->GetYScale(edit_);
        break;
    case TypeCode::NoteRest:
        // Where the grace note stands on the page at the start; MoveGraceNote adds the total way
        // to this.
        if (static_cast<const NoteRest*>(item)->IsGraceNote())
            object.pageX =
                GetX({object.hit.bar->GetIndex(), item->Position()}) + item->GetDx(edit_);
        break;
    default:
        // Called only for its repaint, which brings the regions up to date for FindRegionOf.
        GetDrawnPages();
        const auto [page, region] = view_.FindRegionOf(*item);
        if (!region) break;
        object.lift = ToStaveSize(*object.hit.stave, region->lift);
        if (object.hit.stave->IsSystemStave()) object.pageY = (region->top + region->bottom) / 2;
    }
}

// --- Moving ---

void ItemMover::Move(MovedObject& object, const DragWay& way, bool isFree) {
    Item& item = *object.hit.GetItem();
    if (item.IsLine()) return object.grip ? ShapeSlur(object, way) : MoveLine(object, way);
    // Resizing counts from the scales noted in Begin and from the total way, so the steps do not
    // build on each other's rounding.
    if (auto* graphic = As<Graphic>(item); graphic && IsAlone(object.mask, Graphic::ResizeHandle))
        return graphic->Resize({object.xScale, object.yScale}, !isFree, way.totalDx, way.totalDy,
                               object.hit.bar->Context(edit_));
    // Goes on from the offset that the last step left, even if the item's own has changed since:
    // with 30 noted, 10 in the item and a step of 5, dx is 25 and the item comes to 35.
    const int dx = way.dx + object.dx.value_or(item.GetDx(edit_)) - item.GetDx(edit_);
    if (item.TypeId() == TypeCode::KeySignature) {
        MoveKey(object, dx);
    } else {
        // The difference of two converted totals loses nothing over many steps. At a scale of 75,
        // three steps of 1 give 1, 1 and 2, together 4; converted one by one they would give only
        // 3.
        MoveItem(object, dx,
                 ToStaveSize(*object.hit.stave, way.totalDy) -
                     ToStaveSize(*object.hit.stave, way.totalDy - way.dy));
        if (object.isShown) Attach(object, way);
    }
    // Read after Attach, which may have replaced the offset by one that counts from another place.
    object.dx = object.hit.GetItem()->GetDx(edit_);
}

void ItemMover::Attach(MovedObject& object, const DragWay& way) {
    const Item& item = *object.hit.GetItem();
    if (item.IsLine()) {
        if (object.grip || item.TypeId() == TypeCode::Tuplet) return;
        // The end handle alone moves the end, the start handle alone moves the start while the end
        // stays, and any other mask takes both along. LieAtNewNote comes last because it takes
        // away the offset that reattaching has left.
        if (IsAlone(object.mask, Line::EndHandle))
            ReattachLineEnd(object);
        else
            ReattachLine(object, !IsAlone(object.mask, Line::StartHandle));
        return LieAtNewNote(object);
    }
    if (object.hit.stave->IsSystemStave()) return ReattachToSystem(object, way);
    Reattach(object, way.totalDx != 0);
}

void ItemMover::MoveVertically(MovedObject& object, int dy) {
    MoveItem(object, 0, ToStaveSize(*object.hit.stave, dy));
}

void ItemMover::MoveItem(MovedObject& object, int dx, int dy) {
    Item& item = *object.hit.GetItem();
    if (dx != 0)
        item.SetDx(static_cast<int16_t>(item.GetDx(edit_) + dx), object.hit.bar->Context(edit_));
    // Without vertical movement the lift is kept for later, so a sideways drag does not turn it
    // into a stored height.
    if (dy == 0) return;
    KeepDrawnHeight(object);
    MoveHeight(object, dy);
}

void ItemMover::KeepDrawnHeight(MovedObject& object) {
    // The lift is added once and set to 0 for later steps: a stored height of 10 with a lift of 25
    // becomes 35, and a first step of 5 then makes it 40. Lines get it at both ends, which keeps
    // their slope.
    const int lift = std::exchange(object.lift, 0);
    if (lift == 0) return;
    Item& item = *object.hit.GetItem();
    const BarEditContext context = object.hit.bar->Context(edit_);
    if (auto* const system = dynamic_cast<SystemLine*>(&item)) {
        const int place = PlaceOfHandle(object.mask);
        for (const bool atEnd : {false, true})
            system->NudgePositions(lift, BitMask192(SystemLine::GetHandle(place, atEnd)), context);
        return;
    }
    MoveHeight(object, lift);
    auto* line = As<Line>(item);
    if (!line) return;
    line->SetRhDy(static_cast<int16_t>(line->GetRhDy(edit_) + lift), context);
}

// Objects of the whole system have a height at every stave that shows them.
void ItemMover::MoveHeight(MovedObject& object, int dy) {
    Item& item = *object.hit.GetItem();
    const BarEditContext context = object.hit.bar->Context(edit_);
    if (item.TypeId() == TypeCode::TimeSignature) return; // always in the middle of its staves
    // The mask picks which of the heights change; an item without such a list has only its own.
    if (SystemItemPositions* const places = item.GetYPositions())
        places->NudgePositions(item, dy, object.mask, context);
    else
        item.SetDy(static_cast<int16_t>(item.GetDy(edit_) + dy), context);
}

// A key of all staves goes with its copies on the others.
void ItemMover::MoveKey(MovedObject& object, int dx) {
    auto& key = static_cast<KeySignature&>(*object.hit.GetItem());
    // Each copy is changed in the context of its own bar, as the copies hang on different staves.
    for (KeySignature* copy : ItemPlacer(music_, edit_).GetCopies(key))
        copy->SetDx(static_cast<int16_t>(copy->GetDx(edit_) + dx), copy->GetBar()->Context(edit_));
    Reattach(object, dx != 0);
}

void ItemMover::MoveGraceNote(MovedObject& object, const DragWay& way) {
    auto& chord = static_cast<NoteRest&>(*object.hit.GetItem());
    const BarPlace from{object.hit.bar->GetIndex(), chord.Position()};
    // It belongs to the note after it.
    const std::optional<FoundPlace> to =
        FindPlaceBeside(object, from, object.pageX + way.totalDx - GetX(from), 0, Snap::Following);
    if (!to || (to->bar == from.bar && to->position == from.position)) return;
    Bar& bar = *object.hit.stave->GetBarAt(to->bar);
    // At the barline there is no note after it in this bar that it could belong to.
    if (to->position >= bar.GetLength()) return;
    const MusicSelectionList& selection = music_.GetSelectionList();
    // The grace note stays where it is when another selected note or rest stands at the new
    // position.
    for (const Item* item : bar.Items()) {
        const bool isOther = item != &chord && item->TypeId() == TypeCode::NoteRest &&
                             item->Position() == to->position;
        if (isOther && selection.FindEntry(edit_, *item)) return;
    }
    MoveTo(object, *object.hit.stave, {to->bar, to->position});
}

void ItemMover::ShapeSlur(MovedObject& object, const DragWay& way) {
    const StaveBase& stave = *object.hit.stave;
    // Worked out anew from the grip and the total way at each step. Only heights are converted to
    // the size of the stave, and the way is added before that, so rounding happens once.
    Slur::Grip to = *object.grip;
    to.baseline.y = ToStaveSize(stave, to.baseline.y);
    to.point.x += way.totalDx;
    to.point.y = ToStaveSize(stave, to.point.y + way.totalDy);
    static_cast<Slur&>(*object.hit.GetItem())
        .DragMidPoint(to, music_.GetEngravingRules(), object.hit.bar->Context(edit_));
}

bool ItemMover::IsBroken(const Line& line) const {
    const Place first = FindBar(line.GetBar()->GetIndex());
    // The end is exclusive: in bars of 1000, a line from 0 to 1000 is looked up at 999 and so
    // counts as within the first bar. A line without length is looked up at its start.
    const int32_t last = std::max(line.GetEnd() - 1, line.GetStart());
    return first && !first.system->Contains(music_.PositionToBar(last).bar);
}

void ItemMover::MoveLine(MovedObject& object, const DragWay& way) {
    Line& line = static_cast<Line&>(*object.hit.GetItem());
    const BarEditContext context = object.hit.bar->Context(edit_);
    // Gives back, once, the offset that LieAtNewNote took away, so that the line goes on from the
    // pointer and not from the note it was put at.
    const int dx = way.dx + std::exchange(object.pull, 0);
    const int dy = ToStaveSize(*object.hit.stave, way.totalDy) -
                   ToStaveSize(*object.hit.stave, way.totalDy - way.dy);
    // Has to come before the offsets are read: start.y and end.y are set as absolute values below
    // and would otherwise undo the lift.
    if (dy != 0) KeepDrawnHeight(object);
    // The two break handles change only the offset of their own piece of the line and return; its
    // start and end stay at their music.
    if (IsAlone(object.mask, Line::BreakEndHandle))
        return line.SetFirstSegmentOffset(Moved(line.GetFirstSegmentOffset(edit_), dx, dy),
                                          context);
    if (IsAlone(object.mask, Line::BreakStartHandle))
        return line.SetSecondSegmentOffset(Moved(line.GetSecondSegmentOffset(edit_), dx, dy),
                                           context);

    const bool isEnd = IsAlone(object.mask, Line::EndHandle);
    const bool isStart = IsAlone(object.mask, Line::StartHandle);
    // A single handle leaves the other end's dx alone. The vertical way goes into both, and the
    // branches below decide which end takes it.
    const LineOffset start = Moved({line.GetDx(edit_), line.GetDy(edit_)}, isEnd ? 0 : dx, dy);
    const LineOffset end = Moved({line.GetRhDx(edit_), line.GetRhDy(edit_)}, isStart ? 0 : dx, dy);
    line.SetDx(start.x, context);
    line.SetRhDx(end.x, context);
    if (auto* const system = dynamic_cast<SystemLine*>(&line)) {
        const int place = PlaceOfHandle(object.mask);
        const auto nudge = [&](bool atEnd) {
            system->NudgePositions(dy, BitMask192(SystemLine::GetHandle(place, atEnd)), context);
        };
        // A level line moves at both ends whichever handle was taken, or it would begin to slope.
        if (!isEnd || system->IsLevel()) nudge(false);
        if (!isStart || system->IsLevel()) nudge(true);
    } else if (line.TypeId() == TypeCode::ArpeggioLine && dy != 0) {
        if (!isEnd) MoveArpeggioEnd(line, false, dy, context);
        if (!isStart) MoveArpeggioEnd(line, true, dy, context);
    } else {
        // A level line has one height, but for the piece of the next system when that is dragged.
        const bool isLevel = line.GetLineStyle() && line.GetLineStyle()->Horizontal;
        // Dragging the start of a level line sets the height of its end, too; dragging the end
        // sets that of the start only while the line is not broken.
        if (!isEnd || (isLevel && !IsBroken(line))) line.SetDy(start.y, context);
        if (!isStart || isLevel) line.SetRhDy(end.y, context);
    }
    // A step without a sideways part leaves the line at its music.
    if (dx != 0 && object.isShown) Attach(object, way);
}

// --- Other music ---

// Where something would hang that stands so far from a place of the music.
std::optional<FoundPlace> ItemMover::FindPlaceBeside(const MovedObject& object,
                                                     const BarPlace& place, int dx, int dy,
                                                     Snap snap) const {
    const Place from = FindBar(place.bar);
    if (!from) return std::nullopt;
    const StaveBase& stave = *object.hit.stave;
    PlaceQuery query;
    // The distance becomes a position on the page, so the dx of the answer counts from the place
    // that is found.
    query.x = GetX(place) + dx;
    query.snap = snap;
    query.voices = object.hit.GetItem()->Voices();
    if (stave.IsSystemStave()) {
        query.reach = Reach::GivenBar;
        query.bar = place.bar;
    } else {
        const StaveLayout* const layout =
            from.system->FindStaveLayout(static_cast<const Stave&>(stave));
        // The system may not show this stave.
        if (!layout) return std::nullopt;
        query.y = layout->y + dy;
        query.reach = Reach::OwnStave; // between two staves it belongs to its own
        query.stave = layout->index;
        query.bar = place.bar;
    }
    return PlaceFinder(*from.page).Find(query);
}

void ItemMover::MoveTo(MovedObject& object, StaveBase& stave, const BarPlace& place) {
    Item& item = *object.hit.GetItem();
    ItemPlacer(music_, edit_).Drag(item, stave, place);
    // The item may be in another bar now, and the old one would give the wrong edit context.
    // Callers therefore take their context only after this call.
    if (Bar* const bar = item.GetBar()) object.hit = {item, &bar->GetStave(), bar, object.hit.part};
}

// An item that was dragged over to other music hangs on that from now on.
void ItemMover::Reattach(MovedObject& object, bool isSideways) {
    Item& item = *object.hit.GetItem();
    const std::optional<Snap> snap = SnapOfDragged(item);
    if (!snap) return;
    const BarPlace from{object.hit.bar->GetIndex(), item.Position()};
    std::optional<FoundPlace> to =
        FindPlaceBeside(object, from, item.GetDx(edit_), item.GetDy(edit_), *snap);
    if (!to) return;
    // A vertical drag within the system can change only the stave and the height: bar, position
    // and dx stay, however near another note is.
    if (!isSideways && FindBar(from.bar).system->Contains(to->bar))
        to = {to->stave, from.bar, from.position, item.GetDx(edit_), to->dy};
    const bool keepsStave = item.TypeId() == TypeCode::KeySignature;
    StaveBase& stave = keepsStave ? *object.hit.stave : music_.GetStaveAt(to->stave);
    if (&stave == object.hit.stave && to->bar == from.bar && to->position == from.position) return;

    MoveTo(object, stave, {to->bar, to->position});
    const BarEditContext context = object.hit.bar->Context(edit_);
    // What is left of the way: an item with a dx of 50 that moves to a note 40 further right keeps
    // 10, and so stands where it stood on the page.
    item.SetDx(static_cast<int16_t>(to->dx), context);
    if (!keepsStave) item.SetDy(static_cast<int16_t>(to->dy), context);
}

// The same for what stands over whole systems. They reach up to the system before.
void ItemMover::ReattachToSystem(MovedObject& object, const DragWay& way) {
    Item& item = *object.hit.GetItem();
    const std::optional<Snap> snap = SnapOfDragged(item);
    const BarPlace from{object.hit.bar->GetIndex(), item.Position()};
    const Place page = FindBar(from.bar);
    if (!snap || !page) return;
    const bool isBelow = IsAlone(object.mask, SystemItemPositions::kBelowSystem);
    PlaceQuery query;
    const auto getX = [&](const System& system) {
        return GetXOfSystemItem(item, edit_, system.GetFirstBar() == item.GetBar()->GetIndex());
    };
    // This is where the item stands on the page, taken while it still hangs in its old bar. After
    // MoveTo, getX answers for the new bar, and the difference becomes the new dx.
    query.x = getX(*page.system) + item.GetDx(edit_);
    query.snap = *snap;
    // With a known height on the page, the search goes by that height. Without one, or for the
    // handle below the system, it starts from the item's own bar.
    query.reach = object.pageY && !isBelow ? Reach::OwnOnly : Reach::GivenBar;
    if (query.reach == Reach::GivenBar) query.bar = from.bar;
    query.y = object.pageY.value_or(0) + way.totalDy;
    const std::optional<FoundPlace> to = PlaceFinder(*page.page).Find(query);
    if (!to || (way.totalDx == 0 && page.system->Contains(to->bar))) return;
    // It begins its bar as before.
    const bool isMark = item.TypeId() == TypeCode::RehearsalMark;
    const BarPlace place{to->bar, isMark ? from.position : std::max<int16_t>(to->position, 0)};
    if (place.bar == from.bar && place.position == from.position) return;
    Bar& bar = *object.hit.stave->GetBarAt(place.bar);
    // A bar takes one rehearsal mark. The dragged mark cannot find itself here, as its own bar has
    // already returned above.
    if (isMark && bar.FindItem(TypeCode::RehearsalMark, kBarStart, kBarEnd)) return;

    const System* const system = page.page->FindSystemOfBar(place.bar);
    // Makes up for the different height of the systems: from a first stave at 1600 to one at 1000
    // the rise is 600, and with that added the item keeps its height on the page.
    const int rise = page.system->GetStaves().front().y - system->GetStaves().front().y;
    MoveTo(object, *object.hit.stave, place);
    const BarEditContext context = object.hit.bar->Context(edit_);
    item.SetDx(static_cast<int16_t>(query.x - getX(*system)), context);
    if (rise != 0 && item.GetYPositions())
        item.GetYPositions()->NudgePositions(item, rise, BitMask192(0), context);
}

// The start of a line. Its end stays, or comes along.
void ItemMover::ReattachLine(MovedObject& object, bool withEnd) {
    Line& line = static_cast<Line&>(*object.hit.GetItem());
    const BarPlace before{object.hit.bar->GetIndex(), line.Position()};
    const int oldDx = line.GetDx(edit_);
    const std::optional<FoundPlace> place =
        FindPlaceBeside(object, before, oldDx, line.GetDy(edit_), SnapOfLine(line));
    const bool isSystemLine = object.hit.stave->IsSystemStave();
    if (!place || (!isSystemLine && &music_.GetStaveAt(place->stave) != object.hit.stave)) return;
    const int32_t way = music_.GetBarStartPosition(place->bar) + place->position - line.GetStart();
    // A start that moves by 200 while the end stays leaves 300 of a duration of 500. With nothing
    // left, the start would pass the end, and the line is not changed.
    const int32_t duration = withEnd ? line.GetDuration() : line.GetDuration() - way;
    if (way == 0 || duration <= 0) return;
    // It ends with its song.
    const int next = FindSong(music_, place->bar).end;
    const int32_t end = line.GetStart() + way + duration;
    // next is the first bar after the song. If it lies past the last bar, no other song follows
    // and the end needs no check.
    if (next <= music_.GetNumBars() && end > music_.GetBarStartPosition(next)) return;

    MoveTo(object, *object.hit.stave, {place->bar, place->position});
    const BarEditContext context = object.hit.bar->Context(edit_);
    // A magnetic line that moves as a whole goes right onto the note. Its end shifts by the same
    // amount: with an old dx of 35 and an end offset of 50, they become 0 and 15.
    const int dx = line.IsMagnetic() && withEnd ? 0 : place->dx;
    object.isAtNewNote = line.IsMagnetic() && !withEnd;
    line.SetDuration(duration, context);
    line.SetDx(static_cast<int16_t>(dx), context);
    if (withEnd) line.SetRhDx(static_cast<int16_t>(line.GetRhDx(edit_) + dx - oldDx), context);
}

// The place that the end is nearest to; dx answers how far it is from there.
std::optional<BarPlace> ItemMover::FindLineEnd(const MovedObject& object, const BarPlace& end,
                                               int& dx) const {
    const Line& line = static_cast<const Line&>(*object.hit.GetItem());
    const bool isEnding = line.TypeId() == TypeCode::RepeatTimeLine;
    const std::optional<FoundPlace> place = FindPlaceBeside(
        object, end, dx, line.GetRhDy(edit_), isEnding ? Snap::Nearest : SnapOfLine(line));
    const bool isSystemLine = object.hit.stave->IsSystemStave();
    if (!place || (!isSystemLine && &music_.GetStaveAt(place->stave) != object.hit.stave))
        return std::nullopt;
    const auto length = static_cast<int16_t>(music_.GetBarLength(place->bar));
    if (!isEnding) {
        dx = place->dx;
        return BarPlace{place->bar, std::min<int16_t>(place->position, length)};
    }
    // From barline to barline.
    const int x = GetX(end) + dx;
    const int toStart = x - GetX({place->bar, 0});
    const int toEnd = x - GetX({place->bar, length});
    // In a bar from x 100 to x 300, an end at 220 is 120 past the start and 80 before the end, so
    // it goes to the end with a dx of -80. In the middle the end wins.
    const bool isAtEnd = std::abs(toEnd) <= std::abs(toStart);
    dx = isAtEnd ? toEnd : toStart;
    return BarPlace{place->bar, isAtEnd ? length : int16_t{0}};
}

void ItemMover::ReattachLineEnd(MovedObject& object) {
    Line& line = static_cast<Line&>(*object.hit.GetItem());
    const int32_t start = line.GetStart();
    // What lasts to the end of a bar ends before its barline.
    const auto whereItEnds = [&](const BarPlace& place) {
        // Position 0 of bar 5 becomes the full length of bar 4. Magnetic lines keep the place as
        // it is, and the first bar has none before it.
        if (place.position > 0 || place.bar <= 1 || line.IsMagnetic()) return place;
        return BarPlace{place.bar - 1, static_cast<int16_t>(music_.GetBarLength(place.bar - 1))};
    };
    const BarPlace end = whereItEnds(music_.PositionToBar(line.GetEnd()));
    if (end.bar > music_.GetNumBars()) return;
    int dx = line.GetRhDx(edit_);
    const std::optional<BarPlace> place = FindLineEnd(object, end, dx);
    if (!place || place->bar >= FindSong(music_, object.hit.bar->GetIndex()).end) return;
    // The last position of a bar counts as its barline, so the line lasts for the full bar.
    const bool isAtBarline = place->position >= music_.GetBarLength(place->bar) - 1;
    const int32_t position =
        isAtBarline ? music_.GetBarLength(place->bar) : std::max<int>(place->position, 0);
    const int32_t duration = music_.GetBarStartPosition(place->bar) + position - start;
    // The end may not come to the start or before it, and an equal duration means that it still
    // hangs at the same place.
    if (duration <= 0 || duration == line.GetDuration()) return;
    const BarPlace newEnd = whereItEnds(*place);
    // dx counts from the place that was found, but the end may be stored at the bar before. With
    // these at x 520 and x 500, a dx of 4 becomes 24. On different systems the two positions
    // cannot be compared, so dx stays.
    if (FindBar(newEnd.bar).system == FindBar(place->bar).system) dx += GetX(*place) - GetX(newEnd);
    const BarEditContext context = object.hit.bar->Context(edit_);
    line.SetDuration(duration, context);
    line.SetRhDx(static_cast<int16_t>(dx), context);
    object.isAtNewNote = line.IsMagnetic();
}

void ItemMover::LieAtNewNote(MovedObject& object) const {
    if (!object.isAtNewNote) return;
    Line& line = static_cast<Line&>(*object.hit.GetItem());
    const BarEditContext context = object.hit.bar->Context(edit_);
    const bool isEnd = IsAlone(object.mask, Line::EndHandle);
    // The line is drawn right at its note while pull remembers how far the pointer is from there.
    // With 12 put aside, a next step of 3 makes MoveLine look for music at 15, and if no new place
    // is found, 15 is put aside again. Without this, small steps would never add up to reach the
    // next note.
    object.pull = isEnd ? line.GetRhDx(edit_) : line.GetDx(edit_);
    isEnd ? line.SetRhDx(0, context) : line.SetDx(0, context);
}
