/*
 * Turns the lines of a score into playback effects. Each function takes one item, casts it without
 * a check to the line class it expects, reads its length and settings, and adds at most one effect
 * to the PlaySet, so the caller must already have matched the item's type. Settings left open on
 * the line are filled in here from the instrument, the playing options or the music behind it: a
 * hairpin, for one, looks ahead for the dynamic it leads to. Nothing is kept between calls.
 */
#include "playback/items/line_playback.h"

#include "playback/effects/dynamic_effects.h"
#include "playback/effects/glissando_effects.h"
#include "playback/effects/length_effects.h"
#include "playback/effects/line_effects.h"
#include "playback/effects/play_set.h"
#include "playback/effects/tempo_effects.h"
#include "playback/effects/trill_effect.h"
#include "playback/items/next_dynamic.h"
#include "playback/render/midi_renderer.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/lines/glissando_line.h"
#include "score/lines/hairpin.h"
#include "score/lines/ritard_line.h"
#include "score/lines/slur.h"
#include "score/lines/trill_line.h"
#include "score/options/playing_options.h"
#include "score/staves/stave.h"

#include <algorithm>

// The line's own type counts first, then that of the stave's instrument, then chromatic. A stave
// may have no instrument, so that step can be skipped.
void MakeGlissandoEffect(const Item& item, StavePlayState& state, MIDIRenderer&, PlaySet& effects) {
    const auto& line = static_cast<const GlissandoLine&>(item);
    const Instrument* const instrument = state.GetStave().GetInstrument();
    GlissType type = line.GetGlissType();
    if (type == GlissType::Default && instrument) type = instrument->GetGlissType();
    if (type == GlissType::Default) type = GlissType::Chromatic;
    // Tested after the defaults are resolved, since None can come from the instrument as well as
    // from the line.
    if (type == GlissType::None) return;

    // The effects take a single voice, so a line that belongs to several acts on the one that
    // FirstVoice picks.
    const int voice = FirstVoice(line.Voices());
    // The cast carries the number over as it is, so the line's curve values and
    // PortamentoEffect::Curve have to keep the same numbering.
    const auto curve = static_cast<PortamentoEffect::Curve>(line.GetCurve());
    if (type == GlissType::Continuous)
        effects.Add<PortamentoEffect>(line.GetDuration(), voice, curve);
    else
        effects.Add<StepGlissandoEffect>(line.GetDuration(), voice, type);
}

// The first dynamic in a hairpin, or up to a crotchet behind it. None counts for one that has got a
// change of its own.
static std::optional<HairpinVelocityEffect::Goal> FindGoal(const Hairpin& hairpin,
                                                           const MIDIRenderer& renderer) {
    // The usual change doubles as the mark for "not set", so a hairpin that was given exactly that
    // value looks for a dynamic too.
    if (hairpin.GetDeltaVolume() != Hairpin::kUsualChange) return std::nullopt;
    const int length = hairpin.GetDuration();
    const auto next = FindNextDynamic(hairpin, length + kQuarterNote, renderer);
    if (!next) return std::nullopt;
    // The goal never lies behind the hairpin's end. A dynamic halfway through keeps its own
    // distance; one a quaver behind the end is pulled back to the length, so its volume is due
    // when the hairpin closes.
    return HairpinVelocityEffect::Goal{std::min(next->distance, length), next->volume};
}

void MakeHairpinEffect(const Item& item, StavePlayState&, MIDIRenderer& renderer,
                       PlaySet& effects) {
    const auto& hairpin = static_cast<const Hairpin&>(item);
    if (hairpin.GetDuration() <= 0) return;
    // A hairpin with a final volume of its own hands that on as an absolute value and does not
    // look for a dynamic.
    if (!hairpin.IsDelta()) {
        effects.Add<HairpinVelocityEffect>(hairpin.GetDuration(), false, hairpin.GetFinalVolume(),
                                           hairpin.Voices());
        return;
    }
    // The stored change has no direction of its own: 20 becomes 20 for a crescendo and -20 for a
    // diminuendo.
    const int change = hairpin.IsCrescendo() ? hairpin.GetDeltaVolume() : -hairpin.GetDeltaVolume();
    using Silence = HairpinVelocityEffect::Silence;
    // If both flags are set, the silence at the start wins.
    const Silence silence = hairpin.IsFromSilence() ? Silence::AtStart
                            : hairpin.IsToSilence() ? Silence::AtEnd
                                                    : Silence::None;
    effects.Add<HairpinVelocityEffect>(hairpin.GetDuration(), true, change, hairpin.Voices(),
                                       FindGoal(hairpin, renderer), silence);
}

void MakePedalEffect(const Item& item, StavePlayState&, MIDIRenderer&, PlaySet& effects) {
    effects.Add<SustainPedalEffect>(static_cast<const Line&>(item).GetDuration());
}

void MakeSlurEffect(const Item& item, StavePlayState&, MIDIRenderer& renderer, PlaySet& effects) {
    const auto& slur = static_cast<const Slur&>(item);
    // Bends and slides are slurs by class but move the pitch, so they leave before the note
    // lengths are touched.
    if (slur.IsBend() || slur.IsSlide()) {
        effects.Add<SlideEffect>(slur.GetDuration(), FirstVoice(slur.Voices()));
        return;
    }
    const PlayingOptions& options = renderer.GetOptions();
    effects.Add<NoteLengthEffect>(
        slur.GetDuration(),
        NoteLengthEffect::Lengths{.inside = options.GetSlurNoteLength(),
                                  .mostSeconds = options.GetMaxLengthAdjustment()},
        slur.Voices());
}

// The interval of the style decides, not the type of the line. It counts quarter tones, so an
// octave is 24; a line without a style, or with an interval of 0, adds nothing.
void MakeTransposeEffect(const Item& item, StavePlayState&, MIDIRenderer&, PlaySet& effects) {
    const auto& line = static_cast<const Line&>(item);
    const LineStyle* const style = line.GetLineStyle();
    if (style && style->OctavaLineDeltaQuarterTones != 0)
        effects.Add<TransposeEffect>(line.GetDuration(), style->OctavaLineDeltaQuarterTones);
}

void MakeTrillEffect(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects) {
    constexpr int fastest = 30; // a second
    // Ticks, for when the conversion below comes out at 0 or less, so that the effect is not
    // handed a step without length.
    constexpr int shortestStep = 16;
    const auto& trill = static_cast<const TrillLine&>(item);
    // The lower bound keeps the division below from dividing by 0. A speed of 50 becomes 30, a
    // step of 1/30 second.
    const int speed = std::clamp<int>(trill.GetTrillsPerSecond(), 1, fastest);
    const int step = renderer.ToTicks(1.0 / speed, state.GetTime().position);
    // Asked for at the item's own position, since the type of a stave can change within a bar.
    const StaveType* const type =
        state.GetStave().GetStaveTypeAt(state.GetBarNumber(), item.Position(), PartSelection());
    // An interval of 0 makes a percussion trill repeat its note, whatever interval the line has.
    const bool isPercussion = type && type->Category == StaveType::Percussion;
    effects.Add<TrillEffect>(
        std::max(trill.GetDuration(), 1),
        TrillEffect::Values{.voices = trill.Voices(),
                            .step = step > 0 ? step : shortestStep,
                            .interval = isPercussion ? 0 : trill.GetDeltaQuarterTones(),
                            .isStraight = trill.PlaysStraight(),
                            .startsAbove = trill.IsNoteAbove()});
}

// IsUsingPercent tells how the final tempo is to be read, so the two must be passed on together.
// The curve is cast by number, as for the glissando.
void MakeTempoRampEffect(const Item& item, MeterPlayState&, MIDIRenderer&, PlaySet& effects) {
    const auto& line = static_cast<const RitardLine&>(item);
    effects.Add<TempoRampEffect>(line.GetDuration(), line.IsUsingPercent(), line.GetFinalTempo(),
                                 static_cast<TempoRampEffect::Curve>(line.GetCurve()));
}
