#pragma once

#include "exchange/midi/channel_info.h"

#include <optional>

// Many files keep the hands of a pianist on two tracks or channels. Answers what both are together,
// or nothing when they are two players. Tracks without names say little: they are hands when the
// file holds no others.
std::optional<ChannelInfo> JoinHands(const ChannelInfo& first, const ChannelInfo& second,
                                     bool areAlone);
