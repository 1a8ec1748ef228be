#pragma once

#include <cstdint>
#include <vector>

class EditContext;
class Music;
class StaveChannel;
enum class MuteMode : uint8_t;

// What the buttons and faders of the mixer do to a score. The system stave stands for the click.

constexpr int kClickStave = -1;
StaveChannel& GetMixChannel(const Music& music, int staveIndex);

MuteMode GetMixMute(const Music& music, int staveIndex);

// While one plays solo, the others are silent.
bool IsSilencedBySolo(const Music& music, const StaveChannel& channel);
void PressSolo(const Music& music, int staveIndex, const EditContext& edit);
void PressMute(const Music& music, int staveIndex, const EditContext& edit);

// Those that share its output and channel: a device cannot tell them apart.
std::vector<int> GetLinkedStaves(const Music& music, int staveIndex);

enum class MixValue { Volume, Pan, Distance, Channel, Program, BankHigh, BankLow };
int GetMixValue(const StaveChannel& channel, MixValue what);
void SetMixValue(StaveChannel& channel, MixValue what, int value, const EditContext& edit);

// Between -100 to 100 and the 0 to 127 of devices.
int PanToController(int pan);
int ControllerToPan(int value);
