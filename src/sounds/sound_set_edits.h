#pragma once

#include "sounds/midi_device_type.h"

// Edits of a sound set that touch several of its lists.

// With everything that is stored of it.
MIDIDeviceType CopySoundSet(const MIDIDeviceType& set);

// Whether another sound of the set cannot be told from this one on one of its channels.
bool HasCollision(const MIDIDeviceType& set, const MIDINamedPatch& sound, size_t place);
// Gives a new sound the next bank and program that are free on all its channels. False when none
// are.
bool MoveToFreeProgram(const MIDIDeviceType& set, MIDINamedPatch& sound);

void DeleteSound(MIDIDeviceType& set, size_t place);

constexpr int kNoGroup = -1;
// A sound is in one group at the most.
int FindGroupOf(const MIDIDeviceType& set, const MIDINamedPatch& sound);
void MoveToGroup(MIDIDeviceType& set, const MIDINamedPatch& sound, int group);
