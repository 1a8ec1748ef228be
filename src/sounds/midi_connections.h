#pragma once

#include "score/playback/midi_connection.h"
#include "sounds/midi_device_type.h"
#include "sounds/midi_equipment.h"

class EditContext;
class Music;
class Stave;
class StaveChannel;

// How the outputs that a score names meet those of this machine. A score stores the position of a
// stave's connection; which equipment stands for it is found anew whenever it is asked, so nothing
// goes stale when devices come and go.

// One for every output, the first audible one in front.
MIDIConnectionList MakeDefaultConnections(const EquipmentList& equipment);

// By name, then by the kind of its sounds, else any that can be heard. Null without equipment.
MIDIEquipment* FindEquipment(const MIDIConnection& connection, const EquipmentList& equipment);
// Of a stave or the click. Those without a connection use the score's first.
MIDIEquipment* FindEquipment(const Music& music, const StaveChannel& channel,
                             const EquipmentList& equipment = GetEquipment());

// Whether staves play through equipment whose sounds are others than those they were chosen from.
bool HasChangedDeviceTypes(const Music& music, const EquipmentList& equipment = GetEquipment());

// Moves every stave to a connection of the equipment that is here now, and chooses its sound anew
// where the sounds are others, or everywhere.
enum class ChooseSounds { WhereNeeded, Everywhere };
void ReassignMIDIConnections(Music& music, ChooseSounds choose, const EditContext& edit,
                             const EquipmentList& equipment = GetEquipment());

// The sounds stay as they are, whatever plays them now: nobody is to ask again. Without undo.
void AcceptDeviceTypes(Music& music, const EquipmentList& equipment = GetEquipment());

// Without undo, for a score that is being made.
void SetDefaultConnections(Music& music, const EquipmentList& equipment = GetEquipment());

// For outputs that are heard and that the score doesn't know, so that its staves can have them.
// Without undo: it changes nothing that sounds.
void AddNewConnections(Music& music, const EquipmentList& equipment = GetEquipment());

// Staves of a new score play on its first connection: this one becomes it. Without undo.
void PreferConnection(Music& music, int connection,
                      const EquipmentList& equipment = GetEquipment());
// That to an output, by its place among all.
void PreferOutput(Music& music, int output, const EquipmentList& equipment = GetEquipment());

// Gives every stave that has no connection yet the first one and its instrument's sound there.
// Without undo: it belongs to the making of the staves.
void ConnectNewStaves(Music& music, const EquipmentList& equipment = GetEquipment());

// How many other staves play on each channel of the output that a stave has.
MIDIDeviceType::ChannelUse CountChannelsBeside(const Music& music, const StaveChannel& stave);

// Gives a stave the sound that suits its instrument best, on the channel that it shares with the
// fewest others.
void AssignBestPatch(Music& music, int staveIndex, const MIDIDeviceType& type,
                     const EditContext& edit);
// Of the output that each of them plays on.
void AssignBestPatches(Music& music, const std::vector<Stave*>& staves, const EditContext& edit,
                       const EquipmentList& equipment = GetEquipment());
