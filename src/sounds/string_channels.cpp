/*
 * Converts lists of MIDI channels to text and back, and loads and stores the channels of a
 * guitar's strings with them. The list runs against the order of the text and counts from 0, so
 * both converters turn the order round and shift by one.
 */
#include "sounds/string_channels.h"

#include "core/text/chars.h"
#include "core/tree/tree_node.h"

#include <memory>

namespace {

constexpr const WChar* kIsUsed = u"UseMIDIChannelToStringNumMap";
constexpr const WChar* kChannels = u"MIDIChannelToStringNumMap";
constexpr int kUsualStrings = 6;

void AppendNumber(String& text, int number) {
    if (text.IsNotEmpty()) text += u',';
    text += String(number);
}

} // namespace

// The list {2, 1, 0} becomes "1,2,3".
String IntListToText(const ChannelList& list) {
    String text;
    for (int i = list.Count() - 1; i >= 0; --i)
        AppendNumber(text, list[i] + 1);
    return text;
}

// A text that begins with a separator begins with the number 0.
void IntListFromText(ChannelList& list, const String& text) {
    list.Clear();
    for (int i = 0; i < text.Length(); ++i) {
        const bool isDigit = IsDigitChar(text.At(i));
        // A number starts at a digit that follows none, and one always starts at position 0. So
        // ",2" reads as 0 and 2, which are stored as {1, -1}.
        const bool isStart = i == 0 || (isDigit && !IsDigitChar(text.At(i - 1)));
        if (isStart) list.InsertAt(0, (isDigit ? text.Mid(i).ToInt() : 0) - 1);
    }
}

int IntListNextValue(const ChannelList& list) {
    return list.IsEmpty() ? 0 : list.Last() + 1;
}

String IntRangeText(int first, int count) {
    String text;
    for (int i = 0; i < count; ++i)
        AppendNumber(text, first + i);
    return text;
}

// Gives the list {5, 4, 3, 2, 1, 0}: channel 5, counted from 0, is found at index 0, the lowest
// string.
StringChannels::StringChannels() {
    IntListFromText(channels, IntRangeText(1, kUsualStrings));
}

void StringChannels::Load(const TreeNode& section) {
    isUsed = section.GetBool(kIsUsed, isUsed);
    // The present list, turned into text, is the fallback, so a missing key leads back to the same
    // list.
    IntListFromText(channels, section.GetString(kChannels, IntListToText(channels)));
}

void StringChannels::Store(TreeNode& section) const {
    section.SetChild(std::make_unique<TreeNode>(kIsUsed, isUsed));
    section.SetChild(std::make_unique<TreeNode>(kChannels, IntListToText(channels)));
}
