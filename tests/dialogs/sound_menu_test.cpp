/*
 * A device with three sounds is listed by group, bank and program, and the menu is written out as
 * one line of text to be compared. Further tests look for the sound that a stave uses and turn
 * program numbers as shown into those stored.
 */
#include "dialogs/sounds/sound_menu.h"

#include "dialogs/sounds/program_numbers.h"
#include "score/edit_context.h"
#include "score/instruments/stave_channel.h"
#include "sounds/midi_device_type.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

namespace {

class SoundMenu : public testing::Test {
protected:
    SoundMenu() : device(u"Module") {
        UseProgramResources();
        // A patch is program, then the two parts of the bank. 255 stands for a part that is not
        // given, shown as "--", and program 0 is shown as 1.
        Add({0, 255, 255}, u"Piano");
        Add({0, 1, 255}, u"Soft Piano");
        Add({73, 1, 2}, u"Flute");
    }

    void Add(const MIDIPatch& patch, const WChar* name) {
        device.EditPatches().push_back(std::make_unique<MIDINamedPatch>(patch, name));
    }

    // "group: item, item; group: ..." with a star at what is in use.
    String List(SoundListMode mode, const StaveChannel* stave = nullptr) const {
        String text;
        for (const SoundMenuGroup& group : ListSounds(device, {mode, false}, stave)) {
            text += group.name + u":";
            for (const SoundMenuItem& item : group.items)
                text += (item.isInUse ? u" *" : u" ") + item.text + u";";
            text += u' ';
        }
        return text;
    }

    MIDIDeviceType device;
};

} // namespace

TEST_F(SoundMenu, NamesBanksAndProgramsWhereTheyTellSoundsApart) {
    // Without groups the sounds stand in one group with an empty name, hence the colon at the
    // start. A bank is named where there is one: Piano shows just its program.
    EXPECT_EQ(List(SoundListMode::ByGroup), u": Piano (1); Soft Piano (1,--/1); Flute (1,2/74); ");
    EXPECT_EQ(List(SoundListMode::ByBank),
              u"Bank --/--: 1 Piano; Bank 1/--: 1/--,1 Soft Piano; Bank 1/2: 1/2,74 Flute; ");
    EXPECT_EQ(List(SoundListMode::ByProgram),
              u"Program 1: 1 Piano; 1/--,1 Soft Piano; Program 74: 1/2,74 Flute; ");
    // The group points to a sound that the device owns. Once there is a group, sounds outside it
    // are no longer listed by group.
    device.EditGroups().push_back({u"Winds", {device.GetPatches()[2].get()}});
    EXPECT_EQ(List(SoundListMode::ByGroup), u"Winds: Flute (1,2/74); ");
}

TEST_F(SoundMenu, MarksTheSoundOfTheStaveOnItsChannel) {
    StaveChannel stave;
    stave.SetMIDIPatch({0, 0, 0}, EditContext()); // no bank is the same as the first one
    EXPECT_EQ(FindSoundOf(device, stave), device.GetPatches()[0].get());
    EXPECT_TRUE(List(SoundListMode::ByGroup, &stave).StartsWith(u": *Piano (1); Soft"));
    // The mask now has bit 9 alone, which is not the channel of this stave. Soft Piano has the
    // same program but another bank, so it must not be taken instead.
    device.EditPatches()[0]->channelMask = 0x0200;
    EXPECT_EQ(FindSoundOf(device, stave), nullptr);
}

TEST_F(SoundMenu, ProgramsCountAsTheUserWants) {
    // Each row is the number shown, then the program stored when counting starts at 1 and when it
    // starts at 0. Results are held between 0 and 127, so a 0 counted from 1 does not become -1.
    const std::tuple<int, int, int> cases[] = {
        {0, 0, 0}, {1, 0, 1}, {128, 127, 127}, {200, 127, 127}};
    for (const auto& [number, from1, from0] : cases) {
        EXPECT_EQ(FromShownProgram(number, false), from1);
        EXPECT_EQ(FromShownProgram(number, true), from0);
    }
}
