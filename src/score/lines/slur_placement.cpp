#include "score/lines/slur_placement.h"

#include "core/maths.h"
#include "score/bars/bar.h"
#include "score/engraving/shown_rhythm.h"
#include "score/housestyle/line_style.h"
#include "score/lines/slur.h"
#include "score/lines/slur_shape.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

// Works with heights away from the stave, so that slurs above and below are one case.
class Placer {
public:
    Placer(const MusicOptions& rules, bool above) : rules_(rules), side_(above ? 1 : -1) {}

    // Where the slur touches a chord: outside its head, or at its stem.
    PagePoint AnchorOf(const SlurAnchor& note, bool isStart) const {
        const int inward = isStart ? 1 : -1;
        const int head = side_ > 0 ? note.highestHead : -note.lowestHead;
        if (!IsAtStem(note)) {
            const int x = note.headCentre + inward * rules_.GetSlurDxFromNoteCenter();
            return {x, ClearStaveLine(std::max({head + rules_.GetSlurDyOutsideHead(),
                                                ArticulationEdge(note), TieEdge(note)}))};
        }
        const int stemEnd = std::max(side_ * note.stemEnd, HeadEdge(note));
        const int edge = EdgeInSlur(note);
        if (edge > stemEnd) // by its articulations
            return {note.stem, ClearStaveLine(edge + rules_.GetSlurDyOutsideArticulation())};
        if (note.hasFlagOrBeam)
            return {note.stem, ClearStaveLine(stemEnd + rules_.GetSlurDyOutsideQuaverStem())};
        const int y = stemEnd + rules_.GetSlurDyOutsideCrotchetStem();
        return {note.stem + inward * rules_.GetSlurDxFromStem(),
                ClearStaveLine(std::max(y, head + rules_.GetSlurDyOutsideHead()))};
    }

    // Between grace notes and a stem that points to the slur's side.
    PagePoint BeforeStem(const SlurAnchor& note) const {
        constexpr int besideStem = 2;
        constexpr int outsideHead = 14;
        return {note.left - besideStem,
                (side_ > 0 ? note.highestHead : -note.lowestHead) + outsideHead};
    }
    // Where a slur comes from the stave beside, steeply: over the head it would go through it.
    PagePoint BesideHead(const SlurAnchor& note, bool isStart) const {
        constexpr int gap = 8;
        return {isStart ? note.right + gap : note.startOfSigns - gap,
                side_ > 0 ? note.highestHead : -note.lowestHead};
    }
    bool IsAtStem(const SlurAnchor& note) const {
        return note.hasStem && note.stemUp == (side_ > 0);
    }

    int OuterEdge(const SlurAnchor& note) const {
        const int edge = std::max(side_ > 0 ? note.top : -note.bottom, HeadEdge(note));
        return std::max(IsAtStem(note) ? edge + note.halfBeam : edge,
                        side_ > 0 ? note.tupletTop : -note.tupletBottom);
    }
    bool HasTieOver(const SlurAnchor& note) const {
        return side_ > 0 ? note.tieTop > INT_MIN : note.tieBottom < INT_MAX;
    }
    PagePoint TopOfTie(const SlurAnchor& note) const {
        return {note.tieMiddle, side_ > 0 ? note.tieTop : -note.tieBottom};
    }
    // Slurs may come close to their tips.
    PagePoint TopOfSigns(const SlurAnchor& note) const {
        constexpr int tip = 8;
        return {(note.startOfSigns + note.left) / 2,
                (side_ > 0 ? note.topOfSigns : -note.bottomOfSigns) - tip};
    }
    int HeadEdge(const SlurAnchor& note) const {
        return (side_ > 0 ? note.highestHead : -note.lowestHead) + kHalfSpace;
    }
    int ToStave(int height) const { return height * side_; }

private:
    int EdgeInSlur(const SlurAnchor& note) const {
        return std::max(side_ > 0 ? note.top - note.pausesAbove : -note.bottom - note.pausesBelow,
                        HeadEdge(note));
    }
    // Articulations on the head's side make the chord higher than its head.
    int ArticulationEdge(const SlurAnchor& note) const {
        const int edge = EdgeInSlur(note);
        return edge > HeadEdge(note) ? edge + rules_.GetSlurDyOutsideArticulation() : edge;
    }

    int TieEdge(const SlurAnchor& note) const {
        const bool above = side_ > 0;
        if (!(above ? note.hasTieAbove : note.hasTieBelow)) return HeadEdge(note);
        const int gap = above ? rules_.GetTieAboveVertGap() : rules_.GetTieBelowVertGap();
        constexpr int air = 8; // both are thickest between their tips
        return HeadEdge(note) + gap + rules_.GetSlurDyOutsideTie() + air;
    }

    // The tip of a slur that lies on a stave line cannot be seen.
    int ClearStaveLine(int height) const {
        constexpr int outermostLine = 64;
        const int least = rules_.GetSlurDyMinFromStaveLine();
        if (height > outermostLine + least) return height;
        const int above = Modulo(height, kSpace);
        if (above < least) return height + least - above;
        if (above > kSpace - least) return height + kSpace - above + least;
        return height;
    }

    const MusicOptions& rules_;
    int side_;
};

// Cues that only parts show are none of its notes in the score.
bool IsWithin(const SlurAnchor& note, const Slur& slur, const Line::NotePlace& place) {
    return note.position >= place.start && note.position <= place.end &&
           note.noteRest->HasNotes() &&
           (slur.IsHiddenIn(place.part) || !IsOnlyElsewhere(*note.noteRest, place.part));
}

bool HasOtherVoice(std::span<const SlurAnchor> notes, std::span<const SlurAnchor> own,
                   const Slur& slur, const Line::NotePlace& place) {
    const bool beginsHere = std::any_of(notes.begin(), notes.end(), [&](const SlurAnchor& note) {
        return !note.noteRest->SharesVoice(slur.Voices()) && IsWithin(note, slur, place);
    });
    return beginsHere || std::ranges::any_of(own, &SlurAnchor::sharesStave);
}

// From grace notes to the note that they belong to.
bool IsOfGraceNotes(std::span<const SlurAnchor> own) {
    return own.size() > 1 && !own.back().noteRest->IsGraceNote() &&
           std::ranges::all_of(own.first(own.size() - 1),
                               [](const SlurAnchor& note) { return note.noteRest->IsGraceNote(); });
}

// A slur names the grace notes that it begins and ends with by their number, counted back from the
// chord that they belong to: 0 is that chord itself.
void KeepNamedEnds(std::vector<SlurAnchor>& own, const Slur& slur, int32_t start, int32_t end) {
    const auto countAt = [&](int32_t position, bool isGrace) {
        return std::ranges::count_if(own, [&](const SlurAnchor& note) {
            return note.position == position && note.noteRest->IsGraceNote() == isGrace;
        });
    };
    const int first = slur.GetNoteIndex(true);
    const int last = slur.GetNoteIndex(false);
    const bool isOfOneChord = start == end && first == last; // from all its grace notes
    if (isOfOneChord) return;
    if (countAt(start, false) > 0)
        own.erase(own.begin(), own.begin() + std::max<long>(countAt(start, true) - first, 0));
    if (last > 0 && countAt(end, false) > 0)
        own.erase(own.end() - std::min<long>(last, static_cast<long>(own.size()) - 1), own.end());
}

std::vector<SlurAnchor> FindOwnNotes(std::span<const SlurAnchor> notes, const Slur& slur,
                                     const Line::NotePlace& place) {
    std::vector<SlurAnchor> own;
    std::ranges::copy_if(notes, std::back_inserter(own), [&](const SlurAnchor& note) {
        return note.noteRest->SharesVoice(slur.Voices()) && IsWithin(note, slur, place);
    });
    return own;
}

// On the side of the heads; above when stems differ. Where two voices share the stave, the slur
// stays with its own. Grace notes have it under their heads, whatever the note after them does.
bool GoesAbove(std::span<const SlurAnchor> all, std::span<const SlurAnchor> own, const Slur& slur,
               const Line::NotePlace& place) {
    const bool areAllVisitors = std::ranges::all_of(own, &SlurAnchor::isElsewhere);
    if ((own.empty() || !areAllVisitors) && HasOtherVoice(all, own, slur, place))
        return slur.SharesVoice(kUpperVoices);
    if (own.empty()) return true;
    if (IsOfGraceNotes(own)) return own.front().hasStem && !own.front().stemUp;
    // Where notes visit others, those of the other hand are in the way on one side.
    for (const SlurAnchor* const end : {&own.front(), &own.back()})
        if (end->meetsOtherHand) return end->stemUp;
    // Notes that visit the stave beside have their beam on that side.
    const bool areVisitors = std::ranges::any_of(own, &SlurAnchor::isElsewhere);
    if (areVisitors && !own.front().isElsewhere && !own.back().isElsewhere)
        return !own.front().stemUp;
    return std::ranges::any_of(
        own, [](const SlurAnchor& note) { return note.isOnTablature || !note.stemUp; });
}

// Where the system ends makes no difference to the side: all notes of the slur decide.
bool GoesAboveAll(std::span<const SlurAnchor> notes, std::span<const SlurAnchor> own,
                  const Slur& slur, const Line::NotePlace& place, bool endsHere) {
    if (endsHere || place.notesBeyond.empty()) return GoesAbove(notes, own, slur, place);
    std::vector<SlurAnchor> all(notes.begin(), notes.end());
    all.insert(all.end(), place.notesBeyond.begin(), place.notesBeyond.end());
    std::vector<SlurAnchor> wholeSlur(own.begin(), own.end());
    std::ranges::copy(FindOwnNotes(place.notesBeyond, slur, place), std::back_inserter(wholeSlur));
    return GoesAbove(all, wholeSlur, slur, place);
}

// The end that is nearer to the stave goes out until the slope is gentle enough.
void LimitSlope(PagePoint& from, PagePoint& to, float most) {
    const int reach = static_cast<int>(static_cast<float>(std::max(to.x - from.x, 1)) * most);
    if (to.y < from.y - reach) to.y = from.y - reach;
    if (from.y < to.y - reach) from.y = to.y - reach;
}

// How far the curve can bulge before it stands upright at an end.
int FindMostBulge(PagePoint from, PagePoint to, int shoulder) {
    constexpr double steepest = 1.4; // radians
    constexpr double least = 0.1;
    constexpr double whole = 8192;
    const double width = std::max(to.x - from.x, 1);
    const double rise = std::abs(to.y - from.y);
    const double angle = std::max(steepest - std::atan2(rise, width), least);
    const double toControlPoint = std::hypot(width, rise) * (1 - shoulder / whole) / 2;
    return static_cast<int>(std::min(width / 3, toControlPoint * std::tan(angle)));
}

// What the curve still lacks at the worst of the obstacles.
struct MissingRoom {
    int height = 0;
    double along = 0; // part of the slur's width
};

MissingRoom FindMissingRoom(const PointList& curve, std::span<const PagePoint> obstacles) {
    constexpr int clearance = 12;
    const int left = curve.front().x;
    const double width = std::max(curve.back().x - left, 1);
    MissingRoom missing;
    for (const PagePoint& obstacle : obstacles) {
        const int height = obstacle.y + clearance - SlurCurveHeightAt(curve, obstacle.x);
        if (height > missing.height)
            missing = {height, std::clamp((obstacle.x - left) / width, 0.0, 1.0)};
    }
    return missing;
}

// The lower end goes out first: that makes the slur gentler too.
void RaiseEnds(PagePoint& from, PagePoint& to, const MissingRoom& missing) {
    constexpr double leastShare = 0.2;
    const bool rises = from.y < to.y;
    PagePoint& lower = rises ? from : to;
    const int difference = std::abs(from.y - to.y);
    const double share = std::max(rises ? 1 - missing.along : missing.along, leastShare);
    const int raise = static_cast<int>(missing.height / share) + 1;
    lower.y += std::min(raise, difference);
    if (raise <= difference) return;
    const int rest = std::max(missing.height - static_cast<int>(difference * share), 1);
    from.y += rest;
    to.y += rest;
}

struct Bulge {
    int height;  // 0 when the slur's own curve will do
    int missing; // what it still lacks
};

// Lets the curve bulge until it clears everything under it, and raises its ends when that is not
// enough; only a little from one stave to the next, where they would leave their notes far behind.
Bulge ClearObstacles(PagePoint& from, PagePoint& to, std::span<const PagePoint> obstacles,
                     int ownHeight, int shoulder, bool changesStave) {
    constexpr int steps = 8;
    constexpr double leastShare = 0.2; // nearer to its ends, bulging helps little
    constexpr double steepShare = 0.75;
    const int mostRaised = changesStave ? 48 : 104; // farther, the slur would leave its note
    const int width = std::max(to.x - from.x, 1);
    const int ordinary = HeightForWidth(width, ownHeight);
    const auto most = [&] { // steep slurs are a little flatter, but no straight lines
        return std::max(FindMostBulge(from, to, shoulder), ordinary * 4 / 5);
    };
    const int roundest = std::max(ordinary, width / 8);
    int raised = 0;
    int bulge = std::min(ordinary, most());
    int missingHeight = 0;
    for (int step = 0; step < steps; ++step) {
        const SlurShapePoint shape{SlurMidPoint::kMiddle, HeightFromOffset(width, bulge)};
        const PointList curve = MakeSlurCurve(from, to, {&shape, 1}, shoulder);
        const MissingRoom missing = FindMissingRoom(curve, obstacles);
        missingHeight = missing.height;
        if (missingHeight == 0) break;
        const double share = std::max(SlurHeightShare(missing.along, shoulder), leastShare);
        // Near an end, a curve that is round already would become half a circle.
        const double along = std::max(missing.along, 1 - missing.along);
        const int left = missing.height - static_cast<int>(share * std::max(roundest - bulge, 0));
        const int raise = static_cast<int>(std::max(left, 0) / along) + 1;
        const bool raisesEnd = share < steepShare && !changesStave && raised + raise <= mostRaised;
        const int limit = raisesEnd ? std::min(roundest, most()) : most();
        if (raisesEnd && bulge >= limit) {
            (missing.along > 0.5 ? to : from).y += raise;
            raised += raise;
            continue;
        }
        if (bulge >= limit && changesStave) { // both alike: it is steep enough
            const int both = std::min(missing.height, mostRaised - raised);
            from.y += both;
            to.y += both;
            raised += both;
        } else if (bulge >= limit) {
            RaiseEnds(from, to, missing);
        }
        bulge = std::min(bulge + static_cast<int>(missing.height / share) + 1, limit);
    }
    return {bulge == ordinary ? 0 : bulge, missingHeight};
}

// An end that was moved so far from its own notes, towards another stave, belongs to notes there.
bool ReachesNextStave(const Slur& slur, const PartSelection& part) {
    constexpr int kBeyondStave = 160; // 1/32 spaces
    const int start = slur.GetDy(part);
    const int end = slur.GetRhDy(part);
    const int farthest = std::abs(start) > std::abs(end) ? start : end;
    if (std::abs(farthest) < kBeyondStave || !slur.GetBar()) return false;
    const auto& stave = static_cast<const Stave&>(slur.GetBar()->GetStave());
    const Music& music = stave.GetMusic();
    const int next = music.GetStaveNumber(stave) + (farthest > 0 ? -1 : 1);
    return next >= 0 && next < music.GetNumStaves();
}

// What a slur from one stave to the next has to clear of a chord: its head, at whose corners steep
// slurs pass, and a stem that points away from the other stave. It crosses those between the
// staves.
void AddObstacles(const Placer& placer, const SlurAnchor& note, bool isOnLowerStave,
                  std::vector<PagePoint>& obstacles) {
    constexpr int corner = 8; // below the top of the head
    const int edge = placer.HeadEdge(note);
    obstacles.insert(
        obstacles.end(),
        {{note.left, edge - corner}, {note.headCentre, edge}, {note.right, edge - corner}});
    if (placer.IsAtStem(note) && note.stemUp != isOnLowerStave)
        obstacles.push_back({note.stem, placer.OuterEdge(note)});
}

// On the side that the slur has now. Answers what it lacks to clear everything there.
int PlaceOnItsSide(const Slur& slur, std::span<const SlurAnchor> own, const Line::NotePlace& place,
                   const MusicOptions& rules, LinePiece& piece) {
    const PartSelection& part = place.part;
    const int32_t start = place.start;
    const bool changesStave = own.front().middleThere != own.back().middleThere;
    const Placer placer(rules, !slur.IsFlipped(part));
    // Between two notes without beams it takes the short way, from the upper side of one to the
    // lower side of the other.
    const bool isInner =
        changesStave && own.size() == 2 && own.front().halfBeam == 0 && own.back().halfBeam == 0;
    const auto anchorOf = [&](const SlurAnchor& note, const SlurAnchor& other, bool isStart) {
        if (!isInner) return placer.AnchorOf(note, isStart);
        const Placer inner(rules, note.middleThere < other.middleThere);
        const PagePoint anchor = inner.AnchorOf(note, isStart);
        return PagePoint{anchor.x, placer.ToStave(inner.ToStave(anchor.y))};
    };
    PagePoint from = anchorOf(own.front(), own.back(), true);
    PagePoint to = anchorOf(own.back(), own.front(), false);
    const bool isOfGraceNotes = IsOfGraceNotes(own);
    if (isOfGraceNotes && placer.IsAtStem(own.back())) {
        from.x = own.front().headCentre; // there is little room
        to = placer.BeforeStem(own.back());
    }
    const bool isSteep = std::abs(to.y - from.y) > to.x - from.x;
    if (changesStave && !isInner && !isOfGraceNotes && isSteep) {
        const bool endsOutside = to.y > from.y;
        const SlurAnchor& outer = endsOutside ? own.back() : own.front();
        if (!placer.IsAtStem(outer))
            (endsOutside ? to : from) = placer.BesideHead(outer, !endsOutside);
    }
    const bool hasOneNote = own.size() == 1;
    if (!piece.HasStart() || (hasOneNote && own.front().position > start)) from.x = piece.startX;
    if (!piece.HasEnd() || (hasOneNote && own.front().position <= start)) to.x = piece.endX;
    if (piece.HasStart()) from.x += slur.GetDx(part);
    if (piece.HasEnd()) to.x += slur.GetRhDx(part);
    // An open end stands no lower than the other one: the slur goes on there.
    if (!piece.HasStart()) from.y = std::max(from.y, to.y);
    if (!piece.HasEnd()) to.y = std::max(from.y, to.y);
    // From one stave to the next it is as steep as it has to be, and may cross stems.
    if (!isOfGraceNotes && !changesStave) LimitSlope(from, to, rules.GetMaxSlurGradient());

    const int lower = std::min(own.front().middleThere, own.back().middleThere);
    std::vector<PagePoint> obstacles;
    const size_t first = piece.HasStart() ? 1 : 0;
    const size_t last = piece.HasEnd() ? own.size() - 1 : own.size();
    for (size_t i = first; i < last && !isInner; ++i) {
        const SlurAnchor& note = own[i];
        if (changesStave) {
            AddObstacles(placer, note, note.middleThere == lower, obstacles);
            continue;
        }
        obstacles.push_back(
            {placer.IsAtStem(note) ? note.stem : note.headCentre, placer.OuterEdge(note)});
        if (note.HasSigns()) obstacles.push_back(placer.TopOfSigns(note));
    }
    for (size_t i = 0; i + 1 < own.size(); ++i)
        if (placer.HasTieOver(own[i])) obstacles.push_back(placer.TopOfTie(own[i]));
    const int height = slur.CountMidPoints() == 1 ? std::abs(slur.GetMidPoint(0).GetDy(part))
                                                  : SlurMidPoint::kStandardHeight;
    const Bulge bulge =
        ClearObstacles(from, to, obstacles, height, rules.GetSlurShoulder(), changesStave);

    piece.startX = from.x;
    piece.endX = to.x;
    piece.startY = slur.GetDy(part) + placer.ToStave(from.y);
    piece.endY = slur.GetRhDy(part) + placer.ToStave(to.y);
    piece.bulge = placer.ToStave(bulge.height);
    return bulge.missing;
}

} // namespace

bool HasOrdinaryCurve(const Slur& slur, const PartSelection& part) {
    if (slur.CountMidPoints() != 1) return false;
    const int height = std::abs(slur.GetMidPoint(0).GetDy(part));
    const LineStyle* const style = slur.GetLineStyle();
    return height == SlurMidPoint::kStandardHeight ||
           (style && height == std::abs(style->SlurMidPointDy));
}

void PlaceSlur(const Slur& slur, std::span<const SlurAnchor> notes, const Line::NotePlace& place,
               const MusicOptions& rules, LinePiece& piece) {
    const PartSelection& part = place.part;
    const int32_t start = place.start;
    std::vector<SlurAnchor> own = FindOwnNotes(notes, slur, place);
    KeepNamedEnds(own, slur, start, place.end);
    // On later systems it stays where it began.
    if (piece.HasStart())
        slur.SetLayoutFlip(part, GoesAboveAll(notes, own, slur, place, piece.HasEnd()) ==
                                     slur.IsMagneticSlurFlipped(part));
    // The heights depend on the side, which may only just have been found.
    piece.startY = slur.GetDy(part);
    piece.endY = slur.GetRhDy(part);
    if (own.empty()) return;
    const bool changesStave = own.front().middleThere != own.back().middleThere;
    piece.isBetweenStaves = changesStave || ReachesNextStave(slur, part);
    // What stands on the other stave is not in its way.
    if (!changesStave)
        std::erase_if(own, [middle = own.front().middleThere](const SlurAnchor& note) {
            return note.middleThere != middle;
        });

    const LinePiece unplaced = piece;
    const bool canChangeSide =
        changesStave && piece.HasStart() && piece.HasEnd() && !slur.IsMagneticSlurFlipped(part);
    const int missing = PlaceOnItsSide(slur, own, place, rules, piece);
    if (missing == 0 || !canChangeSide) return;
    const bool isFlipped = slur.IsFlipped(part);
    slur.SetLayoutFlip(part, !isFlipped);
    LinePiece onOtherSide = unplaced;
    if (PlaceOnItsSide(slur, own, place, rules, onOtherSide) < missing)
        piece = onOtherSide;
    else
        slur.SetLayoutFlip(part, isFlipped);
}
