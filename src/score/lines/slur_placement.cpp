#include "score/lines/slur_placement.h"

#include "score/housestyle/line_style.h"
#include "score/lines/slur.h"
#include "score/lines/slur_shape.h"
#include "score/note_rest.h"
#include "score/options/music_options.h"

#include <algorithm>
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
    bool IsAtStem(const SlurAnchor& note) const {
        return note.hasStem && note.stemUp == (side_ > 0);
    }

    int OuterEdge(const SlurAnchor& note) const {
        const int edge = std::max(side_ > 0 ? note.top : -note.bottom, HeadEdge(note));
        return IsAtStem(note) ? edge + note.halfBeam : edge;
    }
    int ToStave(int height) const { return height * side_; }

private:
    int EdgeInSlur(const SlurAnchor& note) const {
        return std::max(side_ > 0 ? note.top - note.pausesAbove : -note.bottom - note.pausesBelow,
                        HeadEdge(note));
    }
    int HeadEdge(const SlurAnchor& note) const {
        constexpr int halfHead = 16;
        return (side_ > 0 ? note.highestHead : -note.lowestHead) + halfHead;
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
        return HeadEdge(note) + gap + rules_.GetSlurDyOutsideTie();
    }

    // The tip of a slur that lies on a stave line cannot be seen.
    int ClearStaveLine(int height) const {
        constexpr int space = 32;
        constexpr int outermostLine = 64;
        const int least = rules_.GetSlurDyMinFromStaveLine();
        if (height > outermostLine + least) return height;
        const int above = ((height % space) + space) % space;
        if (above < least) return height + least - above;
        if (above > space - least) return height + space - above + least;
        return height;
    }

    const MusicOptions& rules_;
    int side_;
};

bool HasOtherVoice(std::span<const SlurAnchor> notes, std::span<const SlurAnchor> own,
                   const Slur& slur, int32_t start, int32_t end) {
    const bool beginsHere = std::any_of(notes.begin(), notes.end(), [&](const SlurAnchor& note) {
        return note.position >= start && note.position <= end && note.noteRest->HasNotes() &&
               !note.noteRest->SharesVoice(slur.Voices());
    });
    return beginsHere || std::ranges::any_of(own, &SlurAnchor::sharesStave);
}

// From grace notes to the note that they belong to.
bool IsOfGraceNotes(std::span<const SlurAnchor> own) {
    return own.size() > 1 && !own.back().noteRest->IsGraceNote() &&
           std::ranges::all_of(own.first(own.size() - 1),
                               [](const SlurAnchor& note) { return note.noteRest->IsGraceNote(); });
}

// On the side of the heads; above when stems differ. Where two voices share the stave, the slur
// stays with its own. Grace notes have it under their heads, whatever the note after them does.
bool GoesAbove(std::span<const SlurAnchor> all, std::span<const SlurAnchor> own, const Slur& slur,
               int32_t start, int32_t end) {
    if (HasOtherVoice(all, own, slur, start, end)) {
        constexpr uint8_t upperVoices = 1 | 4;
        return slur.SharesVoice(upperVoices);
    }
    if (IsOfGraceNotes(own)) return own.front().hasStem && !own.front().stemUp;
    return own.empty() || std::ranges::any_of(own, [](const SlurAnchor& note) {
               return note.isOnTablature || !note.stemUp;
           });
}

// The end that is nearer to the stave goes out until the slope is gentle enough.
void LimitSlope(PagePoint& from, PagePoint& to, float most) {
    const int reach = static_cast<int>(static_cast<float>(std::max(to.x - from.x, 1)) * most);
    if (to.y < from.y - reach) to.y = from.y - reach;
    if (from.y < to.y - reach) from.y = to.y - reach;
}

// Lets the curve bulge until it clears everything under it, and lifts its ends when that is not
// enough. Answers how far it has to bulge; 0 when its own curve will do.
int ClearObstacles(PagePoint& from, PagePoint& to, std::span<const PagePoint> obstacles,
                   int ownHeight, int shoulder) {
    constexpr int clearance = 12;
    constexpr int steps = 6;
    constexpr double leastShare = 0.2; // nearer to its ends, bulging helps little
    const int width = std::max(to.x - from.x, 1);
    const int ordinary = HeightForWidth(width, ownHeight);
    const int most = std::max(ordinary, width / 3); // else its ends climb upright
    int bulge = ordinary;
    for (int step = 0; step < steps; ++step) {
        const SlurShapePoint shape{SlurMidPoint::kMiddle, HeightFromOffset(width, bulge)};
        const PointList curve = MakeSlurCurve(from, to, {&shape, 1}, shoulder);
        double missing = 0;
        int lift = 0;
        for (const PagePoint& obstacle : obstacles) {
            const int reach = obstacle.y + clearance - SlurCurveHeightAt(curve, obstacle.x);
            if (reach <= 0) continue;
            const double along = std::clamp((obstacle.x - from.x) / double(width), 0.0, 1.0);
            missing =
                std::max(missing, reach / std::max(SlurHeightShare(along, shoulder), leastShare));
            lift = std::max(lift, reach);
        }
        if (lift == 0) break;
        if (bulge >= most) {
            from.y += lift;
            to.y += lift;
        }
        bulge = std::min(bulge + static_cast<int>(missing) + 1, most);
    }
    return bulge > ordinary ? bulge : 0;
}

} // namespace

bool HasOrdinaryCurve(const Slur& slur, const PartSelection& part) {
    if (slur.CountMidPoints() != 1) return false;
    const int height = std::abs(slur.GetMidPoint(0).GetDy(part));
    const LineStyle* const style = slur.GetLineStyle();
    return height == SlurMidPoint::kStandardHeight ||
           (style && height == std::abs(style->SlurMidPointDy));
}

void PlaceSlur(const Slur& slur, std::span<const SlurAnchor> notes, int32_t start, int32_t end,
               const PartSelection& part, const MusicOptions& rules, LinePiece& piece) {
    std::vector<SlurAnchor> own;
    for (const SlurAnchor& note : notes)
        if (note.position >= start && note.position <= end && note.noteRest->HasNotes() &&
            note.noteRest->SharesVoice(slur.Voices()))
            own.push_back(note);
    // On later systems it stays where it began.
    if (piece.HasStart())
        slur.SetLayoutFlip(part, GoesAbove(notes, own, slur, start, end) ==
                                     slur.IsMagneticSlurFlipped(part));
    const bool above = !slur.IsFlipped(part);
    // The heights depend on the side, which may only just have been found.
    piece.startY = slur.GetDy(part);
    piece.endY = slur.GetRhDy(part);
    if (own.empty()) return;

    const Placer placer(rules, above);
    PagePoint from = placer.AnchorOf(own.front(), true);
    PagePoint to = placer.AnchorOf(own.back(), false);
    const bool isOfGraceNotes = IsOfGraceNotes(own);
    if (isOfGraceNotes && placer.IsAtStem(own.back())) {
        from.x = own.front().headCentre; // there is little room
        to = placer.BeforeStem(own.back());
    }
    const bool hasOneNote = own.size() == 1;
    if (!piece.HasStart() || (hasOneNote && own.front().position > start)) from.x = piece.startX;
    if (!piece.HasEnd() || (hasOneNote && own.front().position <= start)) to.x = piece.endX;
    if (piece.HasStart()) from.x += slur.GetDx(part);
    if (piece.HasEnd()) to.x += slur.GetRhDx(part);
    if (!isOfGraceNotes) LimitSlope(from, to, rules.GetMaxSlurGradient());

    std::vector<PagePoint> obstacles;
    for (size_t i = 1; i + 1 < own.size(); ++i)
        obstacles.push_back(
            {placer.IsAtStem(own[i]) ? own[i].stem : own[i].headCentre, placer.OuterEdge(own[i])});
    const int height = slur.CountMidPoints() == 1 ? std::abs(slur.GetMidPoint(0).GetDy(part))
                                                  : SlurMidPoint::kStandardHeight;
    const int bulge = ClearObstacles(from, to, obstacles, height, rules.GetSlurShoulder());

    piece.startX = from.x;
    piece.endX = to.x;
    piece.startY += placer.ToStave(from.y);
    piece.endY += placer.ToStave(to.y);
    piece.bulge = placer.ToStave(bulge);
}
