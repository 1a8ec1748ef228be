/*
 * Turns marks in the score into the techniques and drum sounds of the library. Each processor gets
 * one item at a time, drops those of the wrong kind or for another key switch type, and passes the
 * rest to the StaveSoundState, which all of them share and which holds the techniques in force.
 * Chords are switched for their own length through PlayChordWith, while lines set actions or a
 * pedal from their start to their end. Percussion has no code of its own here, just a list of
 * modifiers for the base class.
 */
#include "playback/libraries/tvq_processors.h"

#include "playback/libraries/stave_sound_state.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/notes/chord_mark.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/symbols/symbol_item.h"
#include "score/text/text_item.h"
#include "sounds/midi_named_patch.h"

#include <algorithm>

namespace {

using Type = KeySwitchType;
using Change = PercussionModifier::Change;

// The same flag that TVQArticulationProcessor reads as a harmonic on guitars; which meaning holds
// depends on the key switch type.
constexpr int kOpenSign = ChordMark::Harmonic; // of drums
// Noteheads by their position among the note styles.
constexpr int kDiamondHead = 2;
constexpr int kHarmonicHead = 6;

// One note with a listed head is enough: a chord with heads 0 and 6 counts as a harmonic as a
// whole. Without notes the answer is false.
bool HasHead(const NoteRest& chord, std::initializer_list<int> heads) {
    return std::any_of(chord.Notes().begin(), chord.Notes().end(), [&](const Note& note) {
        return std::find(heads.begin(), heads.end(), note.NoteStyle()) != heads.end();
    });
}

// Relies on the order of the KeySwitchType values. A type added between these two counts as a
// guitar, and one moved out of the range loses palm mutes and ringing strings.
bool IsGuitar(const StaveSoundState& state) {
    return state.GetKeySwitchType() >= Type::TVQSlapOrPalmMute &&
           state.GetKeySwitchType() <= Type::TVQPlainGuitarMutedAndCombiEffects;
}

// Its strings can ring on.
bool IsOpenGuitar(const StaveSoundState& state) {
    return IsGuitar(state) && !state.HasTechnique(Technique::Mute) &&
           state.GetKeySwitchType() != Type::TVQPlainGuitarMuted &&
           state.GetKeySwitchType() != Type::TVQPlainGuitarMutedAndCombiEffects;
}

} // namespace

// The whole text has to be a beginning of "finger", not the other way round: "fing" passes,
// "fingered" does not. Such a text never reaches the base class, so it ends no technique and
// selects no key switch; it sends the program itself and then silences the text.
void TVQTextProcessor::HandleDictionaryEntry(const Text& text, const MusicKeyword& word,
                                             StaveSoundState& state) {
    constexpr int fingeredBass = 59;
    const bool isFingered = word.category == MusicKeyword::Category::Patch &&
                            state.GetKeySwitchType() == Type::TVQPalmMuteAndFingerable &&
                            String(u"finger").StartsWith(GetPlainText(text));
    if (!isFingered) return VellomarSoundsTextProcessor::HandleDictionaryEntry(text, word, state);
    state.AddMessage(LibraryMessage::Kind::Program, fingeredBass, 0, state.GetTick(text));
    state.SetProgram(fingeredBass);
    state.Silence(text);
}

void TVQNoteheadProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    const auto* chord = As<NoteRest>(item);
    if (!chord || state.GetKeySwitchType() != Type::TVQMutesHarmonicsAndCombiEffects) return;
    // The harmonic heads are tried first, so a chord with both a diamond and a cross is played as
    // harmonics.
    if (HasHead(*chord, {kDiamondHead, kHarmonicHead}))
        state.PlayChordWith(Technique::Harmonics, *chord);
    else if (HasHead(*chord, {Note::kCrossHead}))
        state.PlayChordWith(Technique::Cross, *chord);
}

void TVQArticulationProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    const auto* chord = As<NoteRest>(item);
    if (!chord) return;
    if (state.GetKeySwitchType() == Type::TVQUpPick && chord->Artic() & ChordMark::UpBow)
        state.PlayChordWith(Technique::UpPick, *chord);
    // Excludes the case above, as a stave has one key switch type at a time. The same chord may
    // also have been caught by its notehead, which asks for the same technique.
    if (state.GetKeySwitchType() == Type::TVQMutesHarmonicsAndCombiEffects &&
        chord->Artic() & ChordMark::Harmonic)
        state.PlayChordWith(Technique::Harmonics, *chord);
}

void TVQLineProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    constexpr int sustainPedal = 64;
    // Both codes stand for objects that the cast below treats as Line, so nothing else may get
    // past this test.
    if (item.TypeId() != TypeCode::Line && item.TypeId() != TypeCode::GlissandoLine) return;
    const auto& line = static_cast<const Line&>(item);
    // A line can come without a style, and the identifier is read through that pointer next.
    if (!line.GetLineStyle()) return;
    const StyleId& style = line.GetLineStyle()->GetId();
    if (style == StyleIds::LineStaffMutePalm)
        MuteWithPalm(line, state);
    else if (style == StyleIds::LineStaffLetring && IsOpenGuitar(state))
        state.AddPedal(sustainPedal, state.GetTick(line), state.GetLineEnd(line, 0, false));
    else if (style == StyleIds::LineStaffGlissWavy && state.GetKeySwitchType() == Type::TVQFalls)
        PlayFall(line, state);
}

void TVQLineProcessor::MuteWithPalm(const Line& line, StaveSoundState& state) {
    if (!IsGuitar(state)) return;
    // The result is a pair: one action to enter the mute and one to leave it. They are added
    // together or not at all, so a mute is not begun without its way back.
    const auto sound = state.ChooseSwitch(Technique::Mute);
    if (!sound) return;
    state.AddAction(sound->there, state.GetTick(line));
    // Marked as an end, unlike the action at the start, so that the state can tell the two edges
    // apart where lines meet.
    state.AddAction(sound->back, state.GetLineEnd(line, 0, false), StaveSoundState::Edge::End);
}

// A line that ends before its note does leads to no other one.
void TVQLineProcessor::PlayFall(const Line& line, StaveSoundState& state) {
    const NoteRest* const chord = state.FindSoundingChord(line.Position());
    // A line of 128 under a note of 256 is a fall. At 256 it reaches the end of the note and is
    // left as an ordinary glissando.
    if (!chord || line.GetDuration() >= chord->GetDuration()) return;
    // The line is silenced only once the chord has taken the fall; otherwise it would lose its own
    // playback and get nothing in return.
    if (state.PlayChordWith(Technique::Fall, *chord)) state.Silence(line);
}

void TVQSymbolProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    constexpr int falls[] = {MusicSymbol::ShortFall, MusicSymbol::LongFall, MusicSymbol::Fall};
    if (item.TypeId() != TypeCode::SymbolItem || state.GetKeySwitchType() != Type::TVQFalls) return;
    const SymbolList& symbols = state.GetStave().GetMusic().GetHouseStyle().Symbols();
    const Symbol* const symbol = static_cast<const SymbolItem&>(item).GetSymbolDef();
    // Symbols are compared by address: the definition has to be the very entry in this score's
    // house style. A copy with the same look would not match, nor does a null definition.
    if (std::ranges::none_of(falls, [&](int fall) { return symbol == &symbols.At(fall); })) return;
    if (const NoteRest* const chord = state.FindSoundingChord(item.Position()))
        state.PlayChordWith(Technique::Fall, *chord);
}

// The second number of a change is a shift: 46 - 42 takes key 42 up by 4 to 46, the open hi-hat,
// and {69, -1} takes 69 to 68. Rows with {} name no key and give just the shift. The plus has
// separate rows for text and for articulation, since a score can write it either way.
TVQPercussionProcessor::TVQPercussionProcessor()
    : VellomarSoundsPercussionProcessor({
          {.keySwitchType = Type::TVQDrumKit,
           .change = {42, 46 - 42}, // an open hi-hat
           .noteStyle = Note::kCrossHead,
           .articulations = kOpenSign},
          {.keySwitchType = Type::TVQWorldPercussion, .change = {{}, 8}, .text = u"T"},
          {.keySwitchType = Type::TVQWorldPercussion, .change = {{}, 10}, .text = u"B"},
          {.keySwitchType = Type::TVQWorldPercussion,
           .change = {{}, -4},
           .text = u"OS",
           .noteStyle = Note::kCrossHead},
          {.keySwitchType = Type::TVQWorldPercussion, .change = {69, -1}, .text = u"+"},
          {.keySwitchType = Type::TVQWorldPercussion,
           .change = {69, -1},
           .articulations = ChordMark::Plus},
          {.keySwitchType = Type::TVQWorldPercussion, .change = {{}, 4}, .text = u"+"},
          {.keySwitchType = Type::TVQWorldPercussion,
           .change = {{}, 4},
           .articulations = ChordMark::Plus},
          {.keySwitchType = Type::TVQWorldPercussion, .change = {{}, 1}, .text = u"R"},
          {.keySwitchType = Type::TVQWorldPercussion, .change = {{}, 1}, .text = u"RS"},
          {.keySwitchType = Type::TVQWorldPercussion, .change = {{}, 7}, .text = u"slide"},
      }) {}
