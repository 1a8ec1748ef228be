/*
 * Plays the symbols for trills, turns and mordents, and finds the breath marks behind a chord.
 * MakeOrnamentEffect recognises a symbol by its definition in the house style, looks for the chord
 * it belongs to with FindOwnChord, and adds either a trill over the whole sounding length or a
 * short row of steps from the tables. FindBreathAfter uses the same chord search but adds no
 * effect: it only answers with a time.
 */
#include "playback/items/ornament_playback.h"

#include "playback/effects/ornament_effect.h"
#include "playback/effects/play_set.h"
#include "playback/effects/trill_effect.h"
#include "playback/render/midi_renderer.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/trill_line.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/symbols/symbol_item.h"

#include <algorithm>
#include <iterator>

namespace {

// A trill symbol has no speed of its own, so it goes as fast as a trill line by default.
constexpr double kTrillStep = 1.0 / TrillLine::kDefaultSpeed; // seconds
// Seconds for one step: the three of a mordent come to 0.24, the seven of kShakeWithTurn to 0.56.
constexpr double kOrnamentStep = 0.08;

// In these rows 0 is the written note, 1 its upper and -1 its lower neighbour in the scale. Each
// row ends on 0, so the ornament comes back to its note.
constexpr int8_t kUpperMordent[] = {0, 1, 0};
constexpr int8_t kMordent[] = {0, -1, 0};
constexpr int8_t kTurn[] = {1, 0, -1, 0};
constexpr int8_t kInvertedTurn[] = {-1, 0, 1, 0};
constexpr int8_t kLongUpperMordent[] = {0, 1, 0, 1, 0};
constexpr int8_t kLongMordent[] = {0, -1, 0, -1, 0};
constexpr int8_t kFromBelow[] = {-1, 0, 1, 0, 1, 0};
constexpr int8_t kFromAbove[] = {1, 0, -1, 0, 1, 0};
constexpr int8_t kShakeWithTurn[] = {0, 1, 0, 1, 0, -1, 0};

struct Ornament {
    int symbol;
    // Views one of the arrays above, which last as long as the program.
    std::span<const int8_t> steps;
    bool isTurn = false; // can stand behind its note
};
// Go by the rows, not by the names: InvertedMordent touches the upper neighbour and Mordent the
// lower. Several symbols share a row. Apart from the trill, a symbol that is not listed here stays
// silent.
constexpr Ornament kOrnaments[] = {
    {MusicSymbol::SlashedTurn, kInvertedTurn, true},
    {MusicSymbol::InvertedMordent, kUpperMordent},
    {MusicSymbol::Mordent, kMordent},
    {MusicSymbol::InvertedTurn, kInvertedTurn, true},
    {MusicSymbol::Turn, kTurn, true},
    {MusicSymbol::TurnWithBar, kInvertedTurn, true},
    {MusicSymbol::LongInvertedMordent, kLongUpperMordent},
    {MusicSymbol::LongMordent, kLongMordent},
    {MusicSymbol::MordentFromBelow, kFromBelow},
    {MusicSymbol::MordentFromAbove, kFromAbove},
    {MusicSymbol::RisingMordent, kShakeWithTurn},
    {MusicSymbol::FallingMordent, kLongUpperMordent},
    {MusicSymbol::MordentWithStroke, kShakeWithTurn},
};

// Behind a note; in seconds.
struct Breath {
    int symbol;
    double length;
};
constexpr Breath kBreaths[] = {{MusicSymbol::Comma, 0.2},
                               {MusicSymbol::BreathMark, 0.2},
                               {MusicSymbol::Caesura, 0.4},
                               {MusicSymbol::CurvedCaesura, 0.4}};

// The chord that a sign stands at: of several voices the highest, or the lowest for signs below.
const NoteRest* FindOwnChord(const Item& sign) {
    // A sign at height 0 counts as above. MakeOrnamentEffect makes the same test to choose the
    // note, and the two must agree.
    const bool isAbove = sign.GetDy(PartSelection()) >= 0;
    const auto getHeight = [&](const NoteRest& chord) {
        // Negated so that one comparison serves both sides: of bottom notes 60 and 55, -55 is the
        // greater, and the lower note wins.
        return isAbove ? chord.GetTopNote().Chrom2() : -chord.GetBottomNote().Chrom2();
    };
    const NoteRest* own = nullptr;
    for (const Item* const item : sign.GetBar()->Items()) {
        const auto* chord = As<NoteRest>(item);
        if (item->Position() != sign.Position() || !chord || !item->SharesVoice(sign.Voices()))
            continue;
        // Rests have no note to adorn, and a grace note can share the position of the chord that
        // is meant.
        if (!chord->HasNotes() || chord->IsGraceNote()) continue;
        // At equal height the chord that comes first in the bar stays.
        if (!own || getHeight(*chord) > getHeight(*own)) own = chord;
    }
    return own;
}

// With what is tied to it.
int GetSoundingLength(const NoteRest& chord) {
    const std::vector<NoteRest*> held = FindHeldChords(chord);
    const NoteRest& last = held.empty() ? chord : *held.back();
    const Bar& bar = *last.GetBar();
    // The last tied chord can be in a later bar, so its end is counted from that bar's start. A
    // chord at 768, tied to one that ends 256 into a bar starting at 1024, sounds for 1024 + 256 -
    // 768 = 512.
    return bar.GetStartPosition() + bar.GetNoteRestEnd(last) - chord.GetStart();
}

const Ornament* FindOrnament(const Symbol* symbol, const SymbolList& symbols) {
    // Definitions are compared by address, so the symbol must come from this very list to be
    // found.
    const auto found = std::ranges::find_if(
        kOrnaments, [&](const Ornament& each) { return &symbols.At(each.symbol) == symbol; });
    return found == std::end(kOrnaments) ? nullptr : found;
}

} // namespace

void MakeOrnamentEffect(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects) {
    const auto& symbol = static_cast<const SymbolItem&>(item);
    const SymbolList& symbols = renderer.GetMusic().GetHouseStyle().Symbols();
    const bool isTrill = symbol.GetSymbolDef() == &symbols.At(MusicSymbol::Trill);
    const Ornament* const ornament = FindOrnament(symbol.GetSymbolDef(), symbols);
    if (!isTrill && !ornament) return;
    const NoteRest* const chord = FindOwnChord(item);
    if (!chord) return;
    const Stave& stave = state.GetStave();
    const int bar = item.GetBar()->GetIndex();
    const StaveType* const type = stave.GetStaveTypeAt(bar, item.Position(), PartSelection());
    // A trill line repeats its note on a percussion stave; a symbol adds nothing there.
    if (type && type->Category == StaveType::Percussion) return;

    const int position = state.GetTime().position;
    if (isTrill) {
        effects.Add<TrillEffect>(GetSoundingLength(*chord),
                                 TrillEffect::Values{.voices = chord->Voices(),
                                                     .step = renderer.ToTicks(kTrillStep, position),
                                                     .interval = GetStepAbove(*chord)});
        return;
    }
    // Three quarters of a space. A turn further to the right than that is played at the end of its
    // note; the other ornaments ignore the offset.
    constexpr int behindNote = 24; // 1/32 spaces
    const bool isOfTopNote = item.GetDy(PartSelection()) >= 0;
    const Note& note = isOfTopNote ? chord->GetTopNote() : chord->GetBottomNote();
    const StaveState& scale = GetStateWhereShown(*chord, PartSelection(), StavesInForce::All);
    // Both distances are measured from the written note to its neighbours in the scale in force at
    // the chord, so key and accidentals shape the ornament. For an E in C major, the way up to F
    // is half as long as the way down to D.
    effects.Add<OrnamentEffect>(OrnamentEffect::Values{
        .voices = chord->Voices(),
        .steps = ornament->steps,
        .stepLength = renderer.ToTicks(kOrnamentStep, position),
        .above = scale.PitchInForce(note.Diat() + 1) - note.Chrom2(),
        .below = note.Chrom2() - scale.PitchInForce(note.Diat() - 1),
        .isOfTopNote = isOfTopNote,
        .isAtEnd = ornament->isTurn && item.GetDx(PartSelection()) > behindNote});
}

double FindBreathAfter(const NoteRest& chord, const MIDIRenderer& renderer) {
    const Bar& bar = *chord.GetBar();
    const int end = bar.GetNoteRestEnd(chord);
    const SymbolList& symbols = renderer.GetMusic().GetHouseStyle().Symbols();
    for (const Item* const item : bar.Items()) {
        // Relies on the bar's items being in order of position. Only marks from the chord's start
        // up to, but not at, its end are looked at.
        if (item->Position() >= end) break;
        if (item->Position() < chord.Position() || item->TypeId() != TypeCode::SymbolItem) continue;
        // A mark that is not played on this pass through a repeat takes no time from the chord.
        if (!item->PlaysOnPass(renderer.GetSpan().pass)) continue;
        const Symbol* const symbol = static_cast<const SymbolItem*>(item)->GetSymbolDef();
        const auto* const breath = std::ranges::find_if(
            kBreaths, [&](const Breath& each) { return &symbols.At(each.symbol) == symbol; });
        if (breath == std::end(kBreaths)) continue;
        const NoteRest* const last = FindOwnChord(*item);
        // The mark may belong to another voice. With a minim over two crotchets, a mark at the
        // second crotchet shortens the minim too, as both end together; one at the first crotchet
        // does not.
        if (last && bar.GetNoteRestEnd(*last) == end) return breath->length;
    }
    return 0;
}
