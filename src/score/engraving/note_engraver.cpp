#include "score/engraving/note_engraver.h"

#include "score/bar.h"
#include "score/engraving/shown_rhythm.h"
#include "score/engraving/stem_length.h"
#include "score/engraving/tab_rhythm.h"
#include "score/engraving/tie_placement.h"
#include "score/engraving/voice_offsets.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/slur_shape.h"
#include "score/note_rest.h"
#include "score/painting/music_painter.h"
#include "score/rhythm_item.h"
#include "score/stave.h"
#include "score/stave_state.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace {

constexpr int kHalfSpace = 16;
constexpr uint8_t kFirstVoice = 1;

enum class ShownOn { OwnStave, StaveAbove, StaveBelow };
ShownOn WhereShown(const NoteRest& noteRest) {
    constexpr uint32_t above = 3;
    if (noteRest.CrossStaveType() == 0) return ShownOn::OwnStave;
    return noteRest.CrossStaveType() == above ? ShownOn::StaveAbove : ShownOn::StaveBelow;
}

bool IsOfSameInstrument(const Stave& stave, const StaveState& state) {
    const StaveBase* const own = state.GetStave();
    return own && !own->IsSystemStave() &&
           stave.GetInstrument() == static_cast<const Stave*>(own)->GetInstrument();
}

std::vector<SoundingSpan> FindNotes(const Bar& bar, ShownOn where) {
    std::vector<SoundingSpan> spans;
    for (const Item* item : bar.Items()) {
        if (item->TypeId() != TypeCode::NoteRest) continue;
        const auto& noteRest = static_cast<const NoteRest&>(*item);
        if (noteRest.HasNotes() && !noteRest.IsGraceNote() && WhereShown(noteRest) == where)
            spans.push_back({noteRest.Position(), bar.GetNoteRestEnd(noteRest)});
    }
    return spans;
}

bool HasPauses(const EngravedChord& chord) {
    const auto& signs = chord.articulations.signs;
    return std::any_of(signs.begin(), signs.end(), IsPause);
}

// Of the chord with its other articulations.
int EdgeWithoutPauses(const EngravedChord& chord, bool top) {
    const ArticulationLayout& signs = chord.articulations;
    if (!HasPauses(chord)) return top ? signs.top : signs.bottom;
    int edge = top ? std::max(chord.highest, chord.hasStem ? chord.stemEnd : chord.highest)
                   : std::min(chord.lowest, chord.hasStem ? chord.stemEnd : chord.lowest);
    for (const ArticulationSign& sign : signs.signs)
        if (!IsPause(sign))
            edge = top ? std::max(edge, sign.outerEdge) : std::min(edge, sign.outerEdge);
    return edge;
}

// Heads that would cover each other, or two voices at what looks like one stem.
bool RunInto(const EngravedChord& one, const EngravedChord& other) {
    const ChordLayout& layout = one.layout;
    const ChordLayout& there = other.layout;
    if (one.offset >= other.offset + there.headWidth ||
        other.offset >= one.offset + layout.headWidth)
        return false;
    if (one.hasStem && other.hasStem && NeedTwoStems(layout, there, *one.bar)) return true;
    const bool isAsLong = one.Item().DurationCode() == other.Item().DurationCode() &&
                          one.Item().Dots() == other.Item().Dots();
    return std::ranges::any_of(layout.heads, [&](const Notehead& head) {
        return std::ranges::any_of(there.heads, [&](const Notehead& beside) {
            const int distance = std::abs(head.step - beside.step);
            return distance == 1 || (distance == 0 && (head.symbol != beside.symbol || !isAsLong));
        });
    });
}

// Chords go right until they stand beside the others.
void MoveClear(std::span<EngravedChord* const> chords, std::span<EngravedChord* const> others) {
    constexpr int gap = 4;
    for (size_t i = 0; i < others.size() * chords.size();) {
        const EngravedChord& other = *others[i % others.size()];
        const EngravedChord& chord = *chords[i++ / others.size()];
        if (!RunInto(chord, other)) continue;
        const int distance = other.offset + other.layout.headWidth + gap - chord.offset;
        for (EngravedChord* const each : chords)
            each->offset += distance;
        i = 0;
    }
}

} // namespace

const NoteEngraver::OtherVoices& NoteEngraver::FindOtherVoices(const Bar& bar,
                                                               const StaveState& state) {
    if (otherVoices_.bar == &bar) return otherVoices_;
    otherVoices_ = {&bar, {}, {}, {}};
    for (const Item* item : bar.Items()) {
        if (!IsInVoice(*item, styles_.GetPart()) || item->Voices() == kFirstVoice) continue;
        const int end = item->TypeId() == TypeCode::NoteRest
                            ? bar.GetNoteRestEnd(static_cast<const NoteRest&>(*item))
                            : kBarEnd;
        otherVoices_.own.push_back({item->Position(), end});
    }
    // Stems don't change from note to note: guests count in the whole half of the bar.
    const int half = std::max(bar.GetLength() / 2, 1);
    const auto findGuests = [&](const Neighbour& from, ShownOn where) {
        if (!from.stave || !IsOfSameInstrument(*from.stave, state))
            return std::vector<SoundingSpan>();
        std::vector<SoundingSpan> notes = FindNotes(*from.stave->GetBarAt(bar.GetIndex()), where);
        for (SoundingSpan& note : notes)
            note = {note.start / half * half, (note.end + half - 1) / half * half};
        return notes;
    };
    otherVoices_.fromAbove = findGuests(above_, ShownOn::StaveBelow);
    otherVoices_.fromBelow = findGuests(below_, ShownOn::StaveAbove);
    return otherVoices_;
}

// The first voice has stems in both directions only where it is alone. Notes from a neighbour stave
// are no voice: their stems point home, and those of the notes that they meet away from there.
ChordSurroundings NoteEngraver::FindSurroundings(const NoteRest& noteRest, const StaveState& state,
                                                 const Neighbour* cross) {
    const Bar& bar = *state.GetBar();
    const auto sounds = [&](const std::vector<SoundingSpan>& spans) {
        return std::ranges::any_of(spans, [&](const SoundingSpan& span) {
            return noteRest.Position() >= span.start && noteRest.Position() < span.end;
        });
    };
    if (cross) {
        const bool meetsNotes =
            sounds(FindNotes(*cross->stave->GetBarAt(bar.GetIndex()), ShownOn::OwnStave));
        const int home = cross->y < 0 ? StemDirection::kForcedUp : StemDirection::kForcedDown;
        return {.free = meetsNotes ? home : 0};
    }
    if (noteRest.Voices() != kFirstVoice) return {.sharesStave = true};
    const OtherVoices& others = FindOtherVoices(bar, state);
    if (sounds(others.own)) return {.sharesStave = true};
    if (sounds(others.fromAbove)) return {.free = StemDirection::kForcedDown};
    if (sounds(others.fromBelow)) return {.free = StemDirection::kForcedUp};
    return {};
}

const NoteEngraver::Neighbour* NoteEngraver::FindCrossStave(const NoteRest& noteRest,
                                                            const StaveState& state) const {
    const ShownOn where = WhereShown(noteRest);
    if (where == ShownOn::OwnStave) return nullptr;
    const Neighbour& there = where == ShownOn::StaveAbove ? above_ : below_;
    if (!there.stave || !IsOfSameInstrument(*there.stave, state)) return nullptr;
    const StaveType* const type =
        there.stave->GetStaveTypeAt(state.GetBarIndex(), noteRest.Position(), styles_.GetPart());
    const bool isSameKind =
        type && state.GetStaveType() && type->Category == state.GetStaveType()->Category;
    return isSameKind ? &there : nullptr;
}

int NoteEngraver::OffsetAsGuest(const ChordLayout& guest, const Neighbour& there,
                                const StaveState& state) const {
    constexpr int gap = 4;
    const NoteRest& noteRest = *guest.noteRest;
    if (noteRest.IsRest() || noteRest.IsGraceNote()) return 0;
    int offset = 0;
    for (const Item* item : there.stave->GetBarAt(state.GetBarIndex())->Items()) {
        if (item->TypeId() != TypeCode::NoteRest || item->Position() != noteRest.Position())
            continue;
        const auto& host = static_cast<const NoteRest&>(*item);
        if (host.IsRest() || host.IsGraceNote() || host.CrossStaveType() != 0) continue;
        const bool isFromBelow = there.y > 0;
        const ChordLayout chord = LayOutChord(
            host, state, styles_,
            {.free = isFromBelow ? StemDirection::kForcedUp : StemDirection::kForcedDown});
        const VoiceOffsets offsets =
            isFromBelow ? SeparateVoices(chord, guest) : SeparateVoices(guest, chord);
        const int own = isFromBelow ? offsets.lower : offsets.upper;
        const int others = isFromBelow ? offsets.upper : offsets.lower;
        // The host stays where it is.
        offset = std::max(offset, own == 0 && others > 0 ? chord.headWidth + gap : own);
    }
    return offset;
}

// Within the bar: a tremolo never reaches over a barline.
bool NoteEngraver::EndsTremolo(const NoteRest& noteRest, const Bar& bar) const {
    if (noteRest.IsRest() || noteRest.IsGraceNote()) return false;
    const auto before = std::find_if(chords_.rbegin(), chords_.rend(), [&](const auto& chord) {
        return chord.Item().Voices() == noteRest.Voices() && !chord.Item().IsGraceNote();
    });
    return before != chords_.rend() && before->bar == &bar && before->Item().DoubleTremolos() > 0 &&
           !before->endsTremolo;
}

void NoteEngraver::Add(const NoteRest& noteRest, int x, const StaveState& state) {
    const Bar& bar = *state.GetBar();
    const bool endsTremolo = EndsTremolo(noteRest, bar);
    EngravedChord& chord = chords_.emplace_back();
    const Neighbour* const cross = FindCrossStave(noteRest, state);
    const StaveState& there = cross ? cross->stave->GetPartStateAtBar(
                                          styles_.GetPart(), bar.GetIndex(), noteRest.Position())
                                    : state;
    ChordSurroundings around = FindSurroundings(noteRest, state, cross);
    around.endsTremolo = endsTremolo;
    chord.layout = LayOutChord(noteRest, there, styles_, around);
    chord.bar = &bar;
    chord.staveType = there.GetStaveType();
    chord.x = x;
    chord.endsTremolo = endsTremolo;
    chord.shift = cross ? cross->y : 0;
    if (cross) chord.offset = OffsetAsGuest(chord.layout, *cross, there);
    chord.size = static_cast<uint8_t>(noteRest.GetSizeFlags(styles_.GetPart()));
    if (noteRest.HasNotes()) {
        const bool hasFrets = chord.layout.hasFrets;
        if (!hasFrets) CollectAccidentals(noteRest, there, styles_, chord.accidentals);
        // Grace notes of tablature are small numbers alone.
        const bool showsStems = !chord.staveType || (chord.staveType->ShowRhythms &&
                                                     !(hasFrets && noteRest.IsGraceNote()));
        chord.hasStem = showsStems && chord.layout.style->HasStem &&
                        chord.layout.headSlot < NoteStyle::Semibreve;
        chord.hasSlash = chord.hasStem && noteRest.SlashThroughStem();
    }
}

void NoteEngraver::Place() {
    beams_ =
        FindBeamGroups(chords_, styles_.Rules().GetAllowBeamsAfterRests() ? BeamsOverRests::GoOn
                                                                          : BeamsOverRests::End);
    for (const BeamGroup& group : beams_)
        ChooseDirection(group);
    PlaceColumns();

    const BeamPainter beams(styles_, painter_.GetYSize());
    for (EngravedChord& chord : chords_)
        PlaceStem(chord);
    for (const BeamGroup& group : beams_)
        beams.PlaceStems(group);
    for (EngravedChord& chord : chords_) {
        KeepDotsFromFlag(chord);
        PlaceSigns(chord);
    }
}

void NoteEngraver::HandOverTo(LinesInProgress& lines, HandOver what) const {
    const auto pageX = [&](const EngravedChord& chord, int x) {
        return chord.x + styles_.Scale(chord.offset + x, chord.size | painter_.GetYSize());
    };
    for (const EngravedChord& chord : chords_) {
        const NoteRest& noteRest = chord.Item();
        const ChordLayout& layout = chord.layout;
        SlurAnchor anchor;
        anchor.noteRest = &noteRest;
        anchor.position = chord.bar->GetStartPosition() + noteRest.Position();
        anchor.left = pageX(chord, 0);
        anchor.right = pageX(chord, layout.headWidth);
        anchor.headCentre = (anchor.left + anchor.right) / 2;
        anchor.stem = pageX(chord, layout.StemX(styles_.StemWidth()));
        anchor.highestHead = chord.highest + chord.shift;
        anchor.lowestHead = chord.lowest + chord.shift;
        anchor.top = chord.articulations.top + chord.shift;
        anchor.bottom = chord.articulations.bottom + chord.shift;
        anchor.pausesAbove = chord.articulations.top - EdgeWithoutPauses(chord, true);
        anchor.pausesBelow = EdgeWithoutPauses(chord, false) - chord.articulations.bottom;
        anchor.hasStem = chord.hasStem;
        anchor.stemEnd = chord.stemEnd + chord.shift;
        anchor.stemUp = layout.IsStemUp();
        anchor.isElsewhere = chord.shift != 0;
        anchor.sharesStave = layout.IsForced() && !anchor.isElsewhere;
        anchor.isOnTablature = chord.staveType && chord.staveType->IsTab();
        anchor.hasFlagOrBeam = chord.hasStem && CountFlags(noteRest) > 0;
        if (chord.isBeamed)
            anchor.halfBeam = styles_.Scale(styles_.BeamThickness(), chord.size) / 2;
        if (what == HandOver::All) lines.AddNoteRest(anchor);

        for (PlacedTie& tie : PlaceTies(chord, styles_)) {
            if (noteRest.Notes()[tie.note].IsTiedWithSlide()) {
                // From head to head.
                constexpr int gap = 8;
                tie.start = layout.headWidth + gap;
                tie.endGap = gap;
                tie.y = layout.heads[static_cast<size_t>(tie.note)].y;
            }
            lines.AddTie(noteRest, tie.note,
                         {chord.bar->GetStartPosition() + chord.bar->GetNoteRestEnd(noteRest),
                          pageX(chord, tie.start),
                          styles_.Scale(tie.endGap, chord.size | painter_.GetYSize()),
                          tie.y + chord.shift, tie.above},
                         what == HandOver::TiesFromBefore);
        }
    }
}

void NoteEngraver::KeepPausesOutside(LinesInProgress& lines) {
    if (std::none_of(chords_.begin(), chords_.end(), HasPauses)) return;
    const MusicOptions& rules = styles_.Rules();
    for (const LinesInProgress::SlurEnd& end : lines.FindSlurEnds(styles_.GetPart(), rules)) {
        const auto chord = std::find_if(chords_.begin(), chords_.end(), [&](const auto& one) {
            return &one.Item() == end.noteRest;
        });
        if (chord == chords_.end()) continue;
        const int side = end.above ? 1 : -1;
        const uint8_t size = chord->size | painter_.GetYSize();
        for (ArticulationSign& sign : chord->articulations.signs) {
            if (!IsPause(sign) || side * sign.y < side * chord->highest) continue; // on this side
            const SymbolExtents& extents = styles_.Extents(*sign.symbol);
            int nearest = INT_MIN;
            for (const int x :
                 {+extents.left, (extents.left + extents.right) / 2, +extents.right}) {
                const int at = chord->x + styles_.Scale(chord->offset + sign.x + x, size);
                nearest =
                    std::max(nearest, side * (SlurCurveHeightAt(end.curve, at) - chord->shift));
            }
            nearest += rules.GetArticulationDyOutsideSlur();
            sign.y = side * std::max(side * sign.y, nearest);
        }
    }
}

// --- Placing ---

void NoteEngraver::PlaceColumns() {
    Column column;
    for (EngravedChord& chord : chords_) {
        const NoteRest& noteRest = chord.Item();
        if (noteRest.IsRest()) continue;
        if (noteRest.IsGraceNote()) {
            PlaceColumn({&chord});
            continue;
        }
        const bool isNew = column.empty() || column.front()->bar != chord.bar ||
                           column.front()->shift != chord.shift ||
                           column.front()->Item().Position() != noteRest.Position();
        if (isNew && !column.empty()) {
            PlaceColumn(column);
            column.clear();
        }
        column.push_back(&chord);
    }
    if (!column.empty()) PlaceColumn(column);
}

void NoteEngraver::PlaceColumn(const Column& column) {
    if (column.front()->layout.hasFrets)
        return PlaceDots(column); // voices have strings of their own
    for (size_t i = 0; i + 1 < column.size(); i += 2) {
        // The first voice and the third: one stem would hold both.
        if (column[i]->layout.IsStemUp() == column[i + 1]->layout.IsStemUp()) {
            MoveClear(std::span(column).subspan(i + 1, 1), std::span(column).subspan(i, 1));
            continue;
        }
        const VoiceOffsets offsets = SeparateVoices(column[i]->layout, column[i + 1]->layout);
        column[i]->offset = offsets.upper;
        column[i + 1]->offset = offsets.lower;
    }
    for (size_t i = 2; i < column.size(); i += 2)
        MoveClear(std::span(column).subspan(i, std::min<size_t>(2, column.size() - i)),
                  std::span(column).first(i));
    PlaceAccidentals(column);
    PlaceDots(column);
}

void NoteEngraver::PlaceAccidentals(const Column& column) {
    AccidentalList all;
    AccidentalObstacles obstacles;
    obstacles.left = INT16_MAX;
    const bool areApart = std::any_of(column.begin(), column.end(),
                                      [](const EngravedChord* one) { return one->offset != 0; });
    for (const EngravedChord* chord : column) {
        const ChordLayout& layout = chord->layout;
        obstacles.left = std::min(obstacles.left, chord->offset);
        obstacles.headWidth = std::max(obstacles.headWidth, layout.headWidth);
        if (!areApart) {
            obstacles.highest = std::max<int>(obstacles.highest, layout.Highest().position);
            obstacles.lowest = std::min<int>(obstacles.lowest, layout.Lowest().position);
        }
        obstacles.AddReversedHeads(layout);
    }
    if (column.size() == 1) {
        StackVisibleAndHidden(column[0]->accidentals, obstacles, styles_);
        return;
    }
    // Both voices in one stack; signs that they share are drawn once.
    const bool upperFirst = styles_.Rules().GetTopVoiceAccidentalsAtRight();
    for (size_t i = 0; i < column.size(); ++i) {
        EngravedChord& chord = *column[upperFirst ? column.size() - 1 - i : i];
        for (const Accidental& accidental : chord.accidentals) {
            const bool isThere = std::any_of(all.begin(), all.end(), [&](const Accidental& other) {
                return other.symbol == accidental.symbol && other.position == accidental.position;
            });
            if (!isThere) all.push_back(accidental);
        }
        chord.accidentals.clear();
    }
    StackVisibleAndHidden(all, obstacles, styles_);
    column[0]->accidentals = std::move(all);
}

// Dots of all voices stand in one line.
void NoteEngraver::PlaceDots(const Column& column) {
    int right = 0;
    for (const EngravedChord* chord : column) {
        if (chord->Item().Dots() == 0) continue;
        const ChordLayout& layout = chord->layout;
        int edge = chord->offset + layout.headWidth;
        if (layout.hasReversedHeads && layout.IsStemUp())
            edge += layout.headWidth - styles_.StemWidth();
        right = std::max(right, edge);
        for (const EngravedChord* other : column)
            if (other != chord && HidesDots(other->layout, layout))
                right = std::max(right, other->offset + other->layout.headWidth);
    }
    for (EngravedChord* chord : column)
        chord->dotsX = right - chord->offset + styles_.Rules().GetNoteDotGap();
}

void NoteEngraver::PlaceStem(EngravedChord& chord) {
    const ChordLayout& layout = chord.layout;
    const NoteRest& noteRest = chord.Item();
    if (noteRest.IsRest()) return;
    if (layout.hasFrets) return PlaceTabStem(chord, styles_);
    chord.highest = layout.Highest().y;
    chord.lowest = layout.Lowest().y;
    const NoteheadOptions& options = layout.style->GetNoteheadOptions(layout.headSlot);
    const int side = layout.IsStemUp() ? 1 : -1;
    const int shortening =
        layout.IsStemUp() ? options.StemUp_Stem_Offset : options.StemDown_Stem_Offset;
    chord.stemStart = layout.StemStartHead().y + side * styles_.Scale(shortening, chord.size);
    chord.stemEnd = layout.StemSideHead().y;
    if (chord.hasStem)
        chord.stemEnd = side * StemEnd(noteRest, side * layout.StemSideHead().position, styles_) +
                        noteRest.GetDy(styles_.GetPart());
}

// The flag of a stem up hangs down to the dots of low notes.
void NoteEngraver::KeepDotsFromFlag(EngravedChord& chord) const {
    const int flags = CountFlags(chord.Item());
    if (chord.Item().Dots() == 0 || !chord.hasStem || chord.isBeamed || flags == 0 ||
        !chord.layout.IsStemUp() || chord.layout.hasFrets)
        return;
    const SymbolExtents& flag =
        styles_.Extents(styles_.GetSymbol(MusicSymbol::UpFlags - chord.Item().DurationCode()));
    constexpr int dotHeight = 12; // above its middle, with some air
    const Notehead& head = chord.layout.Highest();
    const int dotTop = head.y + (head.position % 2 == 0 ? kHalfSpace : 0) + dotHeight;
    if (chord.stemEnd + styles_.Scale(flag.bottom, chord.size) > dotTop) return;
    const int gap = 6 + ExtraFlagWidth(styles_.Rules());
    const int flagRight = chord.layout.headWidth - styles_.StemWidth() + flag.right;
    chord.dotsX = std::max(chord.dotsX, flagRight + gap);
}

// How far a rest moves out, in whole spaces, so that it is not printed over another voice's notes.
int NoteEngraver::ClearanceOfRest(const EngravedChord& rest, int bottom, int top) const {
    if (!rest.layout.IsForced()) return 0;
    constexpr int space = 2 * kHalfSpace;
    const bool isUpper = rest.layout.IsStemUp();
    const auto isElsewhere = [&](const EngravedChord& other) {
        return other.bar != rest.bar || other.Item().Position() != rest.Item().Position();
    };
    const auto here = chords_.begin() + (&rest - chords_.data());
    const auto first =
        std::find_if(std::make_reverse_iterator(here), chords_.rend(), isElsewhere).base();
    const auto last = std::find_if(here, chords_.end(), isElsewhere);
    int overlap = 0;
    for (auto other = first; other != last; ++other) {
        if (other->Item().IsRest() || other->Item().IsGraceNote() || other->shift != rest.shift ||
            other->Item().IsHiddenIn(styles_.GetPart()))
            continue;
        overlap = std::max(overlap, isUpper ? other->highest + kHalfSpace - bottom
                                            : top - other->lowest + kHalfSpace);
    }
    const int distance = (overlap + space - 1) / space * space;
    return isUpper ? distance : -distance;
}

// The same for a rest that a beam reaches over.
int NoteEngraver::ClearanceFromBeam(const EngravedChord& rest, int bottom, int top) const {
    if (rest.beamSide == 0) return 0;
    constexpr int gap = 8;
    constexpr int space = 2 * kHalfSpace;
    const int beams = (CountFlags(rest.Item()) - 1) * styles_.BeamDistance();
    const int inner = rest.beamSide * rest.stemEnd -
                      styles_.Scale(beams + styles_.BeamThickness() / 2, rest.size) - gap;
    const int overlap = (rest.beamSide > 0 ? top : -bottom) - inner;
    if (overlap <= 0) return 0;
    return -rest.beamSide * ((overlap + space - 1) / space * space);
}

// Signs stand outside the ties that leave or reach the heads on their side.
void NoteEngraver::KeepFromTies(const EngravedChord& chord, ArticulationAnchor& anchor) const {
    constexpr int room = 14;
    if (GetShownArticulations(chord.Item()) == 0) return;
    const auto keepClear = [&](const EngravedChord& tied) {
        if (tied.Item().Notes().TiedCount() == 0) return;
        for (const PlacedTie& tie : PlaceTies(tied, styles_)) {
            if (tie.above) anchor.highest = chord.highest + room;
            if (!tie.above) anchor.lowest = chord.lowest - room;
        }
    };
    keepClear(chord);
    const auto here = std::make_reverse_iterator(chords_.begin() + (&chord - chords_.data()));
    const auto before = std::find_if(here, chords_.rend(), [&](const EngravedChord& other) {
        return other.Item().Voices() == chord.Item().Voices() && !other.Item().IsGraceNote();
    });
    if (before != chords_.rend()) keepClear(*before);
}

void NoteEngraver::PlaceSigns(EngravedChord& chord) {
    const NoteRest& noteRest = chord.Item();
    ArticulationAnchor anchor;
    anchor.headCentre = chord.layout.headWidth / 2;
    if (noteRest.IsRest()) {
        const auto place = !chord.layout.IsForced()  ? StaveType::RestPlace::Ordinary
                           : chord.layout.IsStemUp() ? StaveType::RestPlace::UpperVoice
                                                     : StaveType::RestPlace::LowerVoice;
        const int code = noteRest.DurationCode();
        const SymbolExtents& extents =
            styles_.Extents(styles_.GetSymbol(MusicSymbol::Rests + code));
        int y = chord.staveType ? chord.staveType->RestOffset(code, place) : 0;
        y += ClearanceOfRest(chord, y + extents.bottom, y + extents.top);
        y += ClearanceFromBeam(chord, y + extents.bottom, y + extents.top);
        y += noteRest.GetDy(styles_.GetPart());
        chord.stemEnd = y;
        chord.highest = y + extents.top;
        chord.lowest = y + extents.bottom;
        anchor.headCentre = (extents.left + extents.right) / 2;
        anchor.stemEnd = y;
        anchor.highest = chord.highest - kHalfSpace;
        anchor.lowest = chord.lowest + kHalfSpace;
    } else {
        anchor.stemX = chord.layout.StemX(styles_.StemWidth());
        anchor.highest = chord.highest;
        anchor.lowest = chord.lowest;
        anchor.stemEnd = chord.stemEnd;
        anchor.hasStem = chord.hasStem;
        KeepFromTies(chord, anchor);
    }
    chord.articulations = PlaceArticulations(chord.layout, anchor, chord.staveType, styles_);
}
