/*
 * Keeps track of whether a drum's snares are on and lets damped percussion ring with the sustain
 * pedal. The snares follow the stave's first type, then later type changes and symbols; the result
 * is held as the SnaresOn technique, which the rules given to the base class refer to. BeginStave
 * therefore has to run before the stave's items. Ringing comes from symbols or from ties that lead
 * nowhere.
 */
#include "playback/libraries/gpo_percussion_processor.h"

#include "playback/libraries/stave_sound_state.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/stave.h"
#include "score/symbols/symbol_item.h"
#include "sounds/midi_named_patch.h"

#include <algorithm>

namespace {

constexpr int kSustainPedal = 64;
constexpr int kSnareOff = 58; // keys of the same drum
constexpr int kSnareOn = 59;

bool IsDamped(const StaveSoundState& state) {
    return state.GetKeySwitchType() == KeySwitchType::GPOPercussionDamped ||
           state.GetKeySwitchType() == KeySwitchType::GPOPercussionDampedNoRolls;
}

bool HasKey(const NoteRest& chord, const Note& note) {
    return std::any_of(chord.Notes().begin(), chord.Notes().end(),
                       [&](const Note& other) { return other.Chrom2() == note.Chrom2(); });
}

// A tie that leads to no note lets its own ring on.
bool HasOpenTie(const NoteRest& chord, const StaveSoundState& state) {
    int32_t nextTick = 0;
    const NoteRest* const next = state.FindNextChord(chord, nextTick);
    // The next chord must start exactly where this one ends; after a rest in between, a tie counts
    // as open.
    const bool follows = next && nextTick == state.GetNoteEnd(chord);
    // One unmatched note is enough: if 60 and 64 are tied and the next chord has only 60, the tie
    // of 64 is open.
    return std::any_of(chord.Notes().begin(), chord.Notes().end(), [&](const Note& note) {
        return note.IsHeld() && !(follows && HasKey(*next, note));
    });
}

} // namespace

// The second number of each change is a distance, not a key: 58 with +1 while the snares are on,
// 59 with -1 while they are off.
GPOPercussionProcessor::GPOPercussionProcessor()
    : VellomarSoundsPercussionProcessor({{.keySwitchType = KeySwitchType::GPOPercussionSnare,
                                          .change = {kSnareOff, kSnareOn - kSnareOff},
                                          .technique = Technique::SnaresOn,
                                          .isTechniqueOn = true},
                                         {.keySwitchType = KeySwitchType::GPOPercussionSnare,
                                          .change = {kSnareOn, kSnareOff - kSnareOn},
                                          .technique = Technique::SnaresOn,
                                          .isTechniqueOn = false}}) {}

void GPOPercussionProcessor::BeginStave(StaveSoundState& state) {
    ReadStaveType(state.GetStave().GetInitialStaveType(), state);
}

void GPOPercussionProcessor::ReadStaveType(const StaveType* type, StaveSoundState& state) {
    // Only snare instruments heed the stave type. Types other than the two below leave the
    // technique as it was.
    if (!type || state.GetKeySwitchType() != KeySwitchType::GPOPercussionSnare) return;
    if (type->GetId() == StyleIds::StafftypePercussion1SnareDrumGpo)
        state.SetTechnique(Technique::SnaresOn, true);
    if (type->GetId() == StyleIds::StafftypePercussion1SideDrumGpo)
        state.SetTechnique(Technique::SnaresOn, false);
}

void GPOPercussionProcessor::ReadSymbol(const Item& item, StaveSoundState& state) {
    const SymbolList& symbols = state.GetStave().GetMusic().GetHouseStyle().Symbols();
    const Symbol* const symbol = static_cast<const SymbolItem&>(item).GetSymbolDef();
    if (!symbol) return;
    const auto is = [&](int number) { return symbol == &symbols.At(number); };
    if (is(MusicSymbol::SnaresOn)) state.SetTechnique(Technique::SnaresOn, true);
    if (is(MusicSymbol::SnaresOff)) state.SetTechnique(Technique::SnaresOn, false);
    const bool rings = is(MusicSymbol::LetRingAbove) || is(MusicSymbol::LetRingBelow);
    // The pedal is used for damped instruments only; on others these symbols have no effect here.
    if (!rings || !IsDamped(state)) return;
    if (const NoteRest* const chord = state.FindSoundingChord(item.Position()))
        LetRing(*chord, state);
}

void GPOPercussionProcessor::LetRing(const NoteRest& chord, StaveSoundState& state) {
    using Kind = LibraryMessage::Kind;
    constexpr int down = 127;
    int32_t nextTick = 0;
    // The tick means something only if a chord was found, so the release depends on this test.
    const bool hasNext = state.FindNextChord(chord, nextTick);
    // The pedal goes down with the chord's key switch and up as the next chord begins. The last
    // chord gets no release and rings on.
    state.AddMessage(Kind::Controller, kSustainPedal, down, state.GetKeySwitchStart(chord));
    if (hasNext) state.AddMessage(Kind::Controller, kSustainPedal, 0, nextTick);
}

void GPOPercussionProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    if (item.TypeId() == TypeCode::SymbolItem) {
        ReadSymbol(item, state);
    } else if (const auto* change = As<StaveTypeChange>(item)) {
        const MusicOptions& rules = state.GetStave().GetMusic().GetEngravingRules();
        const PartSelection score;
        // A change that is switched off for the score is passed over, and the type is read for
        // that same selection.
        if (change->IsEnabledInPart(score, rules, state.GetBar().GetIndex()))
            ReadStaveType(change->GetStaveType(score), state);
    } else if (const auto* chord = As<NoteRest>(item); chord && IsDamped(state)) {
        // Rests come here too, but without notes they have no open tie.
        if (HasOpenTie(*chord, state)) LetRing(*chord, state);
    }
    // Comes last, so that the base class finds the snares as this item leaves them. It gets every
    // item, whichever branch was taken.
    VellomarSoundsPercussionProcessor::ProcessItem(item, state);
}
