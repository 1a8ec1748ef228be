/*
 * Turns a point on a laid-out page into a place in the music: a stave, a bar, a rhythmic position
 * and the offsets from there. Find narrows it down in steps, from the system and the stave by
 * height to the bar by x, and SnapToPosition then picks the position in the way that the query
 * asks for. The snapping methods start from place.bar and may move it to a neighbour before
 * SetPosition measures dx, so the bar has to be settled first. The finder holds only references,
 * and the page must outlive it.
 */
#include "layout/place_finder.h"

#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"

#include <climits>
#include <cmath>
#include <cstdlib>

namespace {

// A symbol hangs on a position from this far left of it to this far right (1/32 spaces).
constexpr int kReachLeft = 64;
constexpr int kReachRight = 48;
// The middle of a notehead, from its position.
constexpr int kHalfNotehead = 20;

// Heights grow upwards. Between a system that ends at 500 and one that begins at 301, half the gap
// is rounded down to 99, and the middle is 400.
constexpr int MiddleOf(int lower, int upper) {
    return upper + (lower - upper) / 2;
}

} // namespace

PlaceFinder::PlaceFinder(const Page& page) : page_(page), source_(page.GetSource()) {}

const BarSpacing& PlaceFinder::GetBar(int bar) const {
    return source_.music.GetScoreBar(bar);
}

int PlaceFinder::XOf(int bar, int position) const {
    return GetBar(bar).GetXForPosition(source_.part.part, position);
}

int PlaceFinder::LastPosition(int bar) const {
    return GetBar(bar).GetBarLength() - 1;
}

// Systems are tried from the top, and the last one takes whatever no other claimed, so a point
// above or below all of them still finds one.
const System* PlaceFinder::FindSystemAt(int y, int bar, Reach reach) const {
    if (page_.GetSystemCount() == 0) return nullptr;
    if (reach == Reach::GivenBar) return page_.FindSystemOfBar(bar);
    for (int i = 0; i < page_.GetSystemCount() - 1; ++i) {
        const System& system = page_.GetSystem(i);
        const System& next = page_.GetSystem(i + 1);
        const int bottom = system.GetBottom();
        const int top = next.GetTop();
        // A named bar draws the gap to its own system. With a bottom of 500 and the next top at
        // 300, a point at 350 goes to the upper system if the bar is in it or before it, and to
        // the lower one if the bar comes later. Without a bar, the middle at 400 decides for most
        // reaches, and the point goes to the lower one.
        if (bar >= 0 && bar < next.GetFirstBar() && y > top) return &system;
        const bool sharesSpace = bar < 0 && reach != Reach::OwnOnly;
        if (sharesSpace && y > MiddleOf(bottom, top)) return &system;
        if (reach == Reach::ToNext && y > top) return &system;
        if (y > bottom) return &system;
    }
    return &page_.GetSystem(page_.GetSystemCount() - 1);
}

// The system needs at least one stave, which Find checks beforehand. A given stave that the system
// lacks is no failure: the height decides instead.
const StaveLayout& PlaceFinder::FindStaveAt(const System& system, int y, Reach reach,
                                            int stave) const {
    const std::vector<StaveLayout>& staves = system.GetStaves();
    if (reach == Reach::FirstStave) return staves.front();
    if (reach == Reach::GivenStave)
        for (const StaveLayout& layout : staves)
            if (layout.index == stave) return layout;
    for (size_t i = 0; i + 1 < staves.size(); ++i) {
        // Each stave claims one unit beyond its edge. For reaches without a rule of their own
        // below, the gap belongs to the lower stave, which also gives a named stave the gap above
        // it.
        const int bottom = staves[i].Bottom() - 1;
        const int top = staves[i + 1].Top() + 1;
        const bool isOwn = reach == Reach::OwnStave && staves[i].index == stave;
        if ((reach == Reach::ToNext || isOwn) && y > top) return staves[i];
        if (reach == Reach::Middle && y > bottom - (bottom - top) / 2) return staves[i];
        if (y > bottom) return staves[i];
    }
    return staves.back();
}

// Points left of the first bar count as in it, and those right of the last step as in that step. A
// multirest answers with its first bar, whatever part of it was hit.
int PlaceFinder::BarAtX(const System& system, int x) const {
    const std::vector<SystemStep>& steps = system.GetSteps();
    for (size_t i = 0; i + 1 < steps.size(); ++i)
        if (x < GetBar(steps[i + 1].firstBar).GetLayout(source_.part.part).x)
            return steps[i].firstBar;
    return steps.back().firstBar;
}

std::optional<FoundPlace> PlaceFinder::Find(const PlaceQuery& query) const {
    const bool isBarGiven = query.snap == Snap::WholeBar;
    const System* const system = isBarGiven ? page_.FindSystemOfBar(query.bar)
                                            : FindSystemAt(query.y, query.bar, query.reach);
    if (!system || system->GetStaveCount() == 0) return std::nullopt;
    const StaveLayout& stave = FindStaveAt(*system, query.y, query.reach, query.stave);

    FoundPlace place;
    place.stave = stave.index;
    place.dy = query.y - stave.y;
    // Offsets are wanted at normal size: 60 units on a stave scaled to 75 percent become 80.
    if (stave.stave->Small().Get(source_.part)) {
        const int percent = source_.Rules().GetSmallStaveScale(source_.part);
        place.dy = static_cast<int>(std::lround(place.dy * 100.0 / percent));
    }
    place.bar = isBarGiven ? query.bar : BarAtX(*system, query.x);
    if (!SnapToPosition(query, *stave.stave, place)) return std::nullopt;
    // The end of a multirest belongs to its last bar: for a step of bars 5 to 8, bar 5 becomes 8.
    // This comes after snapping, which works with the first bar.
    if (place.position == kBarEnd) place.bar = system->StepLastBar(place.bar);
    return place;
}

// dx is measured from the bar that `place` holds at this moment, so callers change the bar before
// the call.
void PlaceFinder::SetPosition(const PlaceQuery& query, int position, FoundPlace& place) const {
    place.position = static_cast<int16_t>(position);
    place.dx = query.x - XOf(place.bar, position);
}

PlaceFinder::Neighbours PlaceFinder::FindNeighbours(int bar, int x) const {
    const SpacingList& entries = GetBar(bar).GetSpacings(source_.part.part);
    // The last entry stays available as the right neighbour even for points beyond it, so the bar
    // needs two entries at least. An entry right at the point counts as after it: with entries at
    // 0, 40 and 90, a point at 40 lies between 0 and 40.
    int after = 1;
    while (after < entries.Count() - 1 && entries[after].GetX() < x)
        ++after;
    const Spacing& left = entries[after - 1];
    const Spacing& right = entries[after];
    return {left.GetPosition(), left.GetX(), right.GetPosition(), right.GetX()};
}

bool PlaceFinder::SnapToPosition(const PlaceQuery& query, const Stave& stave,
                                 FoundPlace& place) const {
    switch (query.snap) {
    case Snap::StaveType:
    case Snap::Symbol:
        SnapWithinReach(query, place);
        return true;
    case Snap::Nearest:
    case Snap::ChordDiagram:
    case Snap::BarItem:
        SnapToNearest(query, place);
        return true;
    case Snap::Following:
    case Snap::Barline:
    case Snap::Clef:
    case Snap::StartBarline:
        SnapToEdge(query, place);
        return true;
    case Snap::NoteFrom:
    case Snap::Arpeggio:
    case Snap::Lyric:
    case Snap::Tuplet:
    case Snap::NearestNote:
    case Snap::Glissando:
        return SnapToNote(query, stave, place);
    case Snap::BarStart:
    case Snap::TimeSignature:
    case Snap::RepeatEnding:
        SnapToBarStart(query, place);
        return true;
    case Snap::Note:
    case Snap::Slur:
        SnapToColumn(query, stave, place);
        return true;
    case Snap::WholeBar:
        // The position keeps its initial 0 here, but the offset is from the left edge of the bar
        // and not from that position.
        place.dx = query.x - GetBar(place.bar).GetLayout(source_.part.part).x;
        return true;
    }
    return false;
}

void PlaceFinder::SnapToNearest(const PlaceQuery& query, FoundPlace& place) const {
    const Neighbours near = FindNeighbours(place.bar, query.x);
    const int length = GetBar(place.bar).GetBarLength();
    int position = near.IsBeforeNearer(query.x) ? near.before : near.after;
    if (query.snap == Snap::BarItem) {
        // An empty bar has nothing to hang on before its end, so all of that space counts as
        // position 0 and goes to the bar before. Bar 1 keeps its 0.
        if (GetBar(place.bar).IsEmpty(source_.part.part) && position < length) position = 0;
        if (position == 0 && place.bar > 1) return GoToBarBefore(query, place);
        if (position == length) position = kBarEnd;
    }
    SetPosition(query, position, place);
}

// What stands at the start of a line or a page belongs to the end of the one before.
void PlaceFinder::GoToBarBefore(const PlaceQuery& query, FoundPlace& place) const {
    // The system is that of the old bar and must be found before the bar changes; it tells whether
    // both stand on one line.
    const System* const system = page_.FindSystemOfBar(place.bar);
    --place.bar;
    SetPosition(query, kBarEnd, place);
    // On another line, the x of the bar's end has no relation to the point.
    if (!system || !system->Contains(place.bar)) place.dx = 0;
}

void PlaceFinder::SnapWithinReach(const PlaceQuery& query, FoundPlace& place) const {
    const Neighbours near = FindNeighbours(place.bar, query.x);
    const int length = GetBar(place.bar).GetBarLength();
    int position = near.IsBeforeNearer(query.x) ? near.before : near.after;
    const int distance = query.x - XOf(place.bar, position);
    // With positions at 0 and 200, a point at 150 is 50 left of the second and takes it. At 120 it
    // is nearer to the second, too, but 80 is out of reach, and it falls back to the first with a
    // dx of 120.
    if (distance < -kReachLeft || distance > kReachRight) position = near.before;
    if (position >= length) position = LastPosition(place.bar);
    if (position == kBarStart && query.snap == Snap::StaveType) position = 0;
    SetPosition(query, position, place);
}

void PlaceFinder::SnapToEdge(const PlaceQuery& query, FoundPlace& place) const {
    const Neighbours near = FindNeighbours(place.bar, query.x);
    const BarSpacing& bar = GetBar(place.bar);
    const int end = bar.GetSpacings(source_.part.part).BarEnd().GetX();
    const int start = bar.GetLayout(source_.part.part).x;
    const bool isSecondHalf = query.x > (start + end) / 2;
    const bool isEmpty = bar.IsEmpty(source_.part.part);
    int position = near.after;
    if (query.snap == Snap::StartBarline) {
        // An empty bar has no last position to pass, so its middle decides instead. GetEndBar is
        // the first bar after the page: if it is 21, a point past the music of bar 20 stays at the
        // end of bar 20, as bar 21 cannot be measured against this page.
        const bool wantsNext = isEmpty ? isSecondHalf : position >= bar.GetBarLength();
        const bool isOnNextPage = wantsNext && place.bar + 1 >= page_.GetEndBar();
        if (wantsNext && !isOnNextPage) ++place.bar;
        if (wantsNext || isEmpty) position = isOnNextPage ? kBarEnd : kBarStart;
    } else if (query.snap != Snap::Following) {
        if (position >= bar.GetBarLength())
            position = isEmpty && !isSecondHalf ? kBarStart : kBarEnd;
        // A clef can go back even from bar 1, and then lands at the end of bar 0; a barline stays
        // in bar 1.
        const bool mayGoBack = query.snap == Snap::Clef || place.bar > 1;
        if (position <= 0 && mayGoBack) return GoToBarBefore(query, place);
    }
    SetPosition(query, position, place);
}

bool PlaceFinder::SnapToNote(const PlaceQuery& query, const Stave& stave, FoundPlace& place) const {
    const Neighbours near = FindNeighbours(place.bar, query.x);
    const Bar& bar = *stave.GetBarAt(place.bar);
    const NoteRest* const before = bar.FindNoteRest(near.after, query.voices);
    const NoteRest* const after = bar.FindNoteRestItem(near.after, query.voices);
    const auto distanceTo = [&](const NoteRest* note) {
        return std::abs(query.x - XOf(place.bar, note->Position()));
    };

    if (query.snap == Snap::NoteFrom || query.snap == Snap::Arpeggio) {
        // The note counts only if it stands exactly at the position that follows the point, not
        // somewhere later in the bar.
        const bool isThere = after && after->Position() == near.after;
        const NoteRest* const note = isThere                        ? after
                                     : query.snap == Snap::Arpeggio ? before
                                                                    : nullptr;
        SetPosition(query, note ? note->Position() : kBarEnd, place);
        return true;
    }

    const NoteRest* nearest = before ? before : after;
    // At equal distances the earlier note wins.
    if (before && after && distanceTo(after) < distanceTo(before)) nearest = after;
    if (nearest) {
        SetPosition(query, nearest->Position(), place);
        return true;
    }
    // Without a note in these voices, the other kinds fail here, and Find answers with no place at
    // all.
    if (query.snap != Snap::Glissando) return false;
    SnapWithinReach(query, place);
    return true;
}

void PlaceFinder::SnapToBarStart(const PlaceQuery& query, FoundPlace& place) const {
    const int position = query.snap == Snap::BarStart ? kBarStart : 0;
    const int next = place.bar + 1;
    const System* const system = page_.FindSystemOfBar(place.bar);
    // The next bar competes only on the same line, where its x can be compared. With starts at 100
    // and 500, a point at 320 is 220 from its own and 180 from the next, so it moves on with a dx
    // of -180.
    const bool mayMove = query.snap != Snap::TimeSignature && system && system->Contains(next);
    const int own = std::abs(query.x - XOf(place.bar, position));
    if (mayMove && std::abs(query.x - XOf(next, position)) < own) place.bar = next;
    SetPosition(query, position, place);
}

// Notes go where others stand already; the click may be on any side of their heads. Slurs lie at
// notes alone.
void PlaceFinder::SnapToColumn(const PlaceQuery& query, const Stave& stave,
                               FoundPlace& place) const {
    const Bar& bar = *stave.GetBarAt(place.bar);
    const bool isSlur = query.snap == Snap::Slur;
    // Positions lie left of the middle of a head. With notes at 100 and 160, a click at 135 counts
    // as 115 and joins the first; unshifted, it would be nearer to the second. The offset is still
    // taken from the click itself.
    const int x = isSlur ? query.x : query.x - kHalfNotehead;
    int nearest = 0;
    // For notes, position 0 competes from the beginning and remains in a bar without any. For
    // slurs the first note found beats the start value, and 0 remains only if there is none.
    int distance = isSlur ? INT_MAX : std::abs(x - XOf(place.bar, 0));
    for (const Item* item : bar.Items()) {
        const auto* chord = As<NoteRest>(item);
        if (!chord || !item->SharesVoice(query.voices)) continue;
        if (isSlur && !chord->HasNotes()) continue;
        const int own = std::abs(x - XOf(place.bar, item->Position()));
        if (own >= distance) continue;
        distance = own;
        nearest = item->Position();
    }
    SetPosition(query, nearest, place);
}
