/*
 * Checks how descriptions of MIDI devices are read from trees, written back and searched for
 * sounds, and how a drum map turns played keys into sounding ones. Most tests start from text that
 * is parsed into a tree and handed to a MIDIDeviceType, either the General MIDI file or a small
 * set put together here. Others fill a device type or a pitch map by hand. The default instruments
 * are a global list, so the test that loads them also empties it.
 */
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "score/housestyle/pitch_map.h"
#include "score/instruments/default_instrument_list.h"
#include "sounds/midi_device_type.h"
#include "sounds/percussion_maps.h"
#include "support/read_file.h"

#include <gtest/gtest.h>

namespace {

// The result can be null when the text makes no tree. Callers that dereference it at once have to
// pass whole, well-formed text.
std::unique_ptr<TreeNode> ReadTree(const std::string& text) {
    return ReadTreeNodeFromBytes(text.data(), text.size());
}

constexpr const char* kGeneralMidi = "resources/trees/151-general-midi.tree";

// Builds a small set with one program and one group, so that a test can spoil just the label or
// the version.
std::unique_ptr<TreeNode> SetWith(const char* label, const char* version = "20002") {
    return ReadTree(std::string("Set\n{\nFileVersion \"") + version + "\"\nPrograms\n{\n" + label +
                    " \"Sound\"\n}\nGroups\n{\n \"Family\"\n{\n0\n0\n-1\n4294967295\n}\n}\n}\n");
}

} // namespace

TEST(MIDIDeviceTypes, EveryInstrumentHasTheSoundOfItsProgram) {
    LoadDefaultInstruments(ReadTree(ReadFile("resources/trees/142-instruments.tree")).get());
    const MIDIDeviceType general(*ReadTree(ReadFile(kGeneralMidi)));
    for (const auto& instrument : GetDefaultInstruments().GetEntries()) {
        const auto choice = general.ChooseBestPatch(instrument->GetName(), {});
        ASSERT_TRUE(choice);
        // A negative program marks a drum. Drums are expected on channel 9, counted from 0, which
        // General MIDI keeps for percussion, with program 0.
        const bool isDrum = instrument->program < 0;
        EXPECT_EQ(choice->patch.program, isDrum ? 0 : instrument->program);
        EXPECT_EQ(choice->channel, isDrum ? 9 : 0);
        // Words on a stave call it by the instrument's name.
        const MIDINamedPatch* const named = general.FindByName(instrument->GetName());
        ASSERT_TRUE(named);
        EXPECT_TRUE(isDrum || named->program == instrument->program);
    }
    // Empties the global list again, so that later tests do not find these instruments.
    LoadDefaultInstruments(nullptr);
}

TEST(MIDIDeviceTypes, ComeBackFromTheirFiles) {
    MIDIDeviceType type(*ReadTree(ReadFile(kGeneralMidi)));
    // Alters fields that are easily lost on the way: name, both bank numbers and the key switches.
    type.EditPatches()[73]->name = u"My Flute";
    type.EditPatches()[73]->bankHigh = 1;
    type.EditPatches()[73]->bankLow = 2;
    type.EditPatches()[73]->keySwitchType = KeySwitchType::GPOFlute;
    type.reverbReductionPercent = 30;
    TreeNode first(u"SoundSet");
    type.Write(first);
    // Banks come first and programs count from 1 in the file, so program 73 in banks 1 and 2 is
    // found under 1/2/74.
    EXPECT_TRUE(first.FindChild(u"Programs")->FindChild(u"1/2/74"));
    EXPECT_TRUE(
        first.FindChild(u"BestSoundsForInstruments")->FindChildWithValue(String(), u"Default"));

    TreeNode second(u"SoundSet");
    // Writes, reads and writes again. Whatever the reader drops is missing from the second tree,
    // so comparing the two covers each field that is written.
    MIDIDeviceType(first).Write(second);
    EXPECT_EQ(first, second);
}

TEST(MIDIDeviceTypes, KnowWhatTheirVersionCouldSay) {
    const struct {
        const char* version;
        bool isForSampler;
        SoundLibrary library;
    } cases[] = {{"10001", false, SoundLibrary::None},
                 {"20000", true, SoundLibrary::None},
                 {"20001", true, SoundLibrary::GPO},
                 {"20002", true, SoundLibrary::TVQ}};
    // The three keys are the same in each case, and the version alone decides which of them count.
    // 20000 knows the sampler key, 20001 the GPO key as well, and from 20002 the sounds type wins
    // over it.
    for (const auto& [version, isForSampler, library] : cases) {
        const std::string keys =
            "SamplerSet \"True\"\nGPOSet \"True\"\nVellomarSoundsType \"TVQ\"\n";
        // Versions that begin with 1 have the keys at the top level, the others within a Header
        // node.
        const std::string header = version[0] == '1' ? keys : "Header\n{\n" + keys + "}\n";
        const MIDIDeviceType type(
            *ReadTree(std::string("Set\n{\nFileVersion \"") + version + "\"\n" + header + "}\n"));
        EXPECT_EQ(type.isForSampler, isForSampler) << version;
        EXPECT_EQ(type.library, library) << version;
    }
}

TEST(MIDIDeviceTypes, DamagedSetsAreRefusedOrReadAsFarAsTheyMakeSense) {
    // Two slashes with empty banks are a valid label, and 5 means program 4. Labels with fewer
    // slashes are refused, and so is the version 30000.
    const MIDIDeviceType type(*SetWith("//5"));
    EXPECT_EQ(type.GetPatches()[0]->program, 4);
    EXPECT_EQ(type.GetGroups()[0].patches.size(), 1U);
    EXPECT_THROW(MIDIDeviceType(*SetWith("5")), MIDIDeviceTypeException);
    EXPECT_THROW(MIDIDeviceType(*SetWith("/5")), MIDIDeviceTypeException);
    EXPECT_THROW(MIDIDeviceType(*SetWith("//5", "30000")), MIDIDeviceTypeException);

    const std::string whole = ReadFile(kGeneralMidi);
    // Cuts the file off after 1 to 99 percent of its length. A cut may give no tree, a refused one
    // or a readable one, but no other exception may escape. The search for program 200, beyond the
    // MIDI range of 0 to 127, makes use of whatever was read.
    for (size_t i = 1; i < 100; ++i) {
        const auto tree = ReadTree(whole.substr(0, whole.size() * i / 100));
        if (!tree) continue;
        try {
            MIDIDeviceType(*tree).FindNamedPatchOrDefault(MIDIPatch{200, 1, 1, true}, 15);
        } catch (const MIDIDeviceTypeException&) {
        }
    }
}

TEST(MIDIDeviceTypes, FindTheVerySoundBeforeThatOfAnotherBank) {
    MIDIDeviceType type(u"Module");
    // Each bit of the mask stands for one channel: 0xfdff leaves out bit 9 alone, and 0x0200 has
    // nothing but bit 9.
    const auto add = [&](MIDIPatch patch, const WChar* name, uint16_t channels) {
        type.EditPatches().push_back(std::make_unique<MIDINamedPatch>(patch, name));
        type.EditPatches().back()->channelMask = channels;
    };
    add({7, 0, 0, true}, u"Piano", 0xfdff);
    add({7, 0, 8, true}, u"Harpsichord", 0xfdff);
    add({0, 0, 0, true}, u"Drums", 0x0200);
    const auto found = [&](MIDIPatch patch, int channel) {
        // Null means that no sound fits both the patch and the channel.
        const MIDINamedPatch* const sound = type.FindNamedPatch(patch, channel);
        return sound ? sound->name : String(u"none");
    };
    EXPECT_EQ(found({7, 0, 8, true}, 0), String(u"Harpsichord"));
    // No sound has the banks 9 and 9, so the first one with program 7 steps in. On channel 9 this
    // does not help, as both sounds of program 7 are barred there.
    EXPECT_EQ(found({7, 9, 9, true}, 0), String(u"Piano"));
    EXPECT_EQ(found({7, 0, 0, true}, 9), String(u"none"));
    EXPECT_EQ(found({0, 0, 0, true}, 9), String(u"Drums"));
}

TEST(MIDIDeviceTypes, KeysWithoutADrumInTheirPlaceAreSilent) {
    constexpr uint8_t kPlace = 72, kSnare = 38;
    PitchMap sounds;
    DrumKitSound& snare = sounds.At(0).emplace_back();
    // The pitches of the map are twice the key numbers here: 144 stands for key 72 and 76 for key
    // 38.
    snare.MIDIInputPitch = 2 * kPlace;
    snare.UseHardWiredPitch = true;
    snare.HardWiredPitch = 2 * kSnare;
    const auto keys = BuildPercussionThruMap(sounds, nullptr, {}, 9);
    EXPECT_EQ(keys[kPlace], kSnare);
    // Key 38 is what the snare sounds on, but no drum has its place there, so playing it must give
    // nothing.
    EXPECT_EQ(keys[kSnare], kNoDrum);
}
