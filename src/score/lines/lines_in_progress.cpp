#include "score/lines/lines_in_progress.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/songs.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/singers.h"
#include "score/lines/arpeggio_reach.h"
#include "score/lines/hairpin.h"
#include "score/lines/slur.h"
#include "score/lines/slur_shape.h"
#include "score/lines/tie_line.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/tuplet.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/showing_stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>

namespace {

constexpr int kBarlineClearance = 16; // 1/32 spaces

// The middle of the head that a slide from the note of that index leads to.
int HeightOfNote(const SlurAnchor& chord, int index) {
    constexpr int halfSpace = 16;
    const NoteList& notes = chord.noteRest->Notes();
    if (notes.Count() == 0) return chord.highestHead;
    const int top = notes.Count() - 1;
    return chord.highestHead - halfSpace * (notes[top].Diat() - notes[std::min(index, top)].Diat());
}

int GetClefX(const Item& clef, const PartSelection& part) {
    return clef.GetBar()->GetSpacing().GetXForPosition(part.part, clef.Position(), true) +
           clef.GetDx(part);
}

// Slides on one string, or between two notes of one step, would lie in the stave line: they lean
// the way the pitch goes, or the other way when the user flipped them.
void SlideTo(const SlurAnchor& next, int index, const NoteRest& from, bool isTablature,
             LinePiece& piece) {
    constexpr int lean = 14;
    piece.endX -= next.left - next.startOfSigns;
    const NoteList& notes = next.noteRest->Notes();
    if (!isTablature)
        piece.endY = HeightOfNote(next, index);
    else if (notes.Count() == 1)
        piece.endY = next.highestHead;
    if (piece.endY != piece.startY || notes.Count() == 0) return;
    const Note& target = notes[std::min(index, notes.Count() - 1)];
    const bool falls = target.Chrom2() < from.Notes()[index].Chrom2();
    const int rise = falls != from.FlipSlides() ? -lean : lean;
    piece.startY -= rise;
    piece.endY += rise;
}

} // namespace

bool IsAtDefaultHeight(const Line& line, int startY, int endY, const MusicOptions& rules) {
    const bool isLevel = line.GetLineStyle()->Horizontal || startY == endY;
    const int height = std::abs(startY);
    const EditableTypeOptions& place = line.DefaultPosition(rules);
    return isLevel && (place.IsUsualDy(height) || place.IsUsualDy(-height) ||
                       height == Hairpin::kImportedHeight || height == kHairpinsOverSinger);
}

void LinesInProgress::BeginSystem(const System& system) {
    system_ = system;
    columns_.clear();
    barEnds_.clear();
    anchors_.clear();
    anchorsBeyond_.clear();
}

void LinesInProgress::AddColumns(const BarSpacing& bar, const BarSpacing& last, int32_t part) {
    const int32_t start = bar.GetStartPosition();
    // Lines begin and end with empty bars too.
    if (bar.GetSpacings(part).IsEmpty())
        columns_.push_back({start, bar.GetXForPosition(part, 0, true)});
    for (const Spacing& column : bar.GetSpacings(part))
        if (column.GetPosition() >= 0 && column.GetPosition() < bar.GetBarLength())
            columns_.push_back({start + column.GetPosition(), column.GetX()});
    barEnds_.push_back(
        {last.GetStartPosition() + last.GetBarLength(), bar.GetSpacings(part).BarEnd().GetX()});
}

void LinesInProgress::Add(const Line& line, int32_t position) {
    open_.push_back({&line, position, position + line.GetDuration()});
}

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

// Between columns, in proportion.
int LinesInProgress::GetX(int32_t position) const {
    const auto after =
        std::lower_bound(columns_.begin(), columns_.end(), position,
                         [](const Column& column, int32_t at) { return column.position < at; });
    if (after == columns_.end()) return system_.right;
    if (after->position == position || after == columns_.begin()) return after->x;
    const Column& before = *(after - 1);
    return before.x + static_cast<int>(int64_t{after->x - before.x} * (position - before.position) /
                                       (after->position - before.position));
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
    if (!piece.HasStart() && rules.GetBrokenSystemLineBeforeKeySig())
        piece.startX = system_.startOfKey;
}

// What lasts to the end of a bar ends before its barline, and not at the first note after it. Lines
// that lead to a note go on to that.
int LinesInProgress::GetEndX(const OpenLine& open) const {
    const int x = GetX(open.end);
    if (LeadsToNote(*open.line) || open.start == open.end) return x;
    return std::min(x, FindBarEnd(open.end) - kBarlineClearance);
}

// The next barline from there on.
int LinesInProgress::FindBarEnd(int32_t position) const {
    const auto bar =
        std::lower_bound(barEnds_.begin(), barEnds_.end(), position,
                         [](const Column& end, int32_t at) { return end.position < at; });
    return bar == barEnds_.end() ? system_.right + kBarlineClearance : bar->x;
}

// Lines that lead to the first note of a system end on that system.
bool LinesInProgress::EndsHere(const OpenLine& open) const {
    const Bar* const bar = open.line->GetBar();
    if (open.end != system_.end || !bar || !LeadsToNote(*open.line)) return open.end <= system_.end;
    const Music& music = bar->GetStave().GetMusic();
    return music.PositionToBar(open.end).bar > music.GetNumBars();
}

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
        if (anchor.position == open.start) piece.startX = std::min(piece.startX, anchor.left);
        if (anchor.position == open.end) piece.endX = std::min(piece.endX, anchor.left - gap);
    }
}

LinePiece LinesInProgress::MakePiece(const OpenLine& open, const PartSelection& part) const {
    const int64_t duration = std::max(open.end - open.start, 1);
    // Neither end of the range stands for a place inside the line.
    const auto fraction = [&](int32_t position) {
        return static_cast<uint8_t>(
            std::clamp<int64_t>((position - open.start) * LinePiece::kWhole / duration, 1, 254));
    };

    LinePiece piece;
    const bool startsHere = open.start >= system_.start;
    const bool endsHere = EndsHere(open);
    piece.from = startsHere ? 0 : fraction(system_.start);
    piece.to = endsHere ? LinePiece::kWhole : fraction(system_.end);
    piece.startX = startsHere ? GetX(open.start) + open.line->GetDx(part) : system_.left;
    piece.endX = endsHere ? GetEndX(open) + open.line->GetRhDx(part) : system_.right;
    piece.startY = open.line->GetDy(part);
    piece.endY = open.line->GetRhDy(part);
    FollowGraceNotes(open, part, piece);
    return piece;
}

std::vector<LinesInProgress::SlurEnd> LinesInProgress::FindSlurEnds(const PartSelection& part,
                                                                    const MusicOptions& rules) {
    MarkTiedChords();
    MarkTuplets(part, rules);
    std::vector<SlurEnd> ends;
    for (const OpenLine& open : open_) {
        const auto* slur = As<Slur>(open.line);
        if (!slur || !open.line->IsMagnetic()) continue;
        LinePiece piece = MakePiece(open, part);
        open.line->FollowNotes(anchors_, GetNotePlace(open, part), rules, piece);
        const PointList curve = slur->GetCurve(piece, part, rules);
        for (const SlurAnchor& anchor : anchors_) {
            const bool isEnd = (piece.HasStart() && anchor.position == open.start) ||
                               (piece.HasEnd() && anchor.position == open.end);
            if (isEnd && anchor.noteRest->SharesVoice(slur->Voices()))
                ends.push_back({anchor.noteRest, curve, !slur->IsFlipped(part)});
        }
    }
    return ends;
}

// From a note of the tuplet to another one.
bool LinesInProgress::IsSlurWithin(const OpenLine& slur, const OpenLine& tuplet) const {
    constexpr int tolerance = 2; // positions in tuplets are rounded
    return slur.line->TypeId() == TypeCode::Slur && slur.line->IsMagnetic() &&
           slur.line->SharesVoice(tuplet.line->Voices()) && slur.start >= tuplet.start &&
           slur.end <= tuplet.end + tolerance;
}

// Slurs that reach beyond a tuplet lead over its number or its bracket.
void LinesInProgress::MarkTuplets(const PartSelection& part, const MusicOptions& rules) {
    for (const OpenLine& open : open_) {
        const auto* tuplet = As<Tuplet>(open.line);
        if (!tuplet) continue;
        LinePiece piece = MakePiece(open, part);
        tuplet->FollowNotes(anchors_, GetNotePlace(open, part), rules, piece);
        KeepOutsideInner(open, part, rules, piece);
        const bool hasBracket = tuplet->ShowsBracket();
        const bool isOutside = hasBracket && std::ranges::any_of(open_, [&](const OpenLine& other) {
                                   return IsSlurWithin(other, open);
                               });
        if (isOutside || tuplet->GetNumberFormat() == Tuplet::NumberFormat::None) continue;

        const int width = std::max(piece.endX - piece.startX, 1);
        const int middle = piece.startX + width / 2;
        const auto isUnderIt = [&](const SlurAnchor& anchor) {
            return anchor.position >= open.start &&
                   anchor.position < open.start + tuplet->GetLength() &&
                   anchor.noteRest->SharesVoice(tuplet->Voices());
        };
        int nearest = INT_MAX; // to the number
        for (const SlurAnchor& anchor : anchors_)
            if (isUnderIt(anchor))
                nearest = std::min(nearest, std::abs(anchor.headCentre - middle));
        constexpr int tolerance = 24;
        constexpr int gap = 8;
        const int half = Tuplet::GetDigitHeight(tuplet->GetText().Measure(part)) / 2 + gap;
        for (SlurAnchor& anchor : anchors_) {
            if (!isUnderIt(anchor)) continue;
            if (!hasBracket && std::abs(anchor.headCentre - middle) > nearest + tolerance) continue;
            const int y = piece.startY +
                          (piece.endY - piece.startY) * (anchor.headCentre - piece.startX) / width;
            if (tuplet->IsPlacedAbove())
                anchor.tupletTop = y + half;
            else
                anchor.tupletBottom = y - half;
        }
    }
}

// A tuplet stands outside those within it, with their numbers.
void LinesInProgress::KeepOutsideInner(const OpenLine& open, const PartSelection& part,
                                       const MusicOptions& rules, LinePiece& piece) const {
    const auto* tuplet = As<Tuplet>(open.line);
    if (!tuplet || !tuplet->IsAutoPositioned()) return;
    const bool isAbove = tuplet->IsPlacedAbove();
    const int side = isAbove ? 1 : -1;
    int missing = 0;
    for (const OpenLine& other : open_) {
        const auto* inner = As<Tuplet>(other.line);
        if (!inner || &other == &open) continue;
        const bool isWithin = inner->SharesVoice(tuplet->Voices()) && other.start >= open.start &&
                              inner->GetLength() < tuplet->GetLength() &&
                              other.start < open.start + tuplet->GetLength();
        if (!isWithin) continue;
        LinePiece within = MakePiece(other, part);
        inner->FollowNotes(anchors_, GetNotePlace(other, part), rules, within);
        KeepOutsideInner(other, part, rules, within);
        if (inner->IsPlacedAbove() != isAbove) continue;
        constexpr int gap = 8;
        const int numbers = Tuplet::GetDigitHeight(inner->GetText().Measure(part)) / 2 +
                            Tuplet::GetDigitHeight(tuplet->GetText().Measure(part)) / 2;
        const int width = std::max(piece.endX - piece.startX, 1);
        for (const PagePoint& point :
             {PagePoint{within.startX, within.startY}, PagePoint{within.endX, within.endY}}) {
            const int y =
                piece.startY + (piece.endY - piece.startY) * (point.x - piece.startX) / width;
            missing = std::max(missing, side * (point.y - y) + numbers + gap);
        }
    }
    piece.startY += side * missing;
    piece.endY += side * missing;
}

// Brackets stand outside the slurs of their own notes.
void LinesInProgress::KeepOutsideSlurs(const OpenLine& open, const PartSelection& part,
                                       const MusicOptions& rules, LinePiece& piece) const {
    const auto* tuplet = As<Tuplet>(open.line);
    if (!tuplet || !tuplet->ShowsBracket() || !tuplet->IsAutoPositioned()) return;
    constexpr int gap = 12;
    constexpr int steps = 4;
    const int side = tuplet->IsPlacedAbove() ? 1 : -1;
    const int half = Tuplet::GetDigitHeight(tuplet->GetText().Measure(part)) / 2;
    int missing = 0;
    for (const OpenLine& other : open_) {
        if (!IsSlurWithin(other, open)) continue;
        const auto& slur = static_cast<const Slur&>(*other.line);
        LinePiece slurPiece = MakePiece(other, part);
        slur.FollowNotes(anchors_, GetNotePlace(other, part), rules, slurPiece);
        if (slur.IsFlipped(part) == tuplet->IsPlacedAbove()) continue; // on the other side
        const PointList curve = slur.GetCurve(slurPiece, part, rules);
        for (int i = 0; i <= steps; ++i) {
            const int x = piece.startX + (piece.endX - piece.startX) * i / steps;
            const int y = piece.startY + (piece.endY - piece.startY) * i / steps;
            const int room = i == steps / 2 ? gap + half : gap;
            missing = std::max(missing, side * (SlurCurveHeightAt(curve, x) - y) + room);
        }
    }
    piece.startY += side * missing;
    piece.endY += side * missing;
}

// Arpeggios go from chord to chord, however far apart the staves stand.
void LinesInProgress::ReachNeighbours(const OpenLine& open, const PartSelection& part,
                                      LinePiece& piece) const {
    if (open.line->TypeId() != TypeCode::ArpeggioLine || !open.line->GetBar()) return;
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
    const bool isTopAtEnd = piece.startY <= piece.endY;
    int& top = isTopAtEnd ? piece.endY : piece.startY;
    int& bottom = isTopAtEnd ? piece.startY : piece.endY;
    if (ReachesNextStave(top, ownTop)) {
        const HeadSpan heads = findHeads(above_);
        if (!heads.isEmpty)
            top = above_.y + heads.highest + kBeyondArpeggio +
                  GetOffsetOnNextStave(*open.line, isTopAtEnd, part);
    }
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
        return anchor.position == position && anchor.noteRest->HasNotes() &&
               !anchor.noteRest->IsGraceNote() && anchor.noteRest->SharesVoice(open.line->Voices());
    });
    return note == anchors_.end() ? nullptr : &*note;
}

// A note of the line that stands on the stave beside, when that is the one outside which the line
// has its place; else null. Slurs and brackets need room there, and none at home.
const SlurAnchor* LinesInProgress::FindVisit(const OpenLine& open) const {
    const auto* const tuplet = As<Tuplet>(open.line);
    const SlurAnchor* outermost = nullptr;
    if (tuplet) {
        for (const SlurAnchor& anchor : anchors_) {
            if (anchor.noteRest->IsRest() || !anchor.noteRest->SharesVoice(open.line->Voices()) ||
                anchor.position < open.start || anchor.position >= open.start + tuplet->GetLength())
                continue;
            const int distance = outermost ? anchor.middleThere - outermost->middleThere : 0;
            if (!outermost || (distance != 0 && (distance > 0) == tuplet->IsPlacedAbove()))
                outermost = &anchor;
        }
    } else if (open.line->IsMagnetic() || open.line->TypeId() == TypeCode::Trill) {
        const SlurAnchor* const first = FindNote(open, open.start);
        const SlurAnchor* const last = open.line->IsMagnetic() ? FindNote(open, open.end) : nullptr;
        if (first && last && first->middleThere != last->middleThere) return nullptr;
        outermost = first ? first : last;
    }
    return outermost && outermost->isElsewhere ? outermost : nullptr;
}

// The number of a tuplet stands at its beam there, and the staves need no room for it.
bool LinesInProgress::IsBetweenStaves(const OpenLine& open) const {
    const auto* const tuplet = As<Tuplet>(open.line);
    if (!tuplet || !tuplet->IsBeamed() || tuplet->ShowsBracket()) return false;
    const SlurAnchor* first = nullptr;
    return std::ranges::any_of(anchors_, [&](const SlurAnchor& anchor) {
        const bool isOwn = anchor.noteRest->HasNotes() && anchor.position >= open.start &&
                           anchor.position < open.start + tuplet->GetLength() &&
                           anchor.noteRest->SharesVoice(open.line->Voices());
        if (isOwn && !first) first = &anchor;
        return isOwn && anchor.middleThere != first->middleThere;
    });
}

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
    case TypeCode::GlissandoLine:
        return isVisitor(open.start) && isVisitor(open.end);
    default:
        return false;
    }
}

// The heights of lines from head to head count on the stave that shows the note in the full score.
void LinesInProgress::FollowVisitors(const OpenLine& open, const PartSelection& part,
                                     LinePiece& piece) const {
    const int type = open.line->TypeId();
    if (type != TypeCode::ArpeggioLine && type != TypeCode::GlissandoLine) return;
    const auto middleAt = [&](int32_t position) {
        const SlurAnchor* const note = FindNote(open, position);
        if (!note || note->isElsewhere) return note ? note->middleThere : 0;
        const NoteRest& chord = *note->noteRest;
        if (!FindHost(chord, part, StavesInForce::All)) return 0;
        const StaveState there = GetStateWhereShown(chord, part, StavesInForce::All);
        return note->highestHead - there.GetNoteHeight(chord.GetTopNote());
    };
    if (piece.HasStart()) piece.startY += middleAt(open.start);
    if (piece.HasEnd()) piece.endY += middleAt(open.end);
}

void LinesInProgress::Draw(const OpenLine& open, MusicPainter& painter,
                           DrawnStaveState& state) const {
    if (isOnlyForVisitors_ && !IsOfVisitors(open)) return;
    const PartSelection& part = painter.GetPart();
    LinePiece piece = MakePiece(open, part);
    if (const MusicOptions* const rules = painter.GetEngravingRules()) {
        PlaceBreaks(*open.line, *rules, piece);
        open.line->FollowNotes(anchors_, GetNotePlace(open, part), *rules, piece);
        ReachNeighbours(open, part, piece);
        FollowVisitors(open, part, piece);
        KeepOutsideInner(open, part, *rules, piece);
        KeepOutsideSlurs(open, part, *rules, piece);
    }
    painter.SetBar(open.line->GetBar()); // clicks have to find the line where it stands
    if (IsBetweenStaves(open)) {
        const InkScope unnoticed(painter, nullptr);
        return DrawAsSign(*open.line, piece, painter, state);
    }
    const SlurAnchor* const visit = FindVisit(open);
    StaveSigns* const there = visit ? visit->signsThere : nullptr;
    if (!there) return DrawAsSign(*open.line, piece, painter, state);
    const InkScope visiting(painter, &there->Outline());
    const int middle = painter.ConvertY(visit->middleThere) - painter.GetYOrigin();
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
    if (piece.startY == -Hairpin::kImportedHeight) return Hairpin::kImportedHeight - level;
    return piece.startY == Hairpin::kImportedHeight ? levelAbove - Hairpin::kImportedHeight : 0;
}

// Lines that belong to the notes are drawn at once.
void LinesInProgress::DrawAsSign(const Line& line, const LinePiece& piece, MusicPainter& painter,
                                 DrawnStaveState& state) {
    const std::optional<SignKind> kind = GetSignKind(line);
    const MusicOptions* const rules = painter.GetEngravingRules();
    if (line.TypeId() == TypeCode::ArpeggioLine) { // beside its chords, down to the next stave
        const InkScope unnoticed(painter, nullptr);
        return line.Draw(piece, painter, state);
    }
    if (!kind || *kind == SignKind::Lyrics || !rules) return line.Draw(piece, painter, state);
    const bool isMoved = !IsAtDefaultHeight(line, piece.startY, piece.endY, *rules);
    StaveSigns::Draw(state.GetSigns(), painter,
                     {.kind = isMoved ? SignKind::Fixed : *kind,
                      .isAbove = piece.startY > 0,
                      .raise = RaiseToDynamics(piece, *kind),
                      .type = state.GetStaveType()},
                     [=, &line, &painter, &state] { line.Draw(piece, painter, state); });
}

// Nothing is held into the next one, which begins a line of its own.
static bool IsAtEndOfSong(const NoteRest& noteRest) {
    const Bar* const bar = noteRest.GetBar();
    return bar && BeginsSong(bar->GetStave().GetMusic(), bar->GetIndex() + 1);
}

void LinesInProgress::AddTie(const NoteRest& noteRest, int noteIndex, const TiePlace& place,
                             bool startedBefore) {
    if (startedBefore && IsAtEndOfSong(noteRest)) return;
    ties_.push_back({&noteRest, noteIndex, place, startedBefore});
}

const SlurAnchor* LinesInProgress::FindEndOf(const OpenTie& tie) const {
    const bool isSlide = tie.noteRest->Notes()[tie.noteIndex].IsTiedWithSlide();
    if (!isSlide && !tie.place.entersEnding) {
        const NoteRest* const end = FindEndOfTie(*tie.noteRest, tie.noteIndex).chord;
        const auto anchor = std::ranges::find(anchors_, end, &SlurAnchor::noteRest);
        return anchor == anchors_.end() ? nullptr : &*anchor;
    }
    constexpr int tolerance = 2; // positions in tuplets are rounded
    const auto next = std::ranges::find_if(anchors_, [&](const SlurAnchor& anchor) {
        return std::abs(anchor.position - tie.place.end) <= tolerance &&
               !anchor.noteRest->IsGraceNote() &&
               anchor.noteRest->SharesVoice(tie.noteRest->Voices());
    });
    return next == anchors_.end() ? nullptr : &*next;
}

// Whether something later holds the note, or ends its slide.
bool LinesInProgress::LeadsOn(const OpenTie& tie) {
    const bool isSlide = tie.noteRest->Notes()[tie.noteIndex].IsTiedWithSlide();
    return isSlide ? !IsAtEndOfSong(*tie.noteRest)
                   : FindEndOfTie(*tie.noteRest, tie.noteIndex).chord != nullptr;
}

// The note sounds on, and nothing that follows holds it: a short arc that reaches nothing else.
int LinesInProgress::FindEndOfRinging(const OpenTie& tie) const {
    constexpr int usualLength = 64;
    constexpr int leastLength = 24;
    constexpr int gap = 12;
    int end = tie.place.startX + usualLength;
    for (const SlurAnchor& anchor : anchors_)
        if (anchor.position >= tie.place.end) end = std::min(end, anchor.startOfSigns - gap);
    return std::max(end, tie.place.startX + leastLength);
}

// Slurs stay outside the ties of their notes.
void LinesInProgress::MarkTiedChords() {
    for (const OpenTie& tie : ties_) {
        const SlurAnchor* end = FindEndOf(tie);
        for (SlurAnchor& anchor : anchors_) {
            if (anchor.noteRest != tie.noteRest && &anchor != end) continue;
            (tie.place.above ? anchor.hasTieAbove : anchor.hasTieBelow) = true;
            if (anchor.noteRest != tie.noteRest) continue;
            const int endX = end            ? end->left - tie.place.endGap
                             : LeadsOn(tie) ? system_.right
                                            : FindEndOfRinging(tie);
            const int bulge = TieLine::GetBulge(endX - tie.place.startX);
            anchor.tieMiddle = (tie.place.startX + endX) / 2;
            if (tie.place.above)
                anchor.tieTop = std::max(anchor.tieTop, tie.place.y + bulge);
            else
                anchor.tieBottom = std::min(anchor.tieBottom, tie.place.y - bulge);
        }
    }
}

// Of a tie that leads back to the start of a repeat: it ends before this barline.
const Item* LinesInProgress::FindRepeatAfter(const OpenTie& tie) const {
    const Bar* const bar = tie.noteRest->GetBar();
    const bool leavesBar = bar && tie.place.end == bar->GetStartPosition() + bar->GetLength();
    return leavesBar ? FindEndRepeat(*bar) : nullptr;
}

// The tied note stands at another height behind a new clef, under an octave line or on the stave
// beside.
void LinesInProgress::FollowTiedNote(const SlurAnchor& next, const OpenTie& tie, LinePiece& piece) {
    if (next.isOnTablature) return;
    const int step = tie.noteRest->Notes()[tie.noteIndex].Diat();
    const int note = tie.place.entersEnding ? next.noteRest->Notes().FindStep(step)
                                            : FindEndOfTie(*tie.noteRest, tie.noteIndex).note;
    const int end = HeightOfNote(next, note);
    if (end == tie.place.headY) return;
    if (tie.startedBefore || tie.place.entersEnding) {
        piece.startY = piece.endY = tie.place.y + end - tie.place.headY;
        return;
    }
    // From head to head: elsewhere it would lead through stems.
    constexpr int gap = 8;
    piece.startX = tie.place.headEnd + gap;
    piece.endX = next.left - gap;
    piece.startY = tie.place.headY;
    piece.endY = end;
}

// A shown clef between the tied notes, in the bar of the first.
const Item* LinesInProgress::FindClefWithin(const OpenTie& tie, const MusicPainter& painter) {
    const Bar* const bar = tie.noteRest->GetBar();
    if (!bar) return nullptr;
    const ItemList& items = bar->Items();
    const auto clef = std::find_if(items.begin(), items.end(), [&](const Item* item) {
        const int position = std::min<int>(item->Position(), bar->GetLength());
        return item->TypeId() == TypeCode::Clef && item->Position() > tie.noteRest->Position() &&
               bar->GetStartPosition() + position <= tie.place.end &&
               !item->IsHiddenIn(painter.GetPart());
    });
    return clef == items.end() ? nullptr : *clef;
}

bool LinesInProgress::DrawTie(const OpenTie& tie, MusicPainter& painter,
                              DrawnStaveState& state) const {
    const Item* const repeat = FindRepeatAfter(tie);
    const SlurAnchor* next = repeat ? nullptr : FindEndOf(tie);
    const bool endsHere = next != nullptr;
    const bool runsOn =
        !repeat && !endsHere && !tie.startedBefore && tie.place.end >= system_.end && LeadsOn(tie);
    if (!endsHere && (tie.startedBefore || tie.place.entersEnding)) return true;

    constexpr uint8_t middle = 128;
    LinePiece piece;
    piece.from = tie.startedBefore ? middle : 0;
    piece.to = runsOn ? middle : LinePiece::kWhole;
    piece.startX = tie.startedBefore ? system_.left : tie.place.startX;
    constexpr int beforeRepeat = 8;
    piece.endX = endsHere ? next->left - tie.place.endGap
                 : runsOn ? system_.right
                 : repeat
                     ? FindBarEnd(tie.place.end) + repeat->GetDx(painter.GetPart()) - beforeRepeat
                     : FindEndOfRinging(tie);
    constexpr int lengthFromBarline = 40;
    if (tie.place.entersEnding) piece.startX = piece.endX - lengthFromBarline;
    piece.startY = piece.endY = tie.place.y;
    if (endsHere && tie.noteRest->Notes()[tie.noteIndex].IsTiedWithSlide())
        SlideTo(*next, tie.noteIndex, *tie.noteRest, state.IsOnTablature(), piece);
    else if (endsHere)
        FollowTiedNote(*next, tie, piece);
    painter.SetBar(tie.noteRest->GetBar());
    // From stave to stave it fits however near they are.
    const bool changesStave = endsHere && next->isElsewhere != tie.place.isElsewhere;
    std::optional<InkScope> ink;
    if (changesStave || tie.place.isElsewhere)
        ink.emplace(painter, changesStave || !tie.place.signsThere
                                 ? nullptr
                                 : &tie.place.signsThere->Outline());
    const TieLine line(*tie.noteRest, tie.noteIndex, 0, tie.place.above);
    const Item* const clef =
        endsHere && piece.startY == tie.place.headY ? FindClefWithin(tie, painter) : nullptr;
    if (!clef) {
        line.Draw(piece, painter, state);
        return !runsOn;
    }
    // It breaks off before the clef, and goes on behind it where the note stands now.
    constexpr int gap = 8;
    constexpr int clefWidth = 72;
    constexpr int leastLength = 24;
    const int clefX = GetClefX(*clef, painter.GetPart());
    LinePiece before = piece;
    before.to = middle;
    before.startX = tie.place.startX;
    before.endX = std::max(clefX - gap, before.startX + leastLength);
    before.startY = before.endY = tie.place.y;
    line.Draw(before, painter, state);
    LinePiece behind = piece;
    behind.from = middle;
    behind.endX = next->left - tie.place.endGap;
    behind.startX =
        std::min(clef->Position() == kBarEnd ? FindBarEnd(tie.place.end) + gap : clefX + clefWidth,
                 behind.endX - leastLength);
    behind.startY = behind.endY = tie.place.y + piece.endY - piece.startY;
    line.Draw(behind, painter, state);
    return true;
}

void LinesInProgress::EndSystem(MusicPainter& painter, DrawnStaveState& state) {
    MarkTiedChords();
    if (const MusicOptions* const rules = painter.GetEngravingRules())
        MarkTuplets(painter.GetPart(), *rules);
    for (const OpenLine& open : open_)
        if (ReachesSystem(open)) Draw(open, painter, state);
    std::erase_if(open_, [&](const OpenLine& open) { return EndsHere(open); });

    std::vector<OpenTie> runningOn;
    for (const OpenTie& tie : ties_)
        if (!DrawTie(tie, painter, state)) runningOn.push_back(tie);
    ties_ = std::move(runningOn);
    for (OpenTie& tie : ties_)
        tie.startedBefore = true;
}
