/*
 * Gives the player of the clicked stave another instrument from a place on and, when the target
 * has an end, gives the earlier instrument back there. A change at the start of the piece also
 * numbers the players again and assigns patches to the player's staves.
 */
#include "dialogs/instruments/instrument_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/edit_context.h"
#include "score/edits/instrument_change.h"
#include "score/instruments/instrument.h"
#include "score/instruments/player_numbers.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "sounds/midi_connections.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::None, Texts::InstrumentChange,
                                           Texts::ClickToChangeInstrument, Texts::ChangeInstrument,
                                           Snap::Clef};

InstrumentTool::InstrumentTool(const PartSelection& part, ToolOwner& owner,
                               const DefaultInstrument& instrument)
    : PlacingTool(part, owner, nullptr, kTraits), instrument_(instrument) {}

PlacingTool::Placed InstrumentTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    StaveBase& clicked = GetStave(target);
    // Must come before the cast below, which is valid only for a Stave.
    if (clicked.IsSystemStave()) return {};
    Music& music = target.score.GetMusic();
    auto& stave = static_cast<Stave&>(clicked);
    const Instrument* const player = stave.GetInstrument();
    if (!player) return {};
    const std::optional<BarPlace> end = GetPlaceBehindBars(target);
    // Read before the change, since a later look could find the new instrument there.
    const DefaultInstrument* const before = end ? FindInstrumentAt(stave, *end) : nullptr;
    const BarPlace place = GetPlaceAfterNote(target, edit);

    // Whatever the player takes is the same in the score and in all parts.
    const EditContext inAll(PartSelection(), edit);
    // The names are taken before the change too, because NumberPlayers gets them as they were.
    const PlayerNames names = GetPlayerNames(music);
    ChangeInstrument(music, stave, place, instrument_, inAll);
    if (before) ChangeInstrument(music, stave, *end, *before, inAll);
    // A change later in the piece leaves numbers and patches alone.
    if (!IsStartOfPiece(place)) return {};
    NumberPlayers(music, names, inAll);
    // Covers each stave of the player, not just the clicked one; a stave whose equipment is not
    // found or has no type keeps its patch.
    for (const Stave* const each : player->GetStaves()) {
        const MIDIEquipment* const output = FindEquipment(music, each->GetChannel());
        if (output && output->type)
            AssignBestPatch(music, music.GetStaveNumber(*each), *output->type, inAll);
    }
    return {};
}
