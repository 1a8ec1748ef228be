/*
 * Links the connections that a score stores to the outputs of this machine, and gives staves a
 * sound and a channel there. A stave holds a position in the score's connection list;
 * GetConnection turns it into an entry, and FindEquipment turns that into an output, whose device
 * type supplies the patches. AssignBestPatch picks patch and channel by what the other staves on
 * the same connection use, so a stave's connection has to be set before its sound. Loops that
 * assign sounds throughout the score run from the top down, because a lower stave of an instrument
 * copies what the one above has just received.
 */
#include "sounds/midi_connections.h"

#include "score/edit_context.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/drum_channel.h"
#include "score/playback/midi_connection_edits.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <utility>

namespace {

// The type name is kept beside the model so that HasChangedDeviceTypes can tell later whether the
// sounds are still of the kind that they were chosen from.
std::shared_ptr<MIDIConnection> MakeConnection(const MIDIEquipment& output) {
    auto connection = std::make_shared<MIDIConnection>();
    connection->Name = output.model;
    connection->Model = output.model;
    connection->DeviceTypeName = output.GetTypeName();
    return connection;
}

// The one that was made for an output: others can lead there too, while their own are silent.
int FindOwnConnection(const MIDIConnectionList& connections, const MIDIEquipment* output) {
    const auto found = std::ranges::find_if(connections, [&](const auto& connection) {
        return output && connection->Model == output->model;
    });
    // Without a match, and so for a null output too, the result is 0, the entry that
    // MakeDefaultConnections gives to the first audible output if there is one.
    return found == connections.end() ? 0 : static_cast<int>(found - connections.begin());
}

// The first audible output that passes the test wins, in the order of the equipment. The pointer
// still belongs to the list: don't delete it or keep it longer than the list's entry.
template <typename Test>
MIDIEquipment* FindAudible(const EquipmentList& equipment, Test test) {
    const auto found =
        std::find_if(equipment.GetOutputs().begin(), equipment.GetOutputs().end(),
                     [&](const auto& output) { return output->isAudible && test(*output); });
    return found == equipment.GetOutputs().end() ? nullptr : found->get();
}

// The score's connection that a stave uses; null when there is none.
const MIDIConnection* GetConnection(const Music& music, const StaveChannel& channel) {
    const MIDIConnectionList& connections = music.GetPlaybackData().connections;
    if (connections.empty()) return nullptr;
    // A negative position counts as 0 and one past the end as the last: with three connections, -1
    // gives 0 and 7 gives 2. The list can't be empty here, or size() - 1 would wrap round.
    const auto index = static_cast<size_t>(std::max(channel.GetConnection(), 0));
    return connections[std::min(index, connections.size() - 1)].get();
}

// The instrument whose sound a stave has on a device: that of its entry in the catalogue, else the
// one that it is called like. A harp on one stave has the entry of any plain stave. Empty when
// neither is known there.
String FindSoundName(const Stave& stave, const MIDIDeviceType& type) {
    const Instrument* const player = stave.GetInstrument();
    if (!player) return String();
    const DefaultInstrumentList& catalogue = GetDefaultInstruments();
    const String& own = player->GetDefaultInstrumentName();
    const DefaultInstrument* const entry = catalogue.FindByName(own);
    // A name that the catalogue lacks is accepted if the device set lists it. An entry that isn't
    // real is passed over even then, and the full name decides instead.
    if ((!entry || entry->isReal) && type.FindBestSounds(own)) return own;
    const PartSelection score;
    const String name = player->GetNameText(Instrument::FullName, score).GetPlainText(score);
    const DefaultInstrument* const like = catalogue.FindForImportedName(name, false);
    return like && like->isReal && type.FindBestSounds(like->GetName()) ? like->GetName()
                                                                        : String();
}

// Both hands of a piano share its pedal, so they need one channel. False: the stave above is
// another instrument's, or plays on another output.
bool TakeSoundOfStaveAbove(const Music& music, int staveIndex, const EditContext& edit) {
    const Stave& stave = music.GetStaveAt(staveIndex);
    const Instrument* const instrument = stave.GetInstrument();
    if (staveIndex == 0 || !instrument) return false;
    const Stave& above = music.GetStaveAt(staveIndex - 1);
    // Compares the stored positions, not the outputs behind them: -1 and 0 both lead to the first
    // connection but count as different here. Whoever moves a stave has to set its new connection
    // before calling this.
    const bool isOnSameOutput =
        above.GetChannel().GetConnection() == stave.GetChannel().GetConnection();
    if (above.GetInstrument() != instrument || !isOnSameOutput) return false;
    stave.GetChannel().SetMIDIPatch(above.GetChannel().GetMIDIPatch(), edit);
    stave.GetChannel().SetChannelNumber(above.GetChannel().GetChannelNumber(), edit);
    return true;
}

} // namespace

// With outputs A (silent), B and C the list is B, A, C. When none is audible, all stand in their
// own order.
MIDIConnectionList MakeDefaultConnections(const EquipmentList& equipment) {
    MIDIConnectionList connections;
    const MIDIEquipment* const first = equipment.FindFirstAudible();
    if (first) connections.push_back(MakeConnection(*first));
    for (const auto& output : equipment.GetOutputs())
        if (output.get() != first) connections.push_back(MakeConnection(*output));
    return connections;
}

MIDIEquipment* FindEquipment(const MIDIConnection& connection, const EquipmentList& equipment) {
    const auto isCalled = [](const String& model) {
        return [&](const MIDIEquipment& output) { return output.model == model; };
    };
    if (MIDIEquipment* const same = FindAudible(equipment, isCalled(connection.EquipmentName)))
        return same;
    if (MIDIEquipment* const model = FindAudible(equipment, isCalled(connection.Model)))
        return model;
    // Another device with the same type of sounds can play the stored patches as they are, so it
    // is preferred to one that is merely audible.
    MIDIEquipment* const ofType = FindAudible(equipment, [&](const MIDIEquipment& output) {
        return output.GetTypeName() == connection.DeviceTypeName;
    });
    if (ofType) return ofType;
    // Nothing fits by name or type. Of two audible outputs A and B this takes B; with A alone
    // there is no other, and FindDefault decides.
    const MIDIEquipment* const first = equipment.FindFirstAudible();
    MIDIEquipment* const other =
        FindAudible(equipment, [&](const MIDIEquipment& output) { return &output != first; });
    return other ? other : equipment.FindDefault();
}

MIDIEquipment* FindEquipment(const Music& music, const StaveChannel& channel,
                             const EquipmentList& equipment) {
    const MIDIConnection* const connection = GetConnection(music, channel);
    return connection ? FindEquipment(*connection, equipment) : equipment.FindDefault();
}

bool HasChangedDeviceTypes(const Music& music, const EquipmentList& equipment) {
    return std::any_of(music.Staves().begin(), music.Staves().end(), [&](const auto& stave) {
        const MIDIConnection* const connection = GetConnection(music, stave->GetChannel());
        // Without a connection the output is null as well, so the comparison below never reaches
        // through a null connection.
        const MIDIEquipment* const output =
            connection ? FindEquipment(*connection, equipment) : nullptr;
        return output && output->GetTypeName() != connection->DeviceTypeName;
    });
}

// A channel's list gets one patch for each stave, repeats included, so its size is the number of
// staves there. The stave itself is left out by its address, as its present channel must not count
// against it when it chooses anew. Channel numbers index the array directly and have to lie within
// it.
MIDIDeviceType::ChannelUse CountChannelsBeside(const Music& music, const StaveChannel& stave) {
    MIDIDeviceType::ChannelUse use{};
    for (const auto& other : music.Staves()) {
        const StaveChannel& channel = other->GetChannel();
        if (&channel != &stave && channel.GetConnection() == stave.GetConnection())
            use[static_cast<size_t>(channel.GetChannelNumber())].push_back(channel.GetMIDIPatch());
    }
    return use;
}

// Where staves with one sound have channels of their own, they share one, and the other gets free.
static void FreeChannel(Music& music, const StaveChannel& stave, const EditContext& edit) {
    const auto use = CountChannelsBeside(music, stave);
    // True for a channel in use whose staves all have this sound. An empty one has to be ruled out
    // first: its zero matches would equal its zero staves.
    const auto plays = [&](size_t channel, const MIDIPatch& sound) {
        return !use[channel].empty() &&
               std::ranges::count(use[channel], sound) == std::ssize(use[channel]);
    };
    // With piano on channel 0, flute on 1 and piano on 2, the staves on 2 move to 0, and 2 is
    // free. It ends after one such move, since the counts in "use" no longer match the staves
    // then. Without two channels of one sound nothing changes.
    for (size_t last = use.size() - 1; last > 0; --last) {
        if (use[last].empty() || !plays(last, use[last].front())) continue;
        for (size_t first = 0; first < last; ++first) {
            if (!plays(first, use[last].front())) continue;
            for (const auto& other : music.Staves()) {
                StaveChannel& channel = other->GetChannel();
                if (&channel != &stave && channel.GetConnection() == stave.GetConnection() &&
                    channel.GetChannelNumber() == static_cast<int>(last))
                    channel.SetChannelNumber(static_cast<int>(first), edit);
            }
            return;
        }
    }
}

void AssignBestPatch(Music& music, int staveIndex, const MIDIDeviceType& type,
                     const EditContext& edit) {
    Stave& stave = music.GetStaveAt(staveIndex);
    StaveChannel& channel = stave.GetChannel();
    String instrument = FindSoundName(stave, type);
    if (instrument.IsEmpty() && stave.GetInstrument())
        instrument = stave.GetInstrument()->GetDefaultInstrumentName(); // as of any such stave
    // Counts the channels anew on each call, because FreeChannel may have moved other staves in
    // between.
    const auto choose = [&] {
        return type.ChooseBestPatch(instrument, CountChannelsBeside(music, channel));
    };
    std::optional<MIDIDeviceType::Choice> choice = choose();
    const auto sharesSoundAtMost = [&] {
        const auto use = CountChannelsBeside(music, channel);
        const auto& sounds = use[static_cast<size_t>(choice->channel)];
        return std::ranges::count(sounds, choice->patch) == std::ssize(sounds);
    };
    // Even the best channel holds a stave with another sound, so a channel is freed and the choice
    // repeated. If nothing could be freed, it comes out the same. A channel of -1 must not get as
    // far as the index in sharesSoundAtMost.
    if (choice && choice->channel >= 0 && !sharesSoundAtMost()) {
        FreeChannel(music, channel, edit);
        choice = choose();
    }
    // An instrument without best sounds gets the default patch of the set. If there is none
    // either, the stave stays as it was.
    if (!choice && type.GetDefaultPatch())
        choice = {*type.GetDefaultPatch(), type.GetDefaultPatch()->FirstChannel()};
    if (!choice) return;
    channel.SetMIDIPatch(choice->patch, edit);
    // -1 means that the patch fits no channel; the stave then keeps its channel number.
    if (choice->channel >= 0) channel.SetChannelNumber(choice->channel, edit);
}

void AssignBestPatches(Music& music, const std::vector<Stave*>& staves, const EditContext& edit,
                       const EquipmentList& equipment) {
    // A stave copies what the one above has at that moment, so of two staves of one instrument the
    // upper has to come first in the list.
    for (const Stave* const stave : staves) {
        const MIDIEquipment* const output = FindEquipment(music, stave->GetChannel(), equipment);
        const int index = music.GetStaveNumber(*stave);
        if (output && output->type && !TakeSoundOfStaveAbove(music, index, edit))
            AssignBestPatch(music, index, *output->type, edit);
    }
}

void ReassignMIDIConnections(Music& music, ChooseSounds choose, const EditContext& edit,
                             const EquipmentList& equipment) {
    if (equipment.GetOutputs().empty()) return;

    // Kept aside until the end, because GetConnection and FindEquipment must still read the old
    // list for the staves that follow.
    MIDIConnectionList fresh = MakeDefaultConnections(equipment);
    for (int i = 0; i < static_cast<int>(music.Staves().size()); ++i) {
        const Stave& stave = music.GetStaveAt(i);
        StaveChannel& channel = stave.GetChannel();
        // The old entry and its output have to be found before SetConnection overwrites the
        // position that leads to them.
        const MIDIConnection* const old = GetConnection(music, channel);
        const MIDIEquipment* const output = FindEquipment(music, channel, equipment);
        const bool hasOtherSounds = old && output && output->GetTypeName() != old->DeviceTypeName;
        channel.SetConnection(FindOwnConnection(fresh, output), edit);
        if (!hasOtherSounds && choose != ChooseSounds::Everywhere) continue;
        if (!output || !output->type || TakeSoundOfStaveAbove(music, i, edit)) continue;
        // Nobody knows a better sound than the one that it has.
        const bool isUnknown = FindSoundName(stave, *output->type).IsEmpty();
        const bool hasSound = output->type->FindNamedPatch(channel.GetMIDIPatch(),
                                                           channel.GetChannelNumber()) != nullptr;
        // The sound stays only if there is no name to choose by and the set has its program on
        // this channel, be it in another bank.
        if (!isUnknown || !hasSound) AssignBestPatch(music, i, *output->type, edit);
    }
    ClickMIDIData& click = music.GetSystemStave().GetClick();
    click.SetConnection(FindOwnConnection(fresh, equipment.FindDefault()), edit);
    click.SetChannelNumber(kDrumChannel, edit);
    SetMIDIConnections(music.GetPlaybackData().connections, std::move(fresh), edit);
}

// Stores the type of whatever FindEquipment finds now, so HasChangedDeviceTypes answers false as
// long as the equipment stays the same. A connection that finds no output keeps its type.
void AcceptDeviceTypes(Music& music, const EquipmentList& equipment) {
    for (const auto& connection : music.GetPlaybackData().connections)
        if (const MIDIEquipment* const output = FindEquipment(*connection, equipment))
            connection->DeviceTypeName = output->GetTypeName();
}

void SetDefaultConnections(Music& music, const EquipmentList& equipment) {
    music.GetPlaybackData().connections = MakeDefaultConnections(equipment);
    music.GetSystemStave().GetClick().SetConnection(0, EditContext());
}

void AddNewConnections(Music& music, const EquipmentList& equipment) {
    MIDIConnectionList& connections = music.GetPlaybackData().connections;
    for (const auto& output : equipment.GetOutputs()) {
        // By its own name: what stands in for a missing device today may not do so tomorrow.
        const bool isKnown = std::ranges::any_of(connections, [&](const auto& connection) {
            return connection->Model == output->model || connection->EquipmentName == output->model;
        });
        // Added at the end, so positions that staves hold within the list keep their meaning. The
        // list grows during the loop: a second output of the same model finds the entry of the
        // first and adds none.
        if (output->isAudible && !isKnown) connections.push_back(MakeConnection(*output));
    }
}

// The number counts in the list that SetDefaultConnections builds here, not in the one that the
// score had before.
void PreferConnection(Music& music, int connection, const EquipmentList& equipment) {
    SetDefaultConnections(music, equipment);
    MIDIConnectionList& connections = music.GetPlaybackData().connections;
    if (connection <= 0 || connection >= static_cast<int>(connections.size())) return;
    const auto chosen = connections.begin() + connection;
    // Moves one entry to the front and keeps the order of the others: choosing 2 in A, B, C, D
    // gives C, A, B, D.
    std::rotate(connections.begin(), chosen, chosen + 1);
}

void PreferOutput(Music& music, int output, const EquipmentList& equipment) {
    const auto& outputs = equipment.GetOutputs();
    if (output < 0 || output >= static_cast<int>(outputs.size())) return;
    const MIDIEquipment* const chosen = outputs[static_cast<size_t>(output)].get();
    // The place among the outputs differs from that among the connections. With A (silent), B and
    // C, output 0 is A, which stands at 1 in the default list B, A, C; the score then gets A, B,
    // C.
    PreferConnection(music, FindOwnConnection(MakeDefaultConnections(equipment), chosen),
                     equipment);
}

void ConnectNewStaves(Music& music, const EquipmentList& equipment) {
    if (equipment.GetOutputs().empty()) return;
    if (music.GetPlaybackData().connections.empty()) SetDefaultConnections(music, equipment);
    const EditContext edit;
    for (int i = 0; i < music.GetNumStaves(); ++i) {
        StaveChannel& channel = music.GetStaveAt(i).GetChannel();
        if (channel.GetConnection() >= 0) continue;
        // Must come before TakeSoundOfStaveAbove, which compares connections. Staves further down
        // that are still negative aren't counted by CountChannelsBeside, so channels that they
        // haven't chosen yet take no room.
        channel.SetConnection(0, edit);
        if (TakeSoundOfStaveAbove(music, i, edit)) continue;
        const MIDIEquipment* const output = FindEquipment(music, channel, equipment);
        if (output && output->type) AssignBestPatch(music, i, *output->type, edit);
    }
}
