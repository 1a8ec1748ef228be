/*
 * Gives a mixer one way to read and change how staves and the click sound. GetMixChannel finds the
 * channel behind an index, kClickStave standing for the click, and the mute, solo and link
 * functions go through it. The state itself stays in the score, and changes to it take the
 * caller's EditContext. The two pan functions at the end only convert numbers.
 */
#include "playback/player/stave_mix.h"

#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kFullPan = 100;
constexpr double kFullController = 127;

} // namespace

StaveChannel& GetMixChannel(const Music& music, int staveIndex) {
    if (staveIndex == kClickStave) return music.GetSystemStave().GetClick();
    return music.GetStaveAt(staveIndex).GetChannel();
}

// The click has a plain muted flag, so it is never reported as half muted.
MuteMode GetMixMute(const Music& music, int staveIndex) {
    if (staveIndex != kClickStave) return GetMixChannel(music, staveIndex).GetMuteMode();
    return music.GetSystemStave().GetClick().IsMuted() ? MuteMode::Muted : MuteMode::Sounds;
}

// A channel with its own solo is never silenced, so several can be solo at once. A solo click
// silences the staves too.
bool IsSilencedBySolo(const Music& music, const StaveChannel& channel) {
    if (channel.IsSolo()) return false;
    return music.GetSystemStave().GetClick().IsSolo() ||
           std::ranges::any_of(music.Staves(),
                               [](const auto& stave) { return stave->GetChannel().IsSolo(); });
}

void PressSolo(const Music& music, int staveIndex, const EditContext& edit) {
    StaveChannel& channel = GetMixChannel(music, staveIndex);
    channel.SetSolo(!channel.IsSolo(), edit);
    // Turning solo off leaves the mute state alone; turning it on also unmutes, or the solo
    // channel could stay silent.
    if (!channel.IsSolo()) return;
    if (staveIndex == kClickStave)
        music.GetSystemStave().GetClick().SetMuted(false, edit);
    else
        channel.SetMuteMode(MuteMode::Sounds, edit);
}

void PressMute(const Music& music, int staveIndex, const EditContext& edit) {
    StaveChannel& channel = GetMixChannel(music, staveIndex);
    if (staveIndex == kClickStave) {
        ClickMIDIData& click = music.GetSystemStave().GetClick();
        click.SetMuted(!click.IsMuted(), edit);
        channel.SetSolo(false, edit);
    } else if (channel.IsSolo()) {
        // Solo is on here, so this only switches it off: the first press ends the solo, and the
        // next one can change the mute mode.
        PressSolo(music, staveIndex, edit);
    } else if (!IsSilencedBySolo(music, channel)) {
        // Indexed by the number of the present mode, so the table depends on the order of the
        // values in MuteMode.
        constexpr MuteMode next[] = {MuteMode::HalfMuted, MuteMode::Muted, MuteMode::Sounds};
        channel.SetMuteMode(next[static_cast<int>(channel.GetMuteMode())], edit);
    }
}

std::vector<int> GetLinkedStaves(const Music& music, int staveIndex) {
    std::vector<int> linked;
    const StaveChannel& channel = GetMixChannel(music, staveIndex);
    // A negative connection links to nothing, even if others have the same number.
    if (channel.GetConnection() < 0) return linked;
    // Starts at the click, which can be linked like a stave.
    for (int i = kClickStave; i < music.GetNumStaves(); ++i) {
        const StaveChannel& other = GetMixChannel(music, i);
        if (i != staveIndex && other.GetConnection() == channel.GetConnection() &&
            other.GetChannelNumber() == channel.GetChannelNumber())
            linked.push_back(i);
    }
    return linked;
}

int GetMixValue(const StaveChannel& channel, MixValue what) {
    switch (what) {
    case MixValue::Volume:
        return channel.GetVolume();
    case MixValue::Pan:
        return channel.GetPan();
    case MixValue::Distance:
        return channel.GetDistance();
    case MixValue::Channel:
        return channel.GetChannelNumber();
    case MixValue::Program:
        return channel.GetMIDIPatch().program;
    case MixValue::BankHigh:
        return channel.GetMIDIPatch().bankHigh;
    case MixValue::BankLow:
        return channel.GetMIDIPatch().bankLow;
    }
    return 0;
}

void SetMixValue(StaveChannel& channel, MixValue what, int value, const EditContext& edit) {
    const auto byte = static_cast<uint8_t>(value);
    // Changed as a whole copy, so that setting one part keeps the other two. Values for it are cut
    // to a byte: 256 becomes 0.
    MIDIPatch patch = channel.GetMIDIPatch();
    switch (what) {
    case MixValue::Volume:
        return channel.SetVolume(value, edit);
    case MixValue::Pan:
        return channel.SetPan(value, edit);
    case MixValue::Distance:
        return channel.SetDistance(value, edit);
    case MixValue::Channel:
        return channel.SetChannelNumber(value, edit);
    case MixValue::Program:
        patch.program = byte;
        break;
    case MixValue::BankHigh:
        patch.bankHigh = byte;
        break;
    case MixValue::BankLow:
        patch.bankLow = byte;
        break;
    }
    channel.SetMIDIPatch(patch, edit);
}

// Maps -100 to 100 onto 0 to 127: the middle, 0, gives 63.5 and is rounded to 64.
int PanToController(int pan) {
    const double value = (pan + kFullPan) * kFullController / (2 * kFullPan);
    return std::clamp(static_cast<int>(std::round(value)), 0, static_cast<int>(kFullController));
}

// There are fewer controller values than pans, so a round trip can shift a pan slightly: 0 becomes
// 64, which comes back as 1.
int ControllerToPan(int value) {
    const double pan = value * (2 * kFullPan) / kFullController - kFullPan;
    return std::clamp(static_cast<int>(std::round(pan)), -kFullPan, kFullPan);
}
