#pragma once

#include "score/playback/midi_patch.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <utility>

class MIDIDeviceType;
class PitchMap;

// A notehead on a percussion stave: the position of its style in the score's note styles, and its
// place from the bottom up.
using PercussionNote = std::pair<int, int>;

// The key that plays each notehead with a device's sound; the first sound of a place counts.
// Without a device none does.
std::map<PercussionNote, uint8_t> BuildPercussionPlayMap(const PitchMap& sounds,
                                                         const MIDIDeviceType* type,
                                                         const MIDIPatch& patch, int channel);
// What a key stands for.
std::map<uint8_t, PercussionNote> BuildPercussionInputMap(const PitchMap& sounds,
                                                          const MIDIDeviceType* type,
                                                          const MIDIPatch& patch, int channel);

// For those who play what they read: the key of the pitch that a drum is written at plays it.
// Others are kNoDrum.
constexpr uint8_t kNoDrum = 255;
std::array<uint8_t, 128> BuildPercussionThruMap(const PitchMap& sounds, const MIDIDeviceType* type,
                                                const MIDIPatch& patch, int channel);
