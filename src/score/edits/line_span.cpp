/*
 * Works out which stretch of music a new line covers, and then where its ends lie around the
 * notes. A LineSpanFinder looks at one stave, in the voices and for the line style that it was
 * given: it turns places into score time, finds the chords there and gives back a start and a
 * duration. The aiming methods need the line to stand in its bar already, as they read its place
 * from there, and they write its offsets for the part in the edit context.
 */
#include "score/edits/line_span.h"

#include "score/bars/bar.h"
#include "score/engraving/chord_layout.h"
#include "score/engraving/engraving_styles.h"
#include "score/housestyle/line_style.h"
#include "score/lines/arpeggio_reach.h"
#include "score/lines/line.h"
#include "score/music_parts.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/selection/selection.h"
#include "score/selection/selection_range.h"
#include "score/selection/whole_item.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"

#include <algorithm>

static constexpr int kHalfArpeggio = 20; // its width and some air, in 1/32 spaces
static constexpr int kHalfStave = 64;

static int32_t EndOf(const NoteRest& chord) {
    const Bar& bar = *chord.GetBar();
    return bar.GetStartPosition() + bar.GetNoteRestEnd(chord);
}

// Grace notes stand at the place of the chord that they lead to.
const NoteRest* LineSpanFinder::FindChord(const BarPlace& place) const {
    const Bar* const bar = stave_.GetBarAt(place.bar);
    if (!bar) return nullptr;
    // The first lookup counts only if its chord stands exactly at the place; otherwise the second
    // one decides.
    const NoteRest* chord = bar->FindNoteRestItem(place.position, voices_);
    if (!chord || chord->Position() != place.position)
        chord = bar->FindNoteRestAt(place.position, voices_);
    return chord && chord->HasNotes() ? chord : nullptr;
}

int32_t LineSpanFinder::ToScore(const BarPlace& place) const {
    const Music& music = stave_.GetMusic();
    // A bar behind the last one has no length to ask for, so it counts as 0.
    const int length = place.bar <= music.GetNumBars() ? music.GetBarLength(place.bar) : 0;
    return ResolveBarPosition(place.position, music.GetBarStartPosition(place.bar), length);
}

LineSpan LineSpanFinder::Between(int32_t start, int32_t end) const {
    return {stave_.GetMusic().PositionToBar(start), std::max(end - start, 0)};
}

// Endings go from barline to barline.
LineSpan LineSpanFinder::OverBars(int first, int last) const {
    return Between(ToScore({first, 0}), ToScore({last, kBarEnd}));
}

LineSpan LineSpanFinder::FromPlace(const BarPlace& place) const {
    if (style_.Category == LineCategory::RepeatTimeLine) return OverBars(place.bar, place.bar);
    const int32_t start = ToScore(place);
    const Bar* const bar = stave_.GetBarAt(place.bar);
    // A negative position, before the first beat, is looked up as 0, while the line itself keeps
    // the start that was asked for.
    const NoteRest* const chord =
        bar ? bar->FindNoteRestAt(std::max<int16_t>(place.position, 0), voices_) : nullptr;
    if (!chord) return Between(start, start + kQuarterNote);
    const bool isSlur = style_.Category == LineCategory::Slur;
    const std::vector<NoteRest*> held = isSlur ? FindHeldChords(*chord) : std::vector<NoteRest*>();
    // For slurs, the end of the last chord that is tied on: from a quarter tied to a half, the
    // slur lasts three quarters.
    LineSpan span = Between(start, EndOf(held.empty() ? *chord : *held.back()));
    span.isOnNotes = isSlur && chord->HasNotes();
    return span;
}

LineSpan LineSpanFinder::FromNote(const Selection& selected) const {
    // The caller has to pass a selected note or rest, as the cast is not checked.
    const auto& note = static_cast<const NoteRest&>(*selected.GetItem());
    NoteRest* first = GetStartOfNote(selected);
    if (style_.Category == LineCategory::Slur) first = FindPieces(*first).front();
    const Bar& bar = *first->GetBar();
    LineSpan span = FromPlace({bar.GetIndex(), first->Position()});
    // FromPlace may stop at the end of `first`. If that is a quarter and the selected note ends a
    // quarter later, the line gets two quarters instead of one.
    span.duration = std::max(span.duration, EndOf(note) - first->GetStart());
    return span;
}

// It embraces heads, such as those of a ligature, and not the time that the last one lasts.
bool LineSpanFinder::IsClosedBracket() const {
    return style_.Category == LineCategory::Plain && style_.Horizontal &&
           style_.StartCapNotchDy != 0 && style_.EndCapNotchDy != 0;
}

int16_t LineSpanFinder::GetHeadWidth(const BarPlace& place) const {
    const NoteRest* const chord = FindChord(place);
    if (!chord) return 0;
    const PartSelection part;
    const EngravingStyles styles(stave_.GetMusic(), part);
    const StaveState state = GetStateWhereShown(*chord, part);
    return static_cast<int16_t>(LayOutChord(*chord, state, styles, {}).headWidth);
}

LineSpan LineSpanFinder::AlongPassage(const SelectionRange& passage) const {
    if (style_.Category == LineCategory::RepeatTimeLine)
        return OverBars(passage.GetStartBar(), passage.GetEndBar());
    const int32_t start = ToScore({passage.GetStartBar(), passage.GetStartSr()});
    const int32_t end = ToScore({passage.GetEndBar(), passage.GetEndSr()});
    const bool isFromNoteToNote = style_.Category == LineCategory::Slur ||
                                  style_.Category == LineCategory::Glissando || IsClosedBracket();
    if (!isFromNoteToNote) {
        // The last note is covered too.
        const Bar& bar = *stave_.GetBarAt(passage.GetEndBar());
        // When the passage ends where a half note begins, the line goes on to the end of that
        // half; with nothing found there, it stops where the passage does.
        const NoteRest* const last = bar.FindNoteRestAt(passage.GetEndSr(), voices_);
        return Between(start, last ? bar.GetStartPosition() + bar.GetNoteRestEnd(*last) : end);
    }
    // What begins at the end belongs to the passage, but not what begins after its last barline.
    return FromNoteToNote(start, passage.GetEndSr() == kBarEnd ? end - 1 : end);
}

// From the first note that begins in that time to the last one.
LineSpan LineSpanFinder::FromNoteToNote(int32_t start, int32_t end) const {
    const Music& music = stave_.GetMusic();
    bool hasNotes = false;
    int32_t firstStart = start;
    int32_t lastStart = start;
    // The end can lie at the last barline of the score, behind which there is no bar to read.
    const int lastBar = std::min(music.PositionToBar(end).bar, music.GetNumBars());
    for (int i = music.PositionToBar(start).bar; i <= lastBar; ++i) {
        for (const Item* item : stave_.GetBarAt(i)->Items()) {
            const auto* chord = As<NoteRest>(item);
            if (!chord || !item->SharesVoice(voices_)) continue;
            const int32_t at = chord->GetStart();
            if (!chord->HasNotes() || at < start || at > end) continue;
            // These are simply the first and the last chord met, so the items of a bar have to
            // stand in the order of time.
            if (!hasNotes) firstStart = at;
            hasNotes = true;
            lastStart = at;
        }
    }
    if (!hasNotes) return Between(start, end);
    // One note alone would give a duration of 0, so the line takes the note's own length.
    if (lastStart == firstStart) return FromPlace(music.PositionToBar(firstStart));
    // Only up to where the last note begins: over four quarters this makes three quarters.
    LineSpan span = Between(firstStart, lastStart);
    span.isOnNotes = true;
    if (IsClosedBracket()) span.endDx = GetHeadWidth(music.PositionToBar(lastStart));
    return span;
}

void LineSpanFinder::AimAtNotes(Line& line, const EditContext& edit) const {
    if (style_.Category == LineCategory::Arpeggio) AimArpeggio(line, edit);
    if (style_.Category == LineCategory::Glissando) AimGlissando(line, edit);
    if (style_.Category == LineCategory::Box) AimBox(line, edit);
}

int LineSpanFinder::HeightOf(const NoteRest& chord, bool isTop, const EditContext& edit) {
    // The first note counts as the lowest and the last as the highest. The chord needs at least
    // one note, which callers make sure of through HasNotes or FindChord.
    const Note& note = isTop ? chord.Notes()[chord.Notes().Count() - 1] : chord.Notes()[0];
    return GetStateWhereShown(chord, edit).GetNoteHeight(note);
}

int LineSpanFinder::LeftOf(const NoteRest& chord, int bar, const EditContext& edit) const {
    int16_t left = 0;
    int16_t right = 0;
    // The state comes from this finder's own stave, so the chord has to stand on it.
    StaveState state = stave_.GetPartStateBefore(edit, bar, chord);
    chord.GetExtent(edit, state, left, right);
    return left;
}

void LineSpanFinder::AimArpeggio(Line& line, const EditContext& edit) const {
    const BarPlace place{line.GetBar()->GetIndex(), line.Position()};
    const NoteRest* const chord = FindChord(place);
    // A line with voices of its own takes the heads of that one chord; a line for all voices takes
    // the heads that FindHeadSpan gathers at this place.
    const bool isHere = chord && line.Voices() != kAllVoices;
    const HeadSpan heads = FindHeadSpan(stave_, place.bar, place.position, edit);
    if (!isHere && heads.isEmpty) return;
    const BarEditContext context = line.GetBar()->Context(edit);
    // Heights grow upwards. For the lower end, the test below gets both values negated, so that it
    // measures downwards.
    const int lowest = isHere ? HeightOf(*chord, false, edit) : heads.lowest;
    const int highest = isHere ? HeightOf(*chord, true, edit) : heads.highest;
    // An end that goes on to another stave stays there.
    if (!ReachesNextStave(-line.GetDy(edit), -lowest))
        line.SetDy(static_cast<int16_t>(lowest - kBeyondArpeggio), context);
    if (!ReachesNextStave(line.GetRhDy(edit), highest))
        line.SetRhDy(static_cast<int16_t>(highest + kBeyondArpeggio), context);
    constexpr int beforeHead = -32;
    const int left = chord ? LeftOf(*chord, place.bar, edit) - kHalfArpeggio : beforeHead;
    // At least 32 to the left: a chord that reaches to -30 gives -50, while one that reaches to -5
    // would give -25 and so gets -32. Both ends take the same offset, which keeps the line
    // upright.
    const auto dx = static_cast<int16_t>(std::min(beforeHead, left));
    line.SetDx(dx, context);
    line.SetRhDx(dx, context);
}

void LineSpanFinder::AimGlissando(Line& line, const EditContext& edit) const {
    const BarPlace from{line.GetBar()->GetIndex(), line.Position()};
    const NoteRest* const chord = FindChord(from);
    if (!chord) return;
    const BarPlace to = stave_.GetMusic().PositionToBar(line.GetEnd());
    const NoteRest* const next = FindChord(to);
    int start = HeightOf(*chord, true, edit);
    int end = next ? HeightOf(*next, true, edit) : start;
    if (next && start == end) {
        // On one string it would lie in its line: it leans as the pitch goes.
        constexpr int lean = 14;
        // With both heads at 32, a fall goes from 46 to 18 and a rise from 18 to 46. The same
        // pitch counts as a rise.
        const bool falls = next->GetTopNote().Chrom2() < chord->GetTopNote().Chrom2();
        start += falls ? lean : -lean;
        end -= falls ? lean : -lean;
    }
    const BarEditContext context = line.GetBar()->Context(edit);
    line.SetDy(static_cast<int16_t>(start), context);
    line.SetRhDy(static_cast<int16_t>(end), context);

    constexpr int afterHead = 48;
    constexpr int beforeHead = -16;
    constexpr int dotWidth = 16;
    const MusicOptions& rules = stave_.GetMusic().GetEngravingRules();
    // Two dots take the gap before the first, one dot width and one gap between dots.
    const int dots = chord->Dots() == 0 ? 0
                                        : rules.GetNoteDotGap() + dotWidth +
                                              (chord->Dots() - 1) * rules.GetDotDotGap();
    line.SetDx(static_cast<int16_t>(afterHead + dots), context);
    const int left = next ? std::min(beforeHead, LeftOf(*next, to.bar, edit)) : beforeHead;
    line.SetRhDx(static_cast<int16_t>(left), context);
}

void LineSpanFinder::AimBox(Line& line, const EditContext& edit) const {
    constexpr int above = 32; // and below: from heads, stems and the stave
    constexpr int beside = 20;
    constexpr int stem = 112;
    const Music& music = stave_.GetMusic();
    const BarPlace from{line.GetBar()->GetIndex(), line.Position()};
    const int32_t start = line.GetStart();
    const int32_t end = line.GetEnd();
    // The box embraces at least the stave, even when no note is found.
    int lowest = -kHalfStave;
    int highest = kHalfStave;
    const int lastBar = std::min(music.PositionToBar(end).bar, music.GetNumBars());
    for (int i = from.bar; i <= lastBar; ++i) {
        for (const Item* item : stave_.GetBarAt(i)->Items()) {
            const auto* chord = As<NoteRest>(item);
            if (!chord || !item->SharesVoice(voices_)) continue;
            const int32_t at = chord->GetStart();
            // A note that begins right at the end is left out, unlike in FromNoteToNote: the box
            // closes before it.
            if (!chord->HasNotes() || at < start || at >= end) continue;
            const int bottom = HeightOf(*chord, false, edit);
            const int top = HeightOf(*chord, true, edit);
            // The stem goes up when the middle of the chord lies below the middle line, unless it
            // is flipped. A single note at -32 has a stem up to 80, and if nothing is higher, the
            // top of the box comes to 112.
            const bool isStemUp = (top + bottom < 0) != chord->FlipStem().Get(edit);
            lowest = std::min(lowest, isStemUp ? bottom : std::min(top - stem, bottom));
            highest = std::max(highest, isStemUp ? std::max(bottom + stem, top) : top);
        }
    }
    const BarEditContext context = line.GetBar()->Context(edit);
    line.SetDy(static_cast<int16_t>(lowest - above), context);
    line.SetRhDy(static_cast<int16_t>(highest + above), context);
    // Serves both sides: the right one, too, is set 20 to the left of the chord at its place, or
    // of the place itself when there is none.
    const auto beforeNotesAt = [&](const BarPlace& place) {
        const NoteRest* const chord = FindChord(place);
        return static_cast<int16_t>((chord ? LeftOf(*chord, place.bar, edit) : 0) - beside);
    };
    line.SetDx(beforeNotesAt(from), context);
    line.SetRhDx(beforeNotesAt(music.PositionToBar(end)), context);
}

void LineSpanFinder::ReachDownTo(const Stave& below, Line& line, const EditContext& edit) const {
    const int bar = line.GetBar()->GetIndex();
    const HeadSpan heads = FindHeadSpan(below, bar, line.Position(), edit);
    if (style_.Category != LineCategory::Arpeggio || heads.isEmpty) return;
    const BarEditContext context = line.GetBar()->Context(edit);
    // Heights on the lower stave are counted from that stave; taking off the stave distance turns
    // them into heights on the line's own one.
    line.SetDy(static_cast<int16_t>(heads.lowest - kBeyondArpeggio - kOrdinaryStaveDistance),
               context);
    // Left of the accidentals on both staves.
    const LineSpanFinder there(below, kAllVoices, style_);
    const NoteRest* const chord = there.FindChord({bar, line.Position()});
    if (!chord) return;
    // The offset can only go further left here. AimArpeggio sets it from the upper chord alone, so
    // this has to come after it.
    const auto dx = static_cast<int16_t>(
        std::min<int>(line.GetDx(edit), there.LeftOf(*chord, bar, edit) - kHalfArpeggio));
    line.SetDx(dx, context);
    line.SetRhDx(dx, context);
}

void AimAtItsNotes(Item& item, const EditContext& edit) {
    const StaveBase& stave = item.GetBar()->GetStave();
    auto* line = As<Line>(item);
    // The system stave has to be ruled out before the cast below, which needs an ordinary stave.
    if (!line || stave.IsSystemStave()) return;
    if (const LineStyle* const style = line->GetLineStyle())
        LineSpanFinder(static_cast<const Stave&>(stave), line->Voices(), *style)
            .AimAtNotes(*line, edit);
}

void AimNewLine(Item& line, const EditContext& edit) {
    const StaveBase& stave = line.GetBar()->GetStave();
    for (const int32_t part : stave.GetMusic().GetParts().GetPartsOfStave(stave))
        AimAtItsNotes(line, EditContext(PartSelection(part), edit));
}
