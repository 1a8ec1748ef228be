/*
 * Works out which piece of each open line falls on the current system and draws it there.
 * BeginSystem sets the range, Add and the caller fill in lines, columns and chords, and EndSystem
 * marks the chords, draws the pieces and drops the lines that are done. In between, Draw takes the
 * plain piece from MakePiece and passes it through steps that move its ends for breaks, notes,
 * staves beside, tuplets and slurs, each building on the one before. DrawAsSign then hands the
 * result to Line::Draw, either at once or by way of the signs of the stave.
 */
#include "score/lines/lines_in_progress.h"

#include "score/bars/bar.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/singers.h"
#include "score/lines/arpeggio_reach.h"
#include "score/lines/hairpin.h"
#include "score/lines/slur.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/signatures/tuplet.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <utility>

bool IsAtDefaultHeight(const Line& line, int startY, int endY, const MusicOptions& rules) {
    const bool isLevel = line.GetLineStyle()->Horizontal || startY == endY;
    // Only the distance from the middle counts, as the line can stand on either side: a startY of
    // -120 is compared both as 120 and as -120.
    const int height = std::abs(startY);
    const EditableTypeOptions& place = line.DefaultPosition(rules);
    return isLevel && (place.IsUsualDy(height) || place.IsUsualDy(-height) ||
                       height == Hairpin::kImportedHeight || height == kHairpinsOverSinger);
}

// The open lines and ties are kept, as they can run on from the system before. Only what belongs
// to a single system is replaced.
void LinesInProgress::BeginSystem(SystemColumns system) {
    system_ = std::move(system);
    anchors_.clear();
    anchorsBeyond_.clear();
}

// Where those of its notes stand that visit the staves beside.
static std::vector<int32_t> FindVisits(const Line& line, int32_t from, int32_t to,
                                       const PartSelection& part) {
    std::vector<int32_t> visits;
    const StaveBase& stave = line.GetBar()->GetStave();
    const Music& music = stave.GetMusic();
    const int last = std::min(music.PositionToBar(to).bar, music.GetNumBars());
    // Bars are visited from left to right, so Add can take the front and the back of the result as
    // the first and the last visit.
    for (int i = line.GetBar()->GetIndex(); i <= last; ++i) {
        for (const Item* const item : stave.GetBarAt(i)->Items()) {
            const auto* const chord = As<NoteRest>(item);
            const bool isOwn = chord && chord->HasNotes() && chord->SharesVoice(line.Voices()) &&
                               chord->GetStart() >= from && chord->GetStart() <= to;
            if (isOwn && FindHost(*chord, part)) visits.push_back(chord->GetStart());
        }
    }
    return visits;
}

// Keeps a pointer to the line, which therefore has to live until EndSystem has dropped it.
void LinesInProgress::Add(const Line& line, int32_t position) {
    const int32_t end = position + line.GetDuration();
    if (!onlyVisitorsOf_ || line.TypeId() != TypeCode::Slur || !line.IsMagnetic())
        return open_.push_back({&line, position, end});
    const std::vector<int32_t> visits = FindVisits(line, position, end, *onlyVisitorsOf_);
    // A slur needs two notes to go between, so with fewer visits it is left out. One from 0 to 400
    // with visits at 100, 200 and 300 is kept as 100 to 300.
    if (visits.size() > 1) open_.push_back({&line, visits.front(), visits.back()});
}

// Never less than the end of the system. If that is 1000 and a slur goes from 900 to 1300, the
// result is 1300; slurs from earlier systems do not count.
int32_t LinesInProgress::FindEndOfSlurs() const {
    int32_t end = system_.end;
    for (const OpenLine& open : open_)
        if (open.line->TypeId() == TypeCode::Slur && open.line->IsMagnetic() &&
            open.start >= system_.start)
            end = std::max(end, open.end);
    return end;
}

Line::NotePlace LinesInProgress::GetNotePlace(const OpenLine& open,
                                              const PartSelection& part) const {
    return {open.start, open.end, part, anchorsBeyond_};
}

// Those that go on from note to note end and begin where the notes do.
static bool LeadsToNote(const Line& line) {
    const int type = line.TypeId();
    return line.IsMagnetic() || type == TypeCode::LyricItem || type == TypeCode::GlissandoLine;
}

// Where lines stop in front of the last barline, and where they go on in the next system.
void LinesInProgress::PlaceBreaks(const Line& line, const MusicOptions& rules,
                                  LinePiece& piece) const {
    if (LeadsToNote(line)) return;
    if (!piece.HasEnd()) piece.endX -= rules.GetBrokenSystemLineRhsSpacing();
    // Without this option the piece goes on from the left edge of the system, where MakePiece has
    // put it.
    if (!piece.HasStart() && rules.GetBrokenSystemLineBeforeKeySig())
        piece.startX = system_.startOfKey;
}

// What lasts to the end of a bar ends before its barline, and not at the first note after it. Lines
// that lead to a note go on to that.
int LinesInProgress::GetEndX(const OpenLine& open) const {
    const int x = system_.GetX(open.end);
    if (LeadsToNote(*open.line) || open.start == open.end) return x;
    // If the next note stands at 500 and the bar ends at 470, the line stops at 470 less the
    // clearance. An end inside the bar lies further left already and stays at its column.
    return std::min(x, system_.FindBarEnd(open.end) - SystemColumns::kBarlineClearance);
}

// Lines that lead to the first note of a system end on that system.
bool LinesInProgress::EndsHere(const OpenLine& open) const {
    const Bar* const bar = open.line->GetBar();
    // For a system that ends at 1000, a hairpin up to 1000 is finished here, but a slur up to 1000
    // still has to reach the note that opens the next system.
    if (open.end != system_.end || !bar || !LeadsToNote(*open.line)) return open.end <= system_.end;
    const Music& music = bar->GetStave().GetMusic();
    // Behind the last bar there is no note to lead to, so the line has to end here after all.
    return music.PositionToBar(open.end).bar > music.GetNumBars();
}

// Counterpart of EndsHere: a line whose end is the very start of this system gets a piece here
// only if it leads to the note there.
bool LinesInProgress::ReachesSystem(const OpenLine& open) const {
    if (open.start >= system_.start || open.end > system_.start) return true;
    return open.end == system_.start && LeadsToNote(*open.line);
}

// Octave lines shift grace notes as the note behind them: they begin before those, and end before
// the next ones.
void LinesInProgress::FollowGraceNotes(const OpenLine& open, const PartSelection& part,
                                       LinePiece& piece) const {
    if (open.line->TypeId() != TypeCode::OctavaLine) return;
    constexpr int gap = 8;
    for (const SlurAnchor& anchor : anchors_) {
        if (!anchor.noteRest->IsGraceNote() || anchor.isElsewhere ||
            anchor.noteRest->IsHiddenIn(part))
            continue;
        // The first note under the line can be hidden.
        if (anchor.position >= open.start && anchor.position < std::min(open.end, system_.end))
            piece.startX = std::min(piece.startX, anchor.left);
        // Grace notes have the position of the note behind them, so those at the end of the line
        // belong to what follows it. With the leftmost one at 300, the line stops at 292.
        if (anchor.position == open.end) piece.endX = std::min(piece.endX, anchor.left - gap);
    }
}

// Gives the piece before any engraving rules: whole ends at their columns with the line's own
// offsets, cut ends at the edges of the system. The offsets for breaks are added later, by
// Line::FindEnds.
LinePiece LinesInProgress::MakePiece(const OpenLine& open, const PartSelection& part) const {
    // Lines without duration would otherwise make the fraction divide by zero.
    const int64_t duration = std::max(open.end - open.start, 1);
    // Neither end of the range stands for a place inside the line.
    const auto fraction = [&](int32_t position) {
        // A slur that ends with the system but leads to the next note would come out as the whole
        // line here; the limit of 254 keeps it a piece without its end.
        return static_cast<uint8_t>(
            std::clamp<int64_t>((position - open.start) * LinePiece::kWhole / duration, 1, 254));
    };

    LinePiece piece;
    const bool startsHere = open.start >= system_.start;
    const bool endsHere = EndsHere(open);
    piece.from = startsHere ? 0 : fraction(system_.start);
    piece.to = endsHere ? LinePiece::kWhole : fraction(system_.end);
    piece.startX = startsHere ? system_.GetX(open.start) + open.line->GetDx(part) : system_.left;
    piece.endX = endsHere ? GetEndX(open) + open.line->GetRhDx(part) : system_.right;
    piece.startY = open.line->GetDy(part);
    piece.endY = open.line->GetRhDy(part);
    FollowGraceNotes(open, part, piece);
    return piece;
}

// Goes through the same marking and FollowNotes as drawing does, so that the curves fit the chords
// in the same way. All chords of the system have to be added before.
std::vector<LinesInProgress::SlurEnd> LinesInProgress::FindSlurEnds(const PartSelection& part,
                                                                    const MusicOptions& rules) {
    ties_.MarkChords(anchors_, system_);
    MarkTuplets(part, rules);
    std::vector<SlurEnd> ends;
    for (const OpenLine& open : open_) {
        const auto* slur = As<Slur>(open.line);
        if (!slur || !open.line->IsMagnetic()) continue;
        LinePiece piece = MakePiece(open, part);
        open.line->FollowNotes(anchors_, GetNotePlace(open, part), rules, piece);
        const PointList curve = slur->GetCurve(piece, part, rules);
        for (const SlurAnchor& anchor : anchors_) {
            // A slur that is cut by a break gives only the end that lies on this system, and a
            // slur with both ends here gives an entry for each, with the same curve.
            const bool isEnd = (piece.HasStart() && anchor.position == open.start) ||
                               (piece.HasEnd() && anchor.position == open.end);
            if (isEnd && anchor.noteRest->SharesVoice(slur->Voices()))
                ends.push_back({anchor.noteRest, curve, !slur->IsFlipped(part)});
        }
    }
    return ends;
}

// Arpeggios go from chord to chord, however far apart the staves stand.
void LinesInProgress::ReachNeighbours(const OpenLine& open, const PartSelection& part,
                                      LinePiece& piece) const {
    if (open.line->TypeId() != TypeCode::ArpeggioLine || !open.line->GetBar()) return;
    // The span of the heads on this stave always takes in the middle line, as both values start
    // from 0.
    int ownTop = 0;
    int ownBottom = 0;
    for (const SlurAnchor& anchor : anchors_) {
        if (anchor.position != open.start || !anchor.noteRest->HasNotes() || anchor.isElsewhere)
            continue;
        ownTop = std::max(ownTop, anchor.highestHead);
        ownBottom = std::min(ownBottom, anchor.lowestHead);
    }
    const SlurAnchor* const chord = FindNote(open, open.start);
    if (chord && chord->isElsewhere) return; // it keeps to that chord
    const auto findHeads = [&](const Neighbour& there) {
        return there.stave ? FindHeadSpan(*there.stave, open.line->GetBar()->GetIndex(),
                                          open.line->Position(), part)
                           : HeadSpan();
    };
    // An arpeggio can be stored upwards or downwards. The references let the rest work on its top
    // and bottom, whichever end of the piece that is.
    const bool isTopAtEnd = piece.startY <= piece.endY;
    int& top = isTopAtEnd ? piece.endY : piece.startY;
    int& bottom = isTopAtEnd ? piece.startY : piece.endY;
    // Only an arpeggio that is long enough to reach the stave above is fitted to the chord there.
    // With that stave at 800 and its highest head at 40, the top goes to 840 plus the margin and
    // the line's own offset.
    if (ReachesNextStave(top, ownTop)) {
        const HeadSpan heads = findHeads(above_);
        if (!heads.isEmpty)
            top = above_.y + heads.highest + kBeyondArpeggio +
                  GetOffsetOnNextStave(*open.line, isTopAtEnd, part);
    }
    // The same test as for the top, turned upside down by the signs.
    if (ReachesNextStave(-bottom, -ownBottom)) {
        const HeadSpan heads = findHeads(below_);
        if (!heads.isEmpty)
            bottom = below_.y + heads.lowest - kBeyondArpeggio +
                     GetOffsetOnNextStave(*open.line, !isTopAtEnd, part);
    }
}

// The first of its voice there.
const SlurAnchor* LinesInProgress::FindNote(const OpenLine& open, int32_t position) const {
    const auto note = std::ranges::find_if(anchors_, [&](const SlurAnchor& anchor) {
        // Grace notes share the position of their main note and would be found before it, so they
        // are passed over, as are rests.
        return anchor.position == position && anchor.noteRest->HasNotes() &&
               !anchor.noteRest->IsGraceNote() && anchor.noteRest->SharesVoice(open.line->Voices());
    });
    return note == anchors_.end() ? nullptr : &*note;
}

static bool IsNoteOf(const SlurAnchor& anchor, const Tuplet& tuplet, int32_t start) {
    // The end is not included: a tuplet at 100 with a length of 60 owns the positions 100 to 159,
    // and the note at 160 is the one after it.
    return anchor.noteRest->HasNotes() && anchor.noteRest->SharesVoice(tuplet.Voices()) &&
           anchor.position >= start && anchor.position < start + tuplet.GetLength();
}

// A note of the line that stands on the stave beside, when that is the one outside which the line
// has its place; else null. Slurs and brackets need room there, and none at home.
const SlurAnchor* LinesInProgress::FindVisit(const OpenLine& open) const {
    const auto* const tuplet = As<Tuplet>(open.line);
    const SlurAnchor* outermost = nullptr;
    if (tuplet) {
        for (const SlurAnchor& anchor : anchors_) {
            if (!IsNoteOf(anchor, *tuplet, open.start)) continue;
            const int distance = outermost ? anchor.middleThere - outermost->middleThere : 0;
            // Looks for the stave furthest out on the side of the bracket. With notes at home (0)
            // and on a stave at 800, a bracket above belongs to the visiting note, while one below
            // stays at home and the result is null. Among notes on the same stave the first one
            // stays.
            if (!outermost || (distance != 0 && (distance > 0) == tuplet->IsPlacedAbove()))
                outermost = &anchor;
        }
    } else if (open.line->IsMagnetic() || open.line->TypeId() == TypeCode::Trill) {
        const SlurAnchor* const first = FindNote(open, open.start);
        const SlurAnchor* const last = open.line->IsMagnetic() ? FindNote(open, open.end) : nullptr;
        // A slur between two staves belongs to neither of them, so it is drawn from home.
        if (first && last && first->middleThere != last->middleThere) return nullptr;
        // If the start lies on an earlier system, the last note decides alone. A trill is judged
        // by its first note only.
        outermost = first ? first : last;
    }
    return outermost && outermost->isElsewhere ? outermost : nullptr;
}

// The number of a tuplet stands at its beam there.
bool LinesInProgress::IsBetweenStaves(const OpenLine& open) const {
    const auto* const tuplet = As<Tuplet>(open.line);
    if (!tuplet || !tuplet->IsBeamed() || tuplet->ShowsBracket()) return false;
    const SlurAnchor* first = nullptr;
    return std::ranges::any_of(anchors_, [&](const SlurAnchor& anchor) {
        const bool isOwn = IsNoteOf(anchor, *tuplet, open.start);
        // The first note of the tuplet sets the stave that the later ones are compared with, so
        // the order of the anchors matters only in that one comes first.
        if (isOwn && !first) first = &anchor;
        return isOwn && anchor.middleThere != first->middleThere;
    });
}

// Asked only when the stave itself is not drawn. Whatever is refused here does not appear, as it
// would hang beside notes that are not there.
bool LinesInProgress::IsOfVisitors(const OpenLine& open) const {
    const auto isVisitor = [&](int32_t position) {
        const SlurAnchor* const note = FindNote(open, position);
        return note && note->isElsewhere;
    };
    switch (open.line->TypeId()) {
    case TypeCode::Tuplet:
        return FindVisit(open);
    case TypeCode::ArpeggioLine:
    case TypeCode::Trill:
        return isVisitor(open.start);
    case TypeCode::Slur:
        if (open.line->IsMagnetic()) return true; // it was cut to them
        [[fallthrough]];
    case TypeCode::GlissandoLine:
        // Both ends have to stand on staves beside, as a line to a note at home would lead
        // nowhere.
        return isVisitor(open.start) && isVisitor(open.end);
    default:
        return false;
    }
}

// Of the stave that shows a note on another system, up from this one.
int LinesInProgress::FindMiddleBeyond(const OpenLine& open, int32_t position,
                                      const PartSelection& part) const {
    // The anchors hold only the chords of the current system, so the chord at the other end is
    // looked up in the score.
    const auto& stave = static_cast<const Stave&>(open.line->GetBar()->GetStave());
    const BarPlace place = stave.GetMusic().PositionToBar(position);
    const Bar* const bar = stave.GetBarAt(place.bar);
    const NoteRest* const chord =
        bar ? bar->FindNoteRestAt(place.position, open.line->Voices()) : nullptr;
    const Stave* const host = chord ? FindHost(*chord, part) : nullptr;
    if (!host) return 0;
    // 0 is the middle of the home stave. It also stands for a host that is neither of the two
    // neighbours, so the height then stays as it is.
    return host == above_.stave ? above_.y : host == below_.stave ? below_.y : 0;
}

// The heights of lines from head to head count on the stave that shows the note in the full score.
void LinesInProgress::FollowVisitors(const OpenLine& open, const PartSelection& part,
                                     LinePiece& piece) const {
    const int type = open.line->TypeId();
    if (type != TypeCode::ArpeggioLine && type != TypeCode::GlissandoLine) return;
    const auto toHome = [&](int y, int32_t position) {
        const SlurAnchor* const note = FindNote(open, position);
        if (!note) return y;
        // The offset is scaled to the size of the other stave. With its middle at 800, a y of 40
        // and spaces three quarters as large, the result is 800 + 30 = 830.
        if (note->isElsewhere) return note->middleThere + y * note->spaceThere / kSpace;
        const NoteRest& chord = *note->noteRest;
        if (!FindHost(chord, part, StavesInForce::All)) return y;
        const StaveState there = GetStateWhereShown(chord, part, StavesInForce::All);
        // The chord visits a stave in the full score but is shown at home here, so the distance to
        // its head is kept. With the head at -30 there and at 90 here, a y of -20 becomes 100,
        // still 10 above the head.
        return y + note->highestHead - there.GetNoteHeight(chord.GetTopNote());
    };
    piece.startY = piece.HasStart() ? toHome(piece.startY, open.start)
                                    : piece.startY + FindMiddleBeyond(open, open.start, part);
    // A cut end has no anchor on this system, so it takes only the middle of the stave on which
    // its note is shown elsewhere.
    piece.endY = piece.HasEnd() ? toHome(piece.endY, open.end)
                                : piece.endY + FindMiddleBeyond(open, open.end, part);
}

// The bracket of a tuplet that visits a stave stands outside the notes that live there, too.
static void GoBeyondNotes(const Tuplet& tuplet, const StaveOutline& notes,
                          const MusicPainter& painter, LinePiece& piece) {
    constexpr int gap = 20; // for half of the number
    const PartSelection& part = painter.GetPart();
    // A bracket that was placed by hand stays where it was put.
    const bool isMoved = !tuplet.IsAutoPositioned() || tuplet.GetDy(part) != 0;
    if (isMoved || !tuplet.ShowsBracket()) return;
    // Measures in the painter's units how far the notes plus the gap go past the nearest end of
    // the bracket. With notes up to 300 and the lower end of a bracket above them at 310, 300 + 20
    // - 310 = 10 are missing.
    const int missing = tuplet.IsPlacedAbove()
                            ? notes.FindTop(piece.startX, piece.endX) + gap -
                                  painter.ConvertY(std::min(piece.startY, piece.endY))
                            : painter.ConvertY(std::max(piece.startY, piece.endY)) -
                                  (notes.FindBottom(piece.startX, piece.endX) - gap);
    if (missing <= 0) return;
    constexpr int unit = 256;
    // Turns the painter's units back into those of the piece. The difference of two heights
    // cancels the origin: if 256 units are drawn as 128, the missing 10 become 20.
    const int further = missing * unit / (painter.ConvertY(unit) - painter.ConvertY(0));
    // Both ends move by the same amount, so the bracket keeps its slope.
    for (int* const y : {&piece.startY, &piece.endY})
        *y += tuplet.IsPlacedAbove() ? further : -further;
}

void LinesInProgress::Draw(const OpenLine& open, MusicPainter& painter,
                           DrawnStaveState& state) const {
    if (onlyVisitorsOf_ && !IsOfVisitors(open)) return;
    const PartSelection& part = painter.GetPart();
    LinePiece piece = MakePiece(open, part);
    if (const MusicOptions* const rules = painter.GetEngravingRules()) {
        // The order counts: KeepOutsideInner and KeepOutsideSlurs need the place the piece has
        // after it has followed its notes and staves. Without engraving rules the piece from
        // MakePiece is drawn as it is.
        PlaceBreaks(*open.line, *rules, piece);
        open.line->FollowNotes(anchors_, GetNotePlace(open, part), *rules, piece);
        ReachNeighbours(open, part, piece);
        FollowVisitors(open, part, piece);
        KeepOutsideInner(open, part, *rules, piece);
        KeepOutsideSlurs(open, part, *rules, piece);
    }
    painter.SetBar(open.line->GetBar()); // clicks have to find the line where it stands
    if (IsBetweenStaves(open)) {
        // The number can meet signs of either stave, so the outline of the home stave is joined
        // with those of the staves where notes of this tuplet stand.
        BetweenStaves both;
        if (state.GetSigns()) both.Add(state.GetSigns()->Outline());
        for (const SlurAnchor& anchor : anchors_)
            if (anchor.signsThere && IsNoteOf(anchor, *As<Tuplet>(open.line), open.start))
                both.Add(anchor.signsThere->Outline());
        const InkScope between(painter, &both);
        return DrawAsSign(*open.line, piece, painter, state);
    }
    const SlurAnchor* const visit = FindVisit(open);
    StaveSigns* const there = visit ? visit->signsThere : nullptr;
    // Without a visit, or when nothing is known of the signs on the other stave, the line is
    // handled as one of the home stave.
    if (!there) return DrawAsSign(*open.line, piece, painter, state);
    if (const auto* const tuplet = As<Tuplet>(open.line))
        GoBeyondNotes(*tuplet, there->Outline(), painter, piece);
    const InkScope visiting(painter, &there->Outline());
    const int middle = painter.ConvertY(visit->middleThere) - painter.GetYOrigin();
    // The host is set only around this one line. If it were not taken back below, later signs of
    // the home stave would be placed by the other one.
    if (state.GetSigns()) state.GetSigns()->SetHost({there, middle});
    DrawAsSign(*open.line, piece, painter, state);
    if (state.GetSigns()) state.GetSigns()->SetHost({});
}

// Files of other programs say on which side of the stave a hairpin stands, and no more: it goes
// through the middle of the dynamics there.
static int RaiseToDynamics(const LinePiece& piece, SignKind kind) {
    constexpr int level = 148;
    constexpr int levelAbove = 172;
    if (kind != SignKind::Dynamics || piece.startY != piece.endY) return 0;
    // The two values cancel the imported height: from -kImportedHeight the hairpin rises to
    // exactly -148, and from +kImportedHeight it goes to 172. Any other height counts as chosen
    // and is not changed.
    if (piece.startY == -Hairpin::kImportedHeight) return Hairpin::kImportedHeight - level;
    return piece.startY == Hairpin::kImportedHeight ? levelAbove - Hairpin::kImportedHeight : 0;
}

// Lines that belong to the notes are drawn at once.
void LinesInProgress::DrawAsSign(const Line& line, const LinePiece& piece, MusicPainter& painter,
                                 DrawnStaveState& state) {
    const std::optional<SignKind> kind = GetSignKind(line);
    const MusicOptions* const rules = painter.GetEngravingRules();
    if (line.TypeId() == TypeCode::ArpeggioLine) { // beside its chords, down to the next stave
        // With no outline set, other signs do not make way for the arpeggio, which would otherwise
        // take up all the height between the staves.
        const InkScope unnoticed(painter, nullptr);
        return line.Draw(piece, painter, state);
    }
    if (!kind || *kind == SignKind::Lyrics || !rules) return line.Draw(piece, painter, state);
    // A line that was moved away from the usual height becomes a fixed sign, so that its own place
    // is kept.
    const bool isMoved = !IsAtDefaultHeight(line, piece.startY, piece.endY, *rules);
    // The piece is captured by value, but line, painter and state by reference, so these three
    // have to live until the signs have run the function.
    StaveSigns::Draw(state.GetSigns(), painter,
                     {.kind = isMoved ? SignKind::Fixed : *kind,
                      .isAbove = piece.startY > 0,
                      .raise = RaiseToDynamics(piece, *kind),
                      .type = state.GetStaveType()},
                     [=, &line, &painter, &state] { line.Draw(piece, painter, state); });
}

// Chords and tuplets have to be marked before the first line is drawn, since FollowNotes and the
// steps after it read the anchors.
void LinesInProgress::EndSystem(MusicPainter& painter, DrawnStaveState& state) {
    ties_.MarkChords(anchors_, system_);
    if (const MusicOptions* const rules = painter.GetEngravingRules())
        MarkTuplets(painter.GetPart(), *rules);
    for (const OpenLine& open : open_)
        if (ReachesSystem(open)) Draw(open, painter, state);
    // Lines are dropped only after all of them are drawn, because the steps for one line also look
    // at the others. What remains goes on in the next system.
    std::erase_if(open_, [&](const OpenLine& open) { return EndsHere(open); });
    ties_.Draw(anchors_, system_, painter, state);
}
