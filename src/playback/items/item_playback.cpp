#include "playback/items/item_playback.h"

#include "playback/effects/play_set.h"
#include "playback/items/chord_playback.h"
#include "playback/items/signature_playback.h"
#include "playback/render/midi_renderer.h"
#include "score/note_rest.h"

#include <array>

namespace {

template <typename State>
using Maker = void (*)(const Item&, State&, MIDIRenderer&, PlaySet&);
template <typename State>
using MakerTable = std::array<Maker<State>, TypeCode::EndOfBarItems>;

constexpr MakerTable<StavePlayState> kStaveItems = [] {
    MakerTable<StavePlayState> table{};
    table[TypeCode::KeySignature] = MakeKeySignatureEffect;
    table[TypeCode::NoteRest] = MakeChordEvents;
    return table;
}();

constexpr MakerTable<MeterPlayState> kSystemItems = [] {
    MakerTable<MeterPlayState> table{};
    table[TypeCode::TimeSignature] = MakeTimeSignatureEffect;
    return table;
}();

template <typename State>
void Make(const MakerTable<State>& table, const Item& item, State& state, MIDIRenderer& renderer,
          PlaySet& effects) {
    if (const auto make = table[item.TypeId()]) make(item, state, renderer, effects);
}

bool IsBetween(int position, const PlayedSpan& span) {
    return span.start <= position && (position < span.end || span.end == kBarEnd);
}

} // namespace

bool IsInPlayRange(const Item& item, const StavePlayState& state, const MIDIRenderer& renderer,
                   const PlayedSpan& span) {
    if (item.TypeId() == TypeCode::NoteRest && item.Position() > 0) {
        const auto& noteRest = static_cast<const NoteRest&>(item);
        if (noteRest.IsGraceNote())
            return IsBetween(
                GraceNoteStart(item.Position(), item.GetDx(PartSelection()), state, renderer),
                span);
    }
    return IsBetween(item.Position(), span);
}

bool IsInPlayRange(const Item& item, const MeterPlayState&, const MIDIRenderer&,
                   const PlayedSpan& span) {
    return IsBetween(item.Position(), span);
}

void MakePlaybackEvents(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects) {
    Make(kStaveItems, item, state, renderer, effects);
}

void MakePlaybackEvents(const Item& item, MeterPlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects) {
    Make(kSystemItems, item, state, renderer, effects);
}
