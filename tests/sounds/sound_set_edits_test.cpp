/*
 * Checks edits of a sound set: the search for a free program, and the lists that refer to a sound
 * when it is moved, copied or deleted. Groups, best sounds and the default point at patches that
 * the set owns, so each edit has to keep those pointers in step.
 */
#include "sounds/sound_set_edits.h"

#include "core/tree/tree_node.h"

#include <gtest/gtest.h>

namespace {

constexpr uint8_t kNone = MIDIPatch::kNoBank;
constexpr uint16_t kMelodic = 0xfdff;
constexpr uint16_t kDrums = 0x0200;

// The set owns the patch through a unique_ptr, so the reference stays good while others are added,
// until the patch is deleted.
MIDINamedPatch& Add(MIDIDeviceType& set, const MIDIPatch& patch, uint16_t channels = 0xffff) {
    set.EditPatches().push_back(std::make_unique<MIDINamedPatch>(patch, u"Sound"));
    set.EditPatches().back()->channelMask = channels;
    return *set.EditPatches().back();
}

} // namespace

TEST(SoundSetEdits, ANewSoundTakesTheNextProgramThatIsFreeOnItsChannels) {
    // The search begins after the start, even in an empty set. Past program 127 it goes on at
    // program 0 of the next bank, and after the last bank at the sounds without one.
    struct {
        std::vector<MIDIPatch> taken;
        MIDIPatch start;
        MIDIPatch free;
    } const cases[] = {
        {{}, {0, kNone, kNone}, {1, kNone, kNone}},       {{}, {127, 0, 0}, {0, 0, 1}},
        {{{0, 0, 1}, {1, 0, 1}}, {127, 0, 0}, {2, 0, 1}}, {{}, {127, kNone, kNone}, {0, kNone, 0}},
        {{}, {127, 127, 127}, {0, kNone, kNone}},
    };
    for (const auto& test : cases) {
        MIDIDeviceType set(u"Module");
        for (const MIDIPatch& patch : test.taken)
            Add(set, patch, kMelodic);
        MIDINamedPatch sound(test.start, u"New");
        ASSERT_TRUE(MoveToFreeProgram(set, sound));
        EXPECT_EQ(static_cast<const MIDIPatch&>(sound), test.free);
    }
    MIDIDeviceType set(u"Module");
    Add(set, {1, kNone, kNone}, kMelodic);
    MIDINamedPatch kit({0, kNone, kNone}, u"Kit");
    kit.channelMask = kDrums;
    // Program 1 is taken, but only on channels outside the kit's mask: 0xfdff & 0x0200 is 0.
    ASSERT_TRUE(MoveToFreeProgram(set, kit));
    EXPECT_EQ(kit.program, 1); // no channel has both
}

TEST(SoundSetEdits, ADeletedSoundIsNoLongerInAnyList) {
    MIDIDeviceType set(u"Module");
    Add(set, {0, 0, 0});
    MIDINamedPatch& flute = Add(set, {73, 0, 0});
    set.EditGroups() = {{u"Winds", {}}, {u"Best", {}}};
    MoveToGroup(set, flute, 0);
    MoveToGroup(set, flute, 1);
    EXPECT_TRUE(set.GetGroups()[0].patches.empty()); // it is in one at the most
    EXPECT_EQ(FindGroupOf(set, flute), 1);
    set.EditBestSounds().push_back({u"Flute", {&flute}});
    set.SetDefaultPatch(&flute);

    MIDIDeviceType copy = CopySoundSet(set);
    // Index 1 is the flute, so its reference must not be used from here on.
    DeleteSound(set, 1);
    EXPECT_TRUE(set.GetGroups()[1].patches.empty());
    EXPECT_TRUE(set.GetBestSounds()[0].patches.empty());
    EXPECT_EQ(set.GetDefaultPatch(), nullptr);
    // The copy has sounds of its own.
    EXPECT_EQ(copy.GetDefaultPatch(), copy.GetPatches()[1].get());
    EXPECT_EQ(FindGroupOf(copy, *copy.GetPatches()[1]), 1);
}
