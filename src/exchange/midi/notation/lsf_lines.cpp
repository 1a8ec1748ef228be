/*
 * Turns the lines and tuplets of a score into spans: a start item, an end item and the length
 * between them. An Add chooses the code or numbers for its line, lets MakeSpan build both items,
 * moves the start or the order among notes where needed, and hands the span to the LSFBar, which
 * also marks hidden ones. A line without a code leaves nothing behind. Ordinary lines take the
 * longest path, since their drawn ends are first moved to notes or half way between two.
 */
#include "exchange/midi/notation/lsf_lines.h"

#include "exchange/midi/notation/lsf_codes.h"
#include "score/bars/bar.h"
#include "score/engraving/engraving_styles.h"
#include "score/housestyle/line_style.h"
#include "score/lines/glissando_line.h"
#include "score/lines/hairpin.h"
#include "score/lines/line_kinds.h"
#include "score/lines/slur.h"
#include "score/lines/slur_shape.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave_base.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Adding 1 turns an index counted from 0 into the voices 1 to 4 of the items, and an index of -1
// into 0, which means no voice.
int GetVoice(const Line& line) {
    return line.GetSingleVoiceIndex() + 1;
}

LSFSpan MakeSpan(const Line& line, LSFItem::Type type, int length, std::vector<int> numbers) {
    const int position = std::max<int>(line.Position(), 0);
    LSFItem start(type, position, GetVoice(line), {LSFItem::Start});
    LSFItem end(type, position, GetVoice(line), {LSFItem::End});
    // Both items carry the same numbers behind their side, so the end repeats what the start says.
    // The cast keeps only the low byte, so callers have to pass numbers that fit.
    for (const int number : numbers) {
        start.data.push_back(static_cast<uint8_t>(number));
        end.data.push_back(static_cast<uint8_t>(number));
    }
    return {std::move(start), std::move(end), length};
}

// --- Ends -------------------------------------------------------------------------------------

// To the nearest note of the line; of two that are equally near, to the one inside it.
int SnapToNote(const Bar& bar, int position, uint8_t voices, bool isStart) {
    const auto at = static_cast<int16_t>(position);
    const NoteRest* const before = bar.FindNoteRest(at, voices);
    // This search has to include the position itself, unlike the one before it: a note right there
    // gives a forward distance of 0 and wins.
    const NoteRest* const after = bar.FindNoteRestItem(at, voices);
    if (!before && !after) return position;
    if (!before) return after->Position();
    if (!after) return before->Position();
    const int back = position - before->Position();
    const int forward = after->Position() - position;
    // With notes at 64 and 128, position 100 goes on to 128, being 28 away instead of 36. Position
    // 96 is 32 from both: a start goes to 128, an end back to 64, so that the line doesn't reach
    // past its own notes.
    const bool goesOn = forward < back || (forward == back && isStart);
    return goesOn ? after->Position() : before->Position();
}

// An end that was moved away from its note stands between two.
int SnapBetweenNotes(const Bar& bar, int position, uint8_t voices, int dx, int least) {
    constexpr int kFarthest = 512;
    const NoteRest* const note = bar.FindNoteRestItem(static_cast<int16_t>(position), voices);
    // Only an end that is attached exactly to a note and shifted by at least the given amount is
    // moved; the sign of dx then tells which neighbour to look for.
    if (std::abs(dx) < least || !note || note->Position() != position) return position;
    const NoteRest* const other =
        dx > 0 ? bar.FindNoteRestItem(static_cast<int16_t>(position + 1), voices)
               : bar.FindNoteRest(static_cast<int16_t>(position), voices);
    if (!other || std::abs(other->Position() - position) > kFarthest) return position;
    // With a note at 256 and the next at 512, an end shifted to the right comes to 384. Without a
    // neighbour in this bar, or with one more than 512 away, it stays at its note.
    return (position + other->Position()) / 2;
}

// Hairpins go half way to a neighbour if they are shifted far enough, slurs and octave lines go to
// the nearest note, and other lines stay where they are.
int SnapStart(const Line& line, const Bar& bar) {
    constexpr int kLeastShift = 49;
    if (As<Hairpin>(line))
        return SnapBetweenNotes(bar, line.Position(), line.Voices(), line.GetDx(PartSelection()),
                                kLeastShift);
    const bool isAtNotes = line.TypeId() == TypeCode::Slur || line.TypeId() == TypeCode::OctavaLine;
    return isAtNotes ? SnapToNote(bar, line.Position(), line.Voices(), true) : line.Position();
}

// Answers the place in the score.
int32_t SnapEnd(const Line& line, const Bar& bar) {
    constexpr int kLeastShift = 33;
    const int32_t end = line.GetEnd();
    const StaveBase& stave = bar.GetStave();
    // The end may lie in a later bar than the start, so its notes are looked up in the bar where
    // it falls. If the stave has no such bar, the end stays unsnapped.
    const BarPlace place = stave.GetMusic().PositionToBar(end);
    const Bar* const endBar = stave.GetBarAt(place.bar);
    if (!endBar) return end;
    const bool isSlur = line.TypeId() == TypeCode::Slur;
    if (!isSlur && !As<Hairpin>(line) && line.TypeId() != TypeCode::OctavaLine) return end;
    // The end of an octave line is treated like that of a hairpin, though its start snaps like
    // that of a slur.
    const int position = isSlur ? SnapToNote(*endBar, place.position, line.Voices(), false)
                                : SnapBetweenNotes(*endBar, place.position, line.Voices(),
                                                   line.GetRhDx(PartSelection()), kLeastShift);
    return endBar->GetStartPosition() + position;
}

} // namespace

// --- Sides ------------------------------------------------------------------------------------

bool LSFLines::IsAbove(const Line& line) const {
    const PartSelection score;
    const auto* slur = As<Slur>(line);
    if (!slur) return line.GetDy(score) > 0;
    // A slur that isn't magnetic goes by the height of its first shape point. One without a shape
    // counts as above.
    if (!slur->IsMagnetic()) {
        const std::vector<SlurShapePoint> shape = slur->GetShape(score);
        return shape.empty() || shape[0].height >= 0;
    }
    // Beside another voice, the voice decides: the upper ones have their slurs above. A voice
    // alone has them opposite its stems, and stems of unknown direction count as down, which puts
    // the slur above.
    const bool isAbove = chords_.HasOtherVoice(line.Voices())
                             ? line.SharesVoice(kUpperVoices)
                             : !chords_.AreStemsUp(line.Position(), line.Voices()).value_or(false);
    // Comparing with != turns the side round for a flipped slur and keeps it for others.
    return isAbove != slur->IsMagneticSlurFlipped(score);
}

// --- Lines ------------------------------------------------------------------------------------

void LSFLines::Add(const Line& line) {
    const int kind = GetLSFLine(line, IsAbove(line));
    if (kind == kNoLSFCode) return;
    const uint8_t voices = line.Voices();
    const int length = bar_.GetLength();
    // What begins at the end of a bar belongs to the next one.
    const bool isAtEnd = line.Position() >= length - 1 && length > 0;
    LSFSpan span = MakeSpan(line, LSFItem::Line, line.GetDuration(), {kind});
    // In a bar of 1024, a line at 1023 or 1024 is put at 1024 and keeps its own duration, without
    // any snapping. The test for a length above 0 matters because in a bar of length 0 even
    // position 0 would count as its end.
    if (isAtEnd) {
        span.start.position = span.end.position = length;
        return out_.Add(std::move(span), line);
    }
    // A slur that starts before grace notes keeps its position, as snapping knows only places in
    // the bar and not the order of notes that share one.
    const std::optional<int> graceNotes =
        line.TypeId() == TypeCode::Slur ? chords_.GetOrderBeforeGraceNotes(line.Position(), voices)
                                        : std::nullopt;
    const int start = graceNotes ? line.Position() : SnapStart(line, bar_);
    span.start.position = span.end.position = std::max(start, 0);
    // The end is a place in the score, so the start of the bar and the position in it are taken
    // off: an end at 1536, in a bar from 1024 with a start at 256, gives 256. Ends that crossed by
    // snapping give 0.
    span.length = std::max(SnapEnd(line, bar_) - bar_.GetStartPosition() - span.start.position, 0);
    if (span.length == 0) { // from grace notes to theirs
        // Both ends now fall at the time of the note. The timeline compares ranks before
        // sub-orders, so they need the rank of notes for the sub-order to place them among these.
        span.start.PutAmongNotes();
        span.end.PutAmongNotes();
    }
    if (graceNotes) span.start.subOrder = *graceNotes;
    out_.Add(std::move(span), line);
}

void AddSystemLine(const Line& line, LSFBar& out) {
    const int kind = GetLSFLine(line, true);
    if (kind != kNoLSFCode)
        out.Add(MakeSpan(line, LSFItem::Line, line.GetDuration(), {kind}), line);
}

void LSFLines::Add(const GlissandoLine& line, int startPitch, int endPitch) {
    const LineStyle* const style = line.GetLineStyle();
    if (!style) return;
    if (style->GetId() == StyleIds::LineStaffPortStraight || style->GetName() == u"Portamento")
        return out_.Add(
            MakeSpan(line, LSFItem::Portamento, line.GetDuration(), {startPitch, endPitch}), line);
    // This relies on the order of LineType: the trill and what follows it there count as wavy.
    const int isWavy = style->Type >= LineType::Trill;
    out_.Add(MakeSpan(line, LSFItem::Glissando, line.GetDuration(), {isWavy, startPitch, endPitch}),
             line);
}

void LSFLines::Add(const PedalLine& line) {
    const int kind = GetLSFPedal(line.GetLineStyle());
    if (kind != kNoLSFCode)
        out_.Add(MakeSpan(line, LSFItem::PedalLine, line.GetDuration(), {kind}), line);
}

void LSFLines::Add(const Tuplet& tuplet) {
    const PartSelection score;
    // A tuplet placed automatically goes by its stems, with unknown ones taken as up, and by its
    // voice if there is another. One placed by hand goes by the sum of the shifts of both ends: 20
    // and -30 give -10, so it is below.
    const bool isAbove =
        tuplet.IsAutoPositioned()
            ? tuplet.ChooseSide(
                  chords_.AreStemsUp(tuplet.Position(), tuplet.Voices()).value_or(true),
                  chords_.HasOtherVoice(tuplet.Voices())
                      ? std::optional(tuplet.SharesVoice(kUpperVoices))
                      : std::nullopt,
                  styles_.Rules(), score)
            : tuplet.GetDy(score) + tuplet.GetRhDy(score) >= 0;
    const int hasBracket = tuplet.GetBracketMode() != Tuplet::BracketMode::None;
    LSFSpan span = MakeSpan(tuplet, LSFItem::Tuplet, tuplet.GetLength(),
                            {hasBracket, isAbove ? 1 : 2, tuplet.GetLeft()});
    // Grace notes share the time of the first note. Without the rank of notes, the sub-order
    // couldn't bring the start between them and that note.
    if (const auto order = chords_.GetOrderBeforeGraceNotes(tuplet.Position(), tuplet.Voices())) {
        span.start.PutAmongNotes();
        span.start.subOrder = -1; // behind the grace notes
    }
    out_.Add(std::move(span), tuplet);
}
