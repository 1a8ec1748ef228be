/*
 * Carries changes of meter, key and stave type over into playing. Meters and keys become effects,
 * while a stave type goes straight into the StavePlayState. Key and type are asked for with a
 * default PartSelection, which stands for the score.
 */
#include "playback/items/signature_playback.h"

#include "playback/effects/play_set.h"
#include "playback/effects/signature_effects.h"
#include "playback/render/midi_renderer.h"
#include "score/music.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"

void MakeTimeSignatureEffect(const Item& item, MeterPlayState& state, MIDIRenderer&,
                             PlaySet& effects) {
    const Meter& meter = static_cast<const TimeSignature&>(item).GetMeter();
    const Meter& inForce = state.GetMeter();
    // A signature that repeats the meter in force adds nothing. Both numbers are compared, so 2/4
    // after 4/8 is a change although the bars are equally long.
    if (meter.numerator != inForce.numerator || meter.denominator != inForce.denominator)
        effects.Add<TimeSignatureEffect>(meter);
}

// One that only parts have is no key of the score.
void MakeKeySignatureEffect(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                            PlaySet& effects) {
    const auto& key = static_cast<const KeySignature&>(item);
    const PartSelection score;
    const MusicOptions& rules = renderer.GetMusic().GetEngravingRules();
    if (!key.IsEnabledInPart(score, rules, state.GetBarNumber())) return;
    effects.Add<KeySignatureEffect>(key.GetSharpsOrZero(score), key.IsMajor(score));
}

// Sets the state at once and adds no effect, so it has to run in order with the stave's other
// items: those handled later see the new type. A change without a type leaves the old one in
// force.
void FollowStaveType(const Item& item, StavePlayState& state, MIDIRenderer& renderer, PlaySet&) {
    const auto& change = static_cast<const StaveTypeChange&>(item);
    const PartSelection score;
    const StaveType* const type = change.GetStaveType(score);
    const MusicOptions& rules = renderer.GetMusic().GetEngravingRules();
    if (type && change.IsEnabledInPart(score, rules, state.GetBarNumber()))
        state.SetStaveType(type);
}
