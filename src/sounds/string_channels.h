#pragma once

#include "core/containers/value_list.h"
#include "core/text/utf16_string.h"

#include <cstdint>

class TreeNode;

// Channels of MIDI as they are stored: the last first, and from 0. Their text names the first one
// first, and counts from 1: "1,2,3".
using ChannelList = TVAList<int32_t>;

String IntListToText(const ChannelList& list);
void IntListFromText(ChannelList& list, const String& text); // anything but digits separates
int IntListNextValue(const ChannelList& list);               // the first in the text; 0: none
String IntRangeText(int first, int count);                   // "3,4,5"

// For MIDI guitars, which send every string on a channel of its own.
struct StringChannels {
    StringChannels();

    // The string that a channel sends: 0 is the lowest, -1 none.
    int FindString(int channel) const { return isUsed ? channels.Find(channel) : -1; }

    void Load(const TreeNode& section); // what is missing keeps its value
    void Store(TreeNode& section) const;

    bool isUsed = false;
    ChannelList channels;

    bool operator==(const StringChannels&) const = default;
};
