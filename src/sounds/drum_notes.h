#pragma once

#include "core/text/utf16_string.h"

#include <cstdint>
#include <optional>
#include <vector>

class TreeNode;

// A sound of a drum kit and the key that plays it, from 0 to 127.
struct DrumNote {
    String name;
    uint8_t key;
};

// The drum sounds that any device is taken to have, in the order of their keys. Sounds of devices
// that differ have names of their own (MIDINamedPatch).
const std::vector<DrumNote>& GetDefaultDrumNotes();
void LoadDefaultDrumNotes(const TreeNode* root);

std::optional<uint8_t> FindDrumKey(const std::vector<DrumNote>& notes, const String& name);
String FindDrumName(const std::vector<DrumNote>& notes, int key); // empty when there is none
