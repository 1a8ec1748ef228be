/*
 * Sends each item of a bar to the function that turns it into playback effects, and answers
 * questions about items that decide whether they matter. There are two tables indexed by type, one
 * for items on staves and one for those of the whole system. The type of the state that is passed
 * in chooses between them. The tests for range, traces and tempo work on the item alone or with
 * its bar, and make no effects.
 */
#include "playback/items/item_playback.h"

#include "playback/effects/play_set.h"
#include "playback/items/arpeggio_playback.h"
#include "playback/items/chord_playback.h"
#include "playback/items/line_playback.h"
#include "playback/items/ornament_playback.h"
#include "playback/items/signature_playback.h"
#include "playback/items/text_playback.h"
#include "playback/render/midi_renderer.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/repeated_bar.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave_base.h"
#include "score/text/text_item.h"

#include <array>

namespace {

template <typename State>
using Maker = void (*)(const Item&, State&, MIDIRenderer&, PlaySet&);
// One entry for each type below EndOfBarItems; a type id from there on would lie outside the
// array.
template <typename State>
using MakerTable = std::array<Maker<State>, TypeCode::EndOfBarItems>;

constexpr MakerTable<StavePlayState> kStaveItems = [] {
    // The braces set all entries to null, and a type that gets no maker below is passed over in
    // Make.
    MakerTable<StavePlayState> table{};
    table[TypeCode::KeySignature] = MakeKeySignatureEffect;
    table[TypeCode::ArpeggioLine] = MakeArpeggioEffect;
    table[TypeCode::CrescendoLine] = MakeHairpinEffect;
    table[TypeCode::DiminuendoLine] = MakeHairpinEffect;
    table[TypeCode::GlissandoLine] = MakeGlissandoEffect;
    table[TypeCode::OctavaLine] = MakeTransposeEffect;
    table[TypeCode::PedalLine] = MakePedalEffect;
    table[TypeCode::Slur] = MakeSlurEffect;
    table[TypeCode::Trill] = MakeTrillEffect;
    table[TypeCode::LyricItem] = MakeLyricEffect;
    table[TypeCode::HighLight] = MakeTransposeEffect;
    table[TypeCode::SymbolItem] = MakeOrnamentEffect;
    table[TypeCode::Text] = MakeTextEffects;
    table[TypeCode::StaveTypeChange] = FollowStaveType;
    table[TypeCode::BarRest] = FollowBarRest;
    table[TypeCode::NoteRest] = MakeChordEvents;
    return table;
}();

constexpr MakerTable<MeterPlayState> kSystemItems = [] {
    MakerTable<MeterPlayState> table{};
    table[TypeCode::TimeSignature] = MakeTimeSignatureEffect;
    table[TypeCode::RitardLine] = MakeTempoRampEffect;
    table[TypeCode::SystemTextItem] = MakeSystemTextEffects;
    return table;
}();

template <typename State>
void Make(const MakerTable<State>& table, const Item& item, State& state, MIDIRenderer& renderer,
          PlaySet& effects) {
    if (const auto make = table[item.TypeId()]) make(item, state, renderer, effects);
}

} // namespace

bool IsInPlayRange(const Item& item, const StavePlayState& state, const MIDIRenderer& renderer,
                   const PerformanceOrderEntry& span) {
    // A grace note counts from when it sounds, not from where it is written: one at 256 that
    // starts at 240 is in range if the span covers 240. At position 0 it would sound before the
    // bar begins, so its written position is used.
    if (IsGraceNote(item) && item.Position() > 0)
        return span.Covers(GraceNoteStart(item.Position(), item.GetDx(PartSelection()),
                                          FirstVoice(item.Voices()), state, renderer));
    return span.Covers(item.Position());
}

// The system's items have no grace notes to look up, so state and renderer go unused; the
// parameters match those of the overload for staves.
bool IsInPlayRange(const Item& item, const MeterPlayState&, const MIDIRenderer&,
                   const PerformanceOrderEntry& span) {
    return span.Covers(item.Position());
}

void MakePlaybackEvents(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects) {
    Make(kStaveItems, item, state, renderer, effects);
}

void MakePlaybackEvents(const Item& item, MeterPlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects) {
    Make(kSystemItems, item, state, renderer, effects);
}

// Tells which items can still matter after their bar, so that they can't be ignored when playback
// begins later. Some types count wherever they stand, while the lines of the second group count if
// they are still in force at the bar's end.
bool LeavesTraces(const Item& item, const Bar& bar) {
    switch (item.TypeId()) {
    case TypeCode::CrescendoLine:
    case TypeCode::DiminuendoLine:
    case TypeCode::StaveTypeChange:
    case TypeCode::SymbolItem: // drums have their snares on or off
    case TypeCode::Text:
    case TypeCode::Transposition:
        return true;
    case TypeCode::OctavaLine:
    case TypeCode::PedalLine:
    case TypeCode::Slur:
    case TypeCode::Trill:
        return item.ChangesDrawState(static_cast<int16_t>(bar.GetLength())); // it runs on
    default:
        return false;
    }
}

// This has to agree with what the makers do: the pause type of a bar rest is what FollowBarRest
// reads, and PauseLength is what MakeChordEvents turns into a tempo pulse. A new source of pauses
// there needs a case here.
bool ChangesTempo(const Item& item, const Bar& bar) {
    if (item.TypeId() == TypeCode::Text) return item.ChangesPlayback();
    if (item.TypeId() == TypeCode::BarRest) // a repeat can have fermatas
        return bar.GetSpacing().GetPauseType() > 0 || FindRepeatedBar(bar);
    const auto* chord = As<NoteRest>(item);
    if (!chord) return false;
    const uint16_t signs = chord->Artic();
    if (signs == 0) return false;
    const Music& music = bar.GetStave().GetMusic();
    const auto& marks = music.GetPlaybackData().options.Articulations();
    for (size_t i = 0; i < marks.size(); ++i)
        if (signs >> i & 1 && marks[i].PauseLength > 0) return true;
    return false;
}
