/*
 * Plays slurs and trills, either with a legato pedal or with a trill sound of the library. For
 * such a sound, one action switches to it and another back, and the written trill is silenced.
 * Slurs and trill lines share the end of the latest pedal in the stave's state, so that
 * overlapping lines merge; they have to come in order of their starts for that.
 */
#include "playback/libraries/gpo_line_processors.h"

#include "playback/libraries/stave_sound_state.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/lines/slur.h"
#include "score/lines/trill_line.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/symbols/symbol_item.h"
#include "sounds/midi_named_patch.h"

#include <cstdlib>

namespace {

constexpr int kLegatoPedal = 68;
constexpr int kBeforeTrillEnd = 2;

void PlayLegato(const Line& line, int32_t end, StaveSoundState& state) {
    if (end <= state.legatoEnd) return; // within another
    const int32_t start = state.GetTick(line);
    // The earlier release would fall in the middle of this line. A slur up to 512 and another from
    // 256 to 1024 leave a single release, at 1024.
    if (start < state.legatoEnd) state.RemovePedalEnd(kLegatoPedal, state.legatoEnd); // it goes on
    state.AddPedal(kLegatoPedal, start, end);
    state.legatoEnd = end;
}

bool IsTrillSymbol(const SymbolItem& item, const Music& music) {
    const SymbolList& symbols = music.GetHouseStyle().Symbols();
    const Symbol* const symbol = item.GetSymbolDef();
    // Symbols are compared by address, so the item's has to come from this same house style.
    return symbol && (symbol == &symbols.At(MusicSymbol::Trill) ||
                      symbol == &symbols.At(MusicSymbol::TrillLine));
}

} // namespace

bool HasTrillSounds(const StaveSoundState& state) {
    switch (state.GetKeySwitchType()) {
    case KeySwitchType::GPOEnsembleStrings:
    case KeySwitchType::GPOPercussion:
    case KeySwitchType::GPOPercussionSnare:
    case KeySwitchType::GPOPercussionDamped:
        return true;
    default:
        return false;
    }
}

void GPOSlurProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    const auto* slur = As<Slur>(item);
    if (!slur || !state.IsSustained()) return;
    // The last note is bound to the others too.
    PlayLegato(*slur, state.GetLineEnd(*slur, 0, true), state);
}

void GPOTrillProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    if (item.TypeId() == TypeCode::SymbolItem) {
        const auto& symbol = static_cast<const SymbolItem&>(item);
        // A symbol without such a sound is left as it is; only lines fall back on legato.
        if (HasTrillSounds(state) && IsTrillSymbol(symbol, state.GetStave().GetMusic()))
            PlaySymbolWithSound(item, state);
        return;
    }
    const auto* trill = As<TrillLine>(item);
    if (!trill) return;
    if (HasTrillSounds(state) && PlayLineWithSound(*trill, state)) return;
    // GPONoteVelocitiesProcessor gives chords that start before this tick the trill attack, so the
    // line has to be handled ahead of its notes.
    state.trillEnd = state.GetTick(*trill) + trill->GetDuration();
    if (state.IsSustained())
        PlayLegato(*trill, state.GetLineEnd(*trill, kBeforeTrillEnd, true), state);
}

bool GPOTrillProcessor::PlayLineWithSound(const TrillLine& trill, StaveSoundState& state) {
    constexpr int halfStep = 2; // quarter tones
    constexpr int wholeStep = 4;
    const int interval = std::abs(trill.GetDeltaQuarterTones());
    // Only steps of 2 or 4 quarter tones have a technique here. A trill of 3 or 6 goes back to the
    // caller and is played legato.
    if (interval != halfStep && interval != wholeStep) return false;
    const Technique technique =
        interval == halfStep ? Technique::HalfStepTrill : Technique::WholeStepTrill;
    const int32_t start = state.GetTick(trill);
    const int32_t end = start + trill.GetDuration();
    const auto sound = state.FindSwitch(technique);
    // This is the last test before anything is added, so a false result leaves nothing behind that
    // could clash with the legato pedal.
    if (!sound || !state.IsSingleVoice(start, end)) return false;
    state.AddAction(sound->there, start);
    state.AddAction(sound->back, end, StaveSoundState::Edge::End);
    state.Silence(trill);
    state.AddTechnique(technique, start, end);
    return true;
}

void GPOTrillProcessor::PlaySymbolWithSound(const Item& symbol, StaveSoundState& state) {
    constexpr int wholeStep = 4;
    const NoteRest* const chord = state.FindChordAt(symbol.Position());
    if (!chord) return;
    // The symbol tells no interval, so the step above the chord decides: 2 quarter tones make a
    // half-step trill, 4 or more a whole-step one.
    const Technique technique =
        GetStepAbove(*chord) >= wholeStep ? Technique::WholeStepTrill : Technique::HalfStepTrill;
    const int32_t end = state.GetNoteEnd(*chord);
    const auto sound = state.FindSwitch(technique);
    if (!sound || !state.IsSingleVoice(state.GetTick(symbol), end)) return;
    // The switch is timed by the chord, while the technique counts from the symbol's own tick.
    state.AddAction(sound->there, state.GetKeySwitchStart(*chord));
    state.AddAction(sound->back, end, StaveSoundState::Edge::End);
    state.Silence(symbol);
    state.AddTechnique(technique, state.GetTick(symbol), end);
}
