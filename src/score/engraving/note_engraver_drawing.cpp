// The drawing of placed chords and rests.
#include "graphics/gui_color.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/engraving/fret_text.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/stave_signs.h"
#include "score/engraving/stem_length.h"
#include "score/engraving/tab_rhythm.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/painting/music_painter.h"
#include "score/painting/view_options.h"
#include "score/playback/playback_data.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <span>
#include <utility>
#include <vector>

namespace {

// Codes grow with the length of the note. DrawRest treats those from a minim to a longa, 9 to 12,
// as rests that hold on to a line and may need one drawn.
constexpr int kMinimCode = 9;
constexpr int kLongaCode = 12;
constexpr uint8_t kHeadPriority = 129; // clicks mean the note, not the stem that touches it

constexpr uint32_t kVelocityGround = 0xC0C0C0;

// Notes and the other parts share one byte: a head passes its plain index, the rest pass a
// NoteRestPart value, to which accidentals add the note's index and articulations their bit. A sum
// over 255 would wrap and point at another part.
DrawRequest PartOf(const EngravedChord& chord, int part) {
    return {.item = &chord.Item(), .subPart = static_cast<uint8_t>(part)};
}

// The cast to Stave holds only because system staves are ruled out first. Callers have to expect
// null, for no stave as well as for a system stave.
const Instrument* FindInstrument(const StaveBase* stave) {
    return stave && !stave->IsSystemStave() ? static_cast<const Stave*>(stave)->GetInstrument()
                                            : nullptr;
}

} // namespace

// Needs the heights and offsets that Place finds, so it has to come after it. Bar rests go first
// and get the engraver itself, which they can ask for their clearance; then come the chords that
// stand here, visitors included, then the beams of the voices that live here, and last the
// velocities.
void NoteEngraver::Draw() {
    const StaveBase* const own = painter_.GetStave();
    for (const auto& [rest, request, bar, type] : barRests_) {
        painter_.SetBar(bar);
        rest->Draw(request, painter_, *bar, type, this);
    }
    for (EngravedChord* const chord : standing_) {
        // The stave set here also decides whose instrument GetNoteColour asks: the notes of a
        // visitor are judged by the range of their home stave, not of the one that shows them. It
        // is put back after each chord, so that the next one and the beams start from the own
        // stave.
        if (chord->IsVisitor()) painter_.SetStave(&chord->bar->GetStave()); // clicks mean it there
        DrawChord(*chord);
        painter_.SetStave(own);
    }
    DrawBeams();
    // DrawVelocities reckons in x of the page; the origin and size of the last chord would shift
    // and shrink its bars.
    painter_.ClearXOrigin();
    DrawVelocities();
}

// Those between staves are in the way of the signs of both, but need no room.
void NoteEngraver::DrawBeams() {
    // Three cases, which differ in whose outline takes in the ink. A group at home is simply
    // drawn; one that stands wholly on another stave goes into the outline of that stave; one that
    // spans staves is reported to each stave involved through a BetweenStaves.
    const BeamPainter beams(styles_);
    for (const BeamGroup& group : beams_) {
        // The first chord can speak for the group only where the group doesn't span staves, since
        // then all its chords stand on the same one. That is why both conditions below test
        // SpansStaves too.
        StaveSigns* const there = FirstChord(group).signsThere;
        if (!SpansStaves(group) && !there) {
            beams.Draw(group, painter_);
        } else if (!SpansStaves(group)) {
            const InkScope visiting(painter_, &there->Outline());
            beams.Draw(group, painter_);
        } else {
            // Declared before the scope that points to it, so that it is destroyed after the scope
            // has ended.
            BetweenStaves listener;
            if (signs_) listener.Add(signs_->Outline());
            for (const EngravedChord* const chord : group)
                if (chord->signsThere) listener.Add(chord->signsThere->Outline());
            const InkScope between(painter_, &listener);
            beams.Draw(group, painter_);
        }
    }
}

// As they were played live: a bar above the stave for each chord. Those of several voices at one
// place share it, the louder ones behind.
void NoteEngraver::DrawVelocities() {
    constexpr int width = 20;
    constexpr int loudest = 127; // as high as the bar
    constexpr int above = 32;    // the stave
    constexpr int toLowerVoices = 40;
    const Music* const music = painter_.GetMusic();
    if (!painter_.GetViewOptions().noteVelocities || !painter_.HasFlag(PaintsNoteColours) ||
        !music || !music->GetPlaybackData().options.GetLiveMode())
        return;

    // Hides the score's class Bar until the end of the method.
    struct Bar {
        int x;
        int y;
        int height;
        uint32_t colour;
    };
    // Nothing is filled inside the loop: the bars of several voices can overlap, so they are
    // gathered and sorted together first.
    std::vector<Bar> bars;
    const StaveBase* const stave = painter_.GetStave();
    const int moved =
        stave && !stave->IsSystemStave()
            ? static_cast<const Stave*>(stave)->GetChannel().GetVelocitiesDy(painter_.GetPart())
            : 0;
    for (const EngravedChord* const each : standing_) {
        const EngravedChord& chord = *each;
        const NoteRest& noteRest = chord.Item();
        if (noteRest.IsRest() || painter_.ItemColour({.item = &noteRest}) == kNoColour) continue;
        // Starting from opposite ends makes the first note that counts set both. The -1 stays only
        // if no note counts, so a live velocity of 0 is still shown.
        int quietest = loudest;
        int strongest = -1;
        for (const Note& note : noteRest.Notes()) {
            if (!note.HasLiveFlag(Note::HasLiveVelocity) ||
                !note.HasLiveFlag(Note::UseLiveVelocity))
                continue;
            quietest = std::min(quietest, note.LiveVelocity());
            strongest = std::max(strongest, note.LiveVelocity());
        }
        if (strongest < 0) continue; // none sounds as it was played live
        // The index can be negative, when the chord belongs to no single voice; it then takes the
        // place and colour of the first.
        const int voice = std::max(noteRest.GetSingleVoiceIndex(), 0);
        // Centred on the head: with a head 40 wide, the bar of 20 starts 10 from its left edge.
        // Voices of index 2 and 3 stand another 40 to the right, clear of the bars of the first
        // two.
        const int x = chord.x + chord.offset + (chord.layout.headWidth - width) / 2 +
                      (voice >= 2 ? toLowerVoices : 0);
        // The foot of the bar, measured from the middle of the stave: half the stave's height, 32
        // more, and what the stave's channel adds. A chord without a stave type counts as two
        // spaces high on that side.
        const int y =
            (chord.staveType ? chord.staveType->Height() / 2 : 2 * kSpace) + above + moved;
        const uint32_t colour = GetVoiceColour(voice);
        painter_.SetBar(chord.bar);
        // The rectangle covers the full height of 127, however quiet the chord is.
        painter_.AddVelocity(noteRest, {x, y + loudest, x + width, y});
        // Up to three bars on one foot. Live velocities of 50 and 90 give grey up to 127, the
        // voice's colour up to 90 and its lighter shade up to 50. When the notes are equally loud,
        // the light one is left out.
        bars.push_back({x, y, loudest, kVelocityGround});
        bars.push_back({x, y, strongest, colour});
        if (quietest < strongest) bars.push_back({x, y, quietest, LightenColour(colour)});
    }
    // The tallest are filled first, so that shorter ones stay visible in front. The sort has to be
    // stable: a note of velocity 127 is as high as its grey ground, which was added before it and
    // must stay behind it.
    std::ranges::stable_sort(bars, std::greater(), &Bar::height);
    for (const Bar& bar : bars)
        painter_.FillRect({bar.x, bar.y + bar.height, bar.x + width, bar.y}, bar.colour);
}

// Sets the bar and the x origin that the methods called from here rely on: their x values count
// from the origin, and their widths are those of a chord of full size. Heights get no such help,
// so these methods scale them by the chord's size where needed.
void NoteEngraver::DrawChord(EngravedChord& chord) {
    painter_.ClearXOrigin();
    painter_.SetBar(chord.bar);
    if (chord.Item().IsRest()) {
        painter_.SetXOrigin(chord.x, chord.size);
        DrawRest(chord);
        DrawSigns(chord);
        return;
    }
    // Taken before the branch to tablature, which draws from the same origin. A rest uses its
    // plain x instead of PageX.
    painter_.SetXOrigin(chord.PageX(0, styles_), chord.size);
    if (chord.layout.hasFrets) return DrawOnTablature(chord);
    for (const Accidental& accidental : chord.accidentals) {
        // The request names the accidental's own note-rest and not the chord's, and the note index
        // in it belongs to that note-rest.
        DrawRequest request{.item = accidental.noteRest};
        request.subPart = static_cast<uint8_t>(NoteRestPart::Accidentals + accidental.note);
        if (accidental.isHidden) request.flags |= DrawRequest::Hidden;
        painter_.DrawSymbol(request, *accidental.symbol,
                            {accidental.x, accidental.position * kHalfSpace});
    }
    DrawLegerLines(chord);
    // Such a stem reaches into the gap between staves, so its ink is reported the way DrawBeams
    // reports a beam that spans staves. Without signs there is no outline to tell, and it is drawn
    // like the others.
    if (chord.isBeamBetweenStaves && signs_) {
        BetweenStaves listener;
        listener.Add(signs_->Outline());
        const InkScope between(painter_, &listener);
        DrawStem(chord);
    } else {
        DrawStem(chord);
    }
    DrawHeads(chord);
    DrawNoteBrackets(chord);
    DrawChordDots(chord);
    DrawSigns(chord);
}

void NoteEngraver::DrawOnTablature(const EngravedChord& chord) {
    DrawStem(chord); // frets interrupt it
    const FretsExtent frets = DrawFrets(chord.Item(), *chord.staveType, styles_, painter_,
                                        [&](int note) { return GetNoteColour(chord, note); });
    // How far the brackets have to stay away. It starts with the frets and grows to the right with
    // dots that stand beside them.
    Sides sides{frets.left, frets.right};
    if (chord.Item().Dots() > 0 && chord.staveType->ShowRhythms) {
        const Symbol& dot = styles_.GetSymbol(MusicSymbol::RhythmDot);
        const SymbolExtents& extents = styles_.Extents(dot);
        // Taking off the symbol's left extent makes the ink of the first dot, not its origin,
        // start at the row's x.
        const int dx = chord.Item().DotDx().Get(styles_.GetPart()) - extents.left;
        // Where stems stand outside the stave, the dots of a chord with a stem go with the rhythm
        // up or down there, and don't push the right bracket away from the frets.
        const bool areBesideFrets = !chord.hasStem || !chord.staveType->StemsAboveOrBelowStave;
        for (const PagePoint& row : PlaceTabDots(chord, frets.right, styles_)) {
            for (int n = 0; n < chord.Item().Dots(); ++n) {
                const int x = row.x + dx + n * styles_.Rules().GetDotDotGap();
                painter_.DrawSymbol(PartOf(chord, NoteRestPart::Dots), dot, {x, row.y});
                if (areBesideFrets) sides.right = std::max(sides.right, x + extents.right);
            }
        }
    }
    DrawNoteBrackets(chord, sides);
    DrawSigns(chord);
}

void NoteEngraver::DrawLegerLines(const EngravedChord& chord) {
    if (chord.staveType && (!chord.staveType->LegerLines || chord.staveType->IsTab())) return;
    if (!chord.layout.style->HasLegerLines) return;
    const ChordLayout& layout = chord.layout;
    const int protrusion = styles_.LegerLineProtrusion(layout.headWidth);
    // Positions count half spaces from the middle of the stave, and the same distance serves both
    // sides. If the first line is at 6, a head at 9 gets lines at 6 and 8, and one at -6 gets a
    // line at -6.
    const int first = GetFirstLegerLine(chord.staveType);
    const DrawRequest request{.item = &chord.Item(), .flags = DrawRequest::MayBeHidden};
    // The two columns of heads are measured apart, so that a reversed head far outside gets lines
    // under itself without lengthening the other column's. Both limits start at the middle, so a
    // column that is empty or lies within the stave draws none.
    for (const bool reversed : {false, true}) {
        int highest = 0;
        int lowest = 0;
        for (const ChordHead& head : layout.heads) {
            if (head.isReversed != reversed) continue;
            highest = std::max<int>(highest, head.position);
            lowest = std::min<int>(lowest, head.position);
        }
        const int x = reversed ? layout.ReversedX(styles_.StemWidth()) : 0;
        const auto draw = [&](int position) {
            const int y = position * kHalfSpace;
            painter_.DrawStyledLine(request, styles_.LegerLinePen(), {x - protrusion, y},
                                    {x + layout.headWidth + protrusion, y});
        };
        for (int position = first; position <= highest; position += 2)
            draw(position);
        for (int position = -first; position >= lowest; position -= 2)
            draw(position);
    }
}

void NoteEngraver::DrawStem(const EngravedChord& chord) {
    // The chord that owns the stem draws it, with its flags, tremolo, slash and handle. Going on
    // here would draw these twice.
    if (chord.sharesStemOf) return;
    // Comes before the test for a stem, because notes without one can have tremolo strokes too.
    DrawTremolo(chord);
    if (!chord.hasStem) return;
    const NoteRest& noteRest = chord.Item();
    const ChordLayout& layout = chord.layout;
    const bool up = layout.IsStemUp();
    const DrawRequest request = PartOf(chord, NoteRestPart::Stem);
    // The middle of the stem. The line runs on past stemEnd by innerBeams, but flags, handle and
    // slash go by stemEnd itself.
    const int x = layout.StemX(styles_.StemWidth());
    painter_.DrawStyledLine(request, styles_.StemPen(), {x, chord.stemStart},
                            {x, chord.stemEnd + chord.innerBeams});

    // One symbol holds the flags of a duration, so the count only tells whether there are any;
    // beamed chords have none. The symbols run against the duration codes: a code of 7 picks
    // UpFlags - 7, and a shorter note, with a lower code, a later symbol. It starts at the left
    // edge of the stem.
    const int flags = chord.isBeamed ? 0 : CountFlags(noteRest);
    const int left = x - styles_.StemWidth() / 2;
    if (flags > 0) {
        const int symbol =
            (up ? MusicSymbol::UpFlags : MusicSymbol::DownFlags) - noteRest.DurationCode();
        painter_.DrawSymbolByIndex(request, symbol, {left, chord.stemEnd});
    }
    DrawStemHandle(chord, x);
    if (chord.hasSlash && chord.isBeamed)
        DrawSlashThroughBeams(chord, x);
    else if (chord.hasSlash)
        painter_.DrawSymbolByIndex(request,
                                   up ? MusicSymbol::StemSlashUp : MusicSymbol::StemSlashDown,
                                   {x, chord.stemEnd});
}

void NoteEngraver::DrawSlashThroughBeams(const EngravedChord& chord, int stemX) {
    constexpr int beyond = 32; // the beams, up and down
    constexpr int toLeft = 28;
    constexpr int toRight = 44;
    // Towards the heads, down from the end of an upward stem and up from that of a downward one.
    // The line starts left of the stem, 32 inside the innermost beam, and ends right of it, 32
    // outside the stem's end. With two beams 24 apart and the stem up, that is from stemEnd - 56
    // to stemEnd + 32 at full size.
    const int inward = chord.layout.IsStemUp() ? -1 : 1;
    const int beams = (CountFlags(chord.Item()) - 1) * styles_.BeamDistance();
    const int inner = chord.stemEnd + inward * styles_.Scale(beams + beyond, chord.size);
    const int outer = chord.stemEnd - inward * styles_.Scale(beyond, chord.size);
    painter_.DrawStyledLine(PartOf(chord, NoteRestPart::Stem), styles_.LegerLinePen(),
                            {stemX - toLeft, inner}, {stemX + toRight, outer});
}

// By which the user changes the length of the stem.
void NoteEngraver::DrawStemHandle(const EngravedChord& chord, int x) {
    constexpr float pixels = 3;
    const Music* const music = painter_.GetMusic();
    // A selected range may hold many chords; those within it show no handle.
    if (music && music->GetSelectionList().IsRange() && painter_.IsSelected(&chord.Item())) return;
    // Turned from pixels into the painter's units, so that the handle keeps its size on the screen
    // at every zoom.
    const int half = static_cast<int>(std::lround(pixels * painter_.GetScaleX()));
    DrawRequest request = PartOf(chord, NoteRestPart::Stem);
    request.flags = DrawRequest::Selectable | DrawRequest::Handle;
    painter_.FrameItemRect(request,
                           {x - half, chord.stemEnd + half, x + half, chord.stemEnd - half});
}

void NoteEngraver::DrawTremolo(const EngravedChord& chord) {
    const NoteRest& noteRest = chord.Item();
    const int strokes = CountStemMarks(noteRest);
    if (strokes == 0) return;
    const Symbol& stroke =
        styles_.GetSymbol(noteRest.ZStem() ? MusicSymbol::BuzzRoll : MusicSymbol::TremoloStroke);
    const SymbolExtents& extents = styles_.Extents(stroke);
    const int separation = styles_.Rules().GetSingleTremoloSeparation();
    const int flags = CountFlags(noteRest);
    // From the end of the stem inwards; notes without one have the strokes on that side of theirs,
    // clear of the head.
    const int first = flags * separation + kSpace + (chord.hasStem ? 0 : kSpace / 2);
    // With a stem, the strokes run back towards the head: down for an upward stem, up for a
    // downward one. Without a stem both turn round, and the strokes lead away from the head.
    const int inward = chord.layout.IsStemUp() == chord.hasStem ? -1 : 1;
    const int stem = chord.hasStem || chord.layout.hasFrets
                         ? chord.layout.StemX(styles_.StemWidth())
                         : chord.layout.headWidth / 2;
    // The symbol's own middle is taken off in both directions, so that strokes sit centred on the
    // stem whatever their shape. The height needs scaling here, the x does not.
    const int x = stem - (extents.left + extents.right) / 2;
    const int middle = styles_.Scale((extents.top + extents.bottom) / 2, chord.size);
    for (int i = 0; i < strokes; ++i) {
        const int along = styles_.Scale(first + i * separation, chord.size);
        painter_.DrawSymbol(PartOf(chord, NoteRestPart::Stem), stroke,
                            {x, chord.stemEnd + inward * along - middle});
    }
}

void NoteEngraver::DrawHeads(const EngravedChord& chord) {
    const ChordLayout& layout = chord.layout;
    // The style's offsets are named by direction: right and up count as they are, left and down
    // are negated. They shift the head after its column and inset are settled.
    const NoteheadOptions& options = layout.style->GetNoteheadOptions(layout.headSlot);
    const bool up = layout.IsStemUp();
    const int dx = up ? options.StemUp_Notehead_RightOffset : -options.StemDown_Notehead_LeftOffset;
    const int dy = up ? options.StemUp_Notehead_UpOffset : -options.StemDown_Notehead_DownOffset;
    // Heads stand in the order of the chord's notes. The index is used as the part of the request
    // and to find the note's pitch, so the two lists must not get out of step.
    for (size_t i = 0; i < layout.heads.size(); ++i) {
        const ChordHead& head = layout.heads[i];
        if (!head.symbol) continue;
        // A narrow one beside others stands at the stem, or in the middle where there is none.
        const int spare = layout.headWidth - styles_.Extents(*head.symbol).right;
        // Ordinary heads are left of an upward stem and right of a downward one; reversed heads
        // the other way round.
        const bool isLeftOfStem = up != head.isReversed;
        const int inset = !chord.hasStem ? spare / 2 : isLeftOfStem ? spare : 0;
        const int x = (head.isReversed ? layout.ReversedX(styles_.StemWidth()) : 0) + inset;
        const uint32_t colour = GetNoteColour(chord, static_cast<int>(i));
        // GetNoteColour gives 0 while a colour is already forced, so this pair can't overwrite or
        // clear one that a caller has set.
        if (colour != 0) painter_.ForceColour(colour);
        DrawRequest request = PartOf(chord, static_cast<int>(i));
        request.priority = kHeadPriority;
        painter_.DrawSymbol(request, *head.symbol, {x + dx, head.y + dy});
        if (colour != 0) painter_.ClearForcedColour();
    }
}

uint32_t NoteEngraver::GetNoteColour(const EngravedChord& chord, int index) const {
    const NoteColours mode = painter_.GetViewOptions().noteColours;
    const NoteRest& noteRest = chord.Item();
    if (mode == NoteColours::None || !painter_.HasFlag(PaintsNoteColours) ||
        painter_.HasForcedColour())
        return 0;
    const bool isSelected = painter_.IsSelected(&noteRest);
    const bool isHidden = noteRest.IsHiddenIn(styles_.GetPart());
    // Hidden notes keep the painter's colour, unless they are selected.
    if (isHidden && !isSelected) return 0;
    // The spectrum takes half of this value, so 120 and 121 share a colour; the limits of the
    // instrument are compared with the whole of it.
    const int pitch = noteRest.Notes()[index].Chrom2();
    if (mode == NoteColours::Pitches) {
        constexpr uint32_t selected = 0x525252;
        constexpr uint32_t selectedAndHidden = 0x808080;
        if (isSelected) return isHidden ? selectedAndHidden : selected;
        return GetPitchSpectrumColour(pitch / 2);
    }
    if (mode == NoteColours::Voices)
        return isSelected ? 0 : GetVoiceColour(noteRest.GetSingleVoiceIndex());

    const Instrument* const instrument = FindInstrument(painter_.GetStave());
    if (!instrument) return 0;
    // The stave type is looked at only for chords with frets, which have one.
    const bool hasNoFret =
        chord.layout.hasFrets &&
        GetFretText(noteRest, noteRest.Notes()[index], *chord.staveType, styles_).text ==
            String(kNoFret);
    // The limits themselves still belong to the range.
    const auto isOutside = [&](Instrument::Limit bottom, Instrument::Limit top) {
        return pitch < instrument->GetLimit(bottom) || pitch > instrument->GetLimit(top);
    };
    // Staves for no instrument in particular have no comfortable range.
    const bool hasComfort = instrument->GetLimit(Instrument::Limit::ComfTop) > 0;
    // Impossible wins over difficult. With a bottom limit of 80 and a comfortable one of 90, a
    // pitch of 79 is impossible, 80 to 89 are difficult, and 90 keeps the ordinary colour.
    const bool isImpossible =
        hasNoFret || isOutside(Instrument::Limit::Bottom, Instrument::Limit::Top);
    const bool isDifficult =
        hasComfort && isOutside(Instrument::Limit::ComfBottom, Instrument::Limit::ComfTop);
    if (!isImpossible && !isDifficult) return 0;
    constexpr uint32_t impossible = 0xF60000;
    constexpr uint32_t difficult = 0xA00000;
    uint32_t colour = isImpossible ? impossible : difficult;
    // Lightened once for a selected note, and a second time if it is hidden as well.
    if (isSelected) colour = LightenColour(colour);
    return isSelected && isHidden ? LightenColour(colour) : colour;
}

// Of the notes at one place, those on the same stave stand within the same brackets. Grace notes
// stand alone.
bool NoteEngraver::MayShareBrackets(const EngravedChord& chord, const EngravedChord& other) const {
    // The chord itself comes before the other tests, so that grace notes and hidden chords still
    // find their own brackets.
    if (&other == &chord) return true;
    const auto isOrdinary = [](const NoteRest& noteRest) {
        return noteRest.HasNotes() && !noteRest.IsGraceNote();
    };
    return isOrdinary(chord.Item()) && isOrdinary(other.Item()) && other.stave == chord.stave &&
           !other.Item().IsHiddenIn(styles_.GetPart());
}

// What the heads of all voices between two heights take, with their accidentals and dots.
NoteEngraver::Sides NoteEngraver::MeasureNotes(const EngravedChord& chord, int bottom,
                                               int top) const {
    // The other chords have their own origins and sizes, so each edge goes to the page and back
    // into this chord's measure. That needs the painter to have this chord's size set, as
    // DrawChord leaves it.
    const int origin = chord.PageX(0, styles_);
    const MusicOptions& rules = styles_.Rules();
    const int dotWidth = styles_.Extents(styles_.GetSymbol(MusicSymbol::RhythmDot)).Width();
    // The chord's own column is the least that is returned, even if nothing lies between the two
    // heights.
    Sides sides{0, chord.layout.headWidth};
    for (const EngravedChord* const each : ChordsBeside(chord)) {
        const EngravedChord& other = *each;
        if (!MayShareBrackets(chord, other)) continue;
        const NoteRest& noteRest = other.Item();
        const auto include = [&](int left, int right) {
            const auto toOrigin = [&](int x) {
                return painter_.UnscaleLength(other.PageX(x, styles_) - origin);
            };
            sides.left = std::min(sides.left, toOrigin(left));
            sides.right = std::max(sides.right, toOrigin(right));
        };
        for (const ChordHead& head : other.layout.heads) {
            // A head takes half a space up and down. One that merely touches the limit doesn't
            // count.
            if (head.y + kHalfSpace <= bottom || head.y - kHalfSpace >= top) continue;
            const int x = head.isReversed ? other.layout.ReversedX(styles_.StemWidth()) : 0;
            include(x, x + other.layout.headWidth);
            // Reaches to the end of the last dot: with dotsX 50, two dots 16 apart and 10 wide,
            // and no shift by the user, to 76.
            if (noteRest.Dots() > 0)
                include(x, other.dotsX + noteRest.DotDx().Get(styles_.GetPart()) +
                               (noteRest.Dots() - 1) * rules.GetDotDotGap() + dotWidth);
        }
        for (const Accidental& accidental : other.accidentals) {
            const SymbolExtents& extents = styles_.Extents(*accidental.symbol);
            const int y = accidental.position * kHalfSpace;
            if (!accidental.isHidden && y + extents.top > bottom && y + extents.bottom < top)
                include(accidental.x + extents.left, accidental.x + extents.right);
        }
    }
    return sides;
}

// From the lowest on, of all voices that share the chord's brackets.
std::vector<NoteEngraver::BracketedNote>
NoteEngraver::FindBracketedNotes(const EngravedChord& chord) const {
    std::vector<BracketedNote> found;
    for (const EngravedChord* const each : ChordsBeside(chord)) {
        const EngravedChord& other = *each;
        // On tablature each chord brackets its own frets, since its sides are measured from these
        // alone.
        if (!MayShareBrackets(chord, other) || (chord.layout.hasFrets && &other != &chord))
            continue;
        const NoteList& notes = other.Item().Notes();
        // Keeps pointers into the layouts, so the result is valid only as long as the heads of
        // these chords stay where they are.
        for (int i = 0; i < notes.Count(); ++i)
            if (notes[i].HasWideOption()) found.push_back({&other, i, &other.layout.heads[i]});
    }
    // Chords that share brackets each build this list, and must agree on which note comes first in
    // a group, as its chord draws the pair. Stable sorting leaves notes on the same step in the
    // order of ChordsBeside.
    std::ranges::stable_sort(found, {}, [](const BracketedNote& note) { return note.head->step; });
    return found;
}

// One pair of brackets for notes that stand close together. The lowest one's chord draws it.
void NoteEngraver::DrawNoteBrackets(const EngravedChord& chord, std::optional<Sides> frets) {
    constexpr int width = 16;
    constexpr int gap = 8;
    constexpr int margin = 45; // more than the notes' distance
    constexpr int closeSteps = 3;
    // True where a group ends. Steps 0, 2, 4 and 8 make two groups, the first three and the last,
    // because only the gap of 4 reaches the limit. On tablature any string of the list left out
    // parts them: indices 0, 1 and 3 give 0 and 1, then 3.
    const auto areApart = [&](const BracketedNote& lower, const BracketedNote& upper) {
        return chord.layout.hasFrets ? upper.index > lower.index + 1
                                     : upper.head->step - lower.head->step >= closeSteps;
    };
    const std::vector<BracketedNote> notes = FindBracketedNotes(chord);
    for (auto first = notes.begin(); first != notes.end();) {
        const auto last = std::adjacent_find(first, notes.end(), areApart);
        const auto end = last == notes.end() ? last : last + 1;
        const auto byHeight = [](const BracketedNote& note) { return note.head->y; };
        const auto [lowest, highest] =
            std::ranges::minmax(std::ranges::subrange(first, end), {}, byHeight);
        // Moves on to the next group before the test below, or a group of another chord would be
        // met again without end.
        const BracketedNote& owner = *std::exchange(first, end);
        if (owner.chord != &chord) continue;
        // Heads at 0 and 64 give a middle of 32 and a height of 109, and are measured from -22 to
        // 86. A single note gets a height of 45.
        const int middle = (lowest.head->y + highest.head->y) / 2;
        const int height = highest.head->y - lowest.head->y + margin;
        const Sides sides =
            frets ? *frets : MeasureNotes(chord, middle - height / 2, middle + height / 2);
        const DrawRequest request = PartOf(chord, owner.index);
        painter_.DrawCurvedBracket(request, {sides.left - gap - width, middle}, width, height);
        painter_.DrawCurvedBracket(request, {sides.right + gap + width, middle}, width, height,
                                   true);
    }
}

// Dots stand in spaces: those of notes on lines move to the next free one.
void NoteEngraver::DrawChordDots(const EngravedChord& chord) {
    const NoteRest& noteRest = chord.Item();
    if (noteRest.Dots() == 0 || (chord.staveType && !chord.staveType->ShowRhythms)) return;
    const Symbol& dot = styles_.GetSymbol(MusicSymbol::RhythmDot);
    const int start =
        chord.dotsX - styles_.Extents(dot).left + noteRest.DotDx().Get(styles_.GetPart());
    const DrawRequest request = PartOf(chord, NoteRestPart::Dots);
    const std::vector<ChordHead>& heads = chord.layout.heads;
    // Heads are taken from the side to which dots move, so that a dot that finds its space taken
    // can turn back to the other side.
    const int outward = chord.layout.HasDotsBelowLines() ? -1 : 1;
    // No height of a dot, so the first head never seems taken.
    int previous = INT16_MAX;
    for (size_t i = 0; i < heads.size(); ++i) {
        const ChordHead& head = outward < 0 ? heads[i] : heads[heads.size() - 1 - i];
        int y = head.y;
        // With heads at positions 3, 2 and 1 and the line at 2, the dot of 3 stays. That of 2
        // would go to 3, finds it taken and goes to 1. The head at 1 then gets no dot of its own,
        // since one is there already.
        if (head.isOnLine) {
            y += outward * kHalfSpace;
            if (y == previous) y = head.y - outward * kHalfSpace;
        }
        if (y == previous) continue;
        previous = y;
        for (int n = 0; n < noteRest.Dots(); ++n)
            painter_.DrawSymbol(request, dot, {start + n * styles_.Rules().GetDotDotGap(), y});
    }
}

void NoteEngraver::DrawRest(EngravedChord& chord) {
    const NoteRest& noteRest = chord.Item();
    if (chord.staveType && !chord.staveType->ShowRhythms) return;
    const int code = noteRest.DurationCode();
    const Symbol& symbol = styles_.GetSymbol(code == kLongaCode ? int{MusicSymbol::LongaRest}
                                                                : MusicSymbol::Rests + code);
    const int width = styles_.Extents(symbol).Width();
    // Rests have no stem; the field holds their height instead.
    const int y = chord.stemEnd;
    painter_.DrawSymbol(PartOf(chord, 0), symbol, {0, y});

    const int protrusion = styles_.LegerLineProtrusion(width);
    // Only for rests moved off the lines of the stave. Without a stave type, nothing is drawn.
    const auto drawLine = [&](int at) {
        if (chord.staveType && !chord.staveType->HasLineAt(at))
            painter_.DrawStyledLine({.item = &noteRest, .flags = DrawRequest::MayBeHidden},
                                    styles_.LegerLinePen(), {-protrusion, at},
                                    {width + protrusion, at});
    };
    if (code >= kMinimCode && code <= kLongaCode) drawLine(y);
    // A longa rest also touches the line a space below.
    if (code == kLongaCode) drawLine(y - kSpace);

    const int separation = chord.staveType ? chord.staveType->StaveLineSeparation : kSpace;
    const MusicOptions& rules = styles_.Rules();
    // Half a line's distance above the rest's height, so that the dots stand in a space when the
    // rest is on a line.
    int x = width + rules.GetRestDotGap() + noteRest.DotDx().Get(styles_.GetPart());
    for (int i = 0; i < noteRest.Dots(); ++i, x += rules.GetDotDotGap())
        painter_.DrawSymbolByIndex(PartOf(chord, NoteRestPart::Dots), MusicSymbol::RhythmDot,
                                   {x, y + separation / 2});
}

// Trills, mordents and the like that stand where they stand by default.
static bool HasOrnament(const EngravedChord& chord, const EngravingStyles& styles) {
    const PartSelection& part = styles.GetPart();
    const ItemList& items = chord.bar->Items();
    // Relies on the bar's items being in order of position: the search starts at the chord's and
    // stops at the first item beyond it. The voice of an item is not asked.
    for (int i = items.FindFirstAtOrAfter(chord.Item().Position()); i < items.Count(); ++i) {
        const Item& item = *items.At(i);
        if (item.Position() != chord.Item().Position()) break;
        // A trill counts at any height, a symbol only at its usual one.
        if (item.TypeId() == TypeCode::Trill) return true;
        if (item.TypeId() == TypeCode::SymbolItem &&
            item.DefaultPosition(styles.Rules()).IsUsualDy(item.GetDy(part)))
            return true;
    }
    return false;
}

void NoteEngraver::DrawSigns(const EngravedChord& chord) {
    for (const ArticulationSign& sign : chord.articulations.signs) {
        const DrawRequest request = PartOf(chord, NoteRestPart::Articulations + sign.bit);
        // Only pauses above the chord's highest point are handed over; those below, and all other
        // signs, are drawn at once.
        const bool isOverOrnament =
            signs_ && IsPause(sign) && sign.y > chord.highest && HasOrnament(chord, styles_);
        if (!isOverOrnament) {
            painter_.DrawSymbol(request, *sign.symbol, {sign.x, sign.y});
            continue;
        }
        // This may run after the painter has moved on to other chords. So it takes the origin's x
        // on the page and the size now, holds copies of the sign and the request, and sets the
        // origin anew.
        const auto draw = [=, &painter = painter_, x = painter_.ConvertX(0), size = chord.size] {
            painter.SetLift(0); // clicks mean the chord
            painter.SetXOrigin(x, size);
            painter.DrawSymbol(request, *sign.symbol, {sign.x, sign.y});
            painter.ClearXOrigin();
        };
        StaveSigns::Draw(signs_, painter_, {SignKind::Pause, true}, draw);
    }
}
