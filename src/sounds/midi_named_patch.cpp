/*
 * Turns a sound of a device's set into a tree node and back. The constructor reads the label with
 * ReadPatch and also accepts older names of the switches; Write is its counterpart, leaves out
 * what equals the defaults and uses the newer names. Both must be given the same countsFrom0, or
 * the programs shift by one. Drum keys are looked up in the sound's own notes first and then in
 * the default ones.
 */
#include "sounds/midi_named_patch.h"

#include "core/tree/tree_node.h"
#include "sounds/midi_device_type.h"

#include <algorithm>
#include <bit>
#include <iterator>

namespace {

// In the order of KeySwitchType.
constexpr const WChar* kKeySwitchNames[] = {
    u"None",
    u"GPOOpenOrMute",
    u"GPOHarp",
    u"GPOHarpsichord",
    u"GPOUpOrDownBow",
    u"GPOEnsembleStrings",
    u"GPOEnsembleBasses",
    u"GPOSoloStrings",
    u"GPOFlute",
    u"GPOPercussion",
    u"GPOPercussionSnare",
    u"GPOPercussionDamped",
    u"GPOPercussionDampedNoRolls",
    u"GPOPercussionCombo",
    u"TVQMotor",
    u"TVQFalls",
    u"TVQSpiccatoAndPizzHigh",
    u"TVQSpiccatoAndPizzLow",
    u"TVQMute",
    u"TVQSlapOrPalmMute",
    u"TVQUpPick",
    u"TVQPalmMute",
    u"TVQPalmMuteAndCombiEffects",
    u"TVQMutesHarmonicsAndCombiEffects",
    u"TVQPalmMuteAndFingerable",
    u"TVQPlainGuitar",
    u"TVQPlainGuitarMuted",
    u"TVQPlainGuitarAndCombiEffects",
    u"TVQPlainGuitarMutedAndCombiEffects",
    u"TVQDrumKit",
    u"TVQWorldPercussion",
};
// FindType turns a row's index into the enum value, and Write does the reverse. This catches a
// missing row but not two that are swapped.
static_assert(std::size(kKeySwitchNames) == static_cast<size_t>(KeySwitchType::Count));

constexpr const WChar* kVolumeNames[] = {u"Velocity", u"ModWheel", u"ModWheelExceptPizz",
                                         u"VelocityExceptRolls"};
static_assert(std::size(kVolumeNames) == static_cast<size_t>(VolumeType::Count));

template <typename Type, size_t N>
Type FindType(const WChar* const (&names)[N], const String& name) {
    const auto found =
        std::find_if(names, names + N, [&](const WChar* row) { return name == row; });
    // An unknown or empty name gives the value 0, which is the first row.
    return found == names + N ? Type{} : static_cast<Type>(found - names);
}

// "1/2/3" is bank 1 and 2, program 3; banks can be empty.
MIDIPatch ReadPatch(const String& label, bool countsFrom0) {
    const int first = label.FindFirst(u'/');
    const int second = first < 0 ? -1 : label.FindFirst(u'/', first + 1);
    // A label needs two slashes, though the banks around them can be empty: "//1" has no banks
    // and, counted from 1, program 0.
    if (second < 0) throw MIDIDeviceTypeException(String());
    const auto bank = [](const String& text) {
        return text.IsEmpty() ? MIDIPatch::kNoBank : static_cast<uint8_t>(text.ToInt());
    };
    // Stored programs count from 1 unless the set says otherwise, so the 3 of "1/2/3" becomes 2.
    // The wider type keeps the subtraction from overflowing.
    const int64_t program = int64_t{label.Mid(second + 1).ToInt()} - (countsFrom0 ? 0 : 1);
    return {static_cast<uint8_t>(program), bank(label.First(first)),
            bank(label.Mid(first + 1, second - first - 1)), true};
}

String WritePatch(const MIDIPatch& patch, bool countsFrom0) {
    const auto bank = [](uint8_t value) {
        return value == MIDIPatch::kNoBank ? String() : String(int{value});
    };
    // The reverse of ReadPatch: program 2 is written as 3 when counting from 1, and a missing bank
    // as nothing between the slashes.
    return bank(patch.bankHigh) + u"/" + bank(patch.bankLow) + u"/" +
           String(patch.program + (countsFrom0 ? 0 : 1));
}

} // namespace

MIDINamedPatch::MIDINamedPatch(const TreeNode& node, bool countsFrom0)
    : MIDIPatch(ReadPatch(node.Label(), countsFrom0)), name(node.Value()),
      numberText(node.GetString(u"NumStr")),
      channelMask(static_cast<uint16_t>(node.GetInt(u"ChannelMask", kAllChannels))) {
    TreeNodeIterator notes(node.FindChild(u"NoteNames"));
    // The key is cut to 7 bits, so a label of 130 gives key 2.
    while (const TreeNode* const note = notes.Next())
        ownDrumNotes.push_back({note->Value(), static_cast<uint8_t>(note->Label().ToInt() & 127)});

    // Older sets name only the switches of one library.
    const String keySwitch = node.GetString(u"VellomarSoundsKeySwitchType");
    const String oldKeySwitch = node.GetString(u"GPOKeySwitchType");
    // An old "Harp" is looked up as "GPOHarp". With neither name present, the lone "GPO" matches
    // no row and the type is None.
    keySwitchType = FindType<KeySwitchType>(
        kKeySwitchNames, keySwitch.IsNotEmpty() ? keySwitch : u"GPO" + oldKeySwitch);
    const String volume =
        node.GetString(u"VellomarSoundsVolumeType", node.GetString(u"GPOVolumeType"));
    volumeType = FindType<VolumeType>(kVolumeNames, volume);
}

void MIDINamedPatch::Write(TreeNode& parent, bool countsFrom0) const {
    TreeNode& node = *parent.AddChild(WritePatch(*this, countsFrom0), name);
    if (numberText.IsNotEmpty()) node.AddChild(u"NumStr", numberText);
    if (channelMask != kAllChannels) node.AddChild(u"ChannelMask", int32_t{channelMask});
    if (!ownDrumNotes.empty()) {
        TreeNode& notes = *node.AddChild(u"NoteNames");
        for (const DrumNote& note : ownDrumNotes)
            notes.AddChild(String(int{note.key}), note.name);
    }
    // Both being defaults, they can be left out, as the constructor falls back to the same values.
    // If either differs, both are written. Anything added below would be skipped for plain sounds.
    if (keySwitchType == KeySwitchType::None && volumeType == VolumeType::Velocity) return;
    node.AddChild(u"VellomarSoundsKeySwitchType", kKeySwitchNames[static_cast<int>(keySwitchType)]);
    node.AddChild(u"VellomarSoundsVolumeType", kVolumeNames[static_cast<int>(volumeType)]);
}

int MIDINamedPatch::FirstChannel() const {
    // The lowest set bit is the channel: a mask of 0x0200 gives 9. Zero is handled apart, since
    // counting its zeros would give 16, which is no channel.
    return channelMask ? std::countr_zero(channelMask) : -1;
}

bool MIDINamedPatch::CollidesWith(const MIDINamedPatch& other) const {
    // The cast compares banks and program without the name or the drum notes. Equal patches don't
    // collide when their channels differ: 0x0001 and 0x0200 share no bit.
    return static_cast<const MIDIPatch&>(*this) == other && (channelMask & other.channelMask) != 0;
}

std::optional<uint8_t> MIDINamedPatch::GetDrumKey(const String& drum) const {
    const std::optional<uint8_t> own = FindDrumKey(ownDrumNotes, drum);
    return own ? own : FindDrumKey(GetDefaultDrumNotes(), drum);
}

void MIDINamedPatch::SetDrumKey(const String& drum, uint8_t key) {
    const std::optional<uint8_t> usual = FindDrumKey(GetDefaultDrumNotes(), drum);
    // A drum that the default notes don't have is ignored.
    if (!usual) return;
    // The old entry goes first, so a drum has at most one. Only a key other than the usual one is
    // kept: with a usual key of 38, setting 40 adds an entry and setting 38 again removes it, so
    // Write stores deviations only.
    std::erase_if(ownDrumNotes, [&](const DrumNote& note) { return note.name == drum; });
    if (key != *usual) ownDrumNotes.push_back({drum, key});
}
