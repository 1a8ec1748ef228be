/*
 * Sets the input page through its controls, applies it and sends the keyboard preferences through
 * a tree node, as a restart would. The page writes to the preferences that its host holds, and the
 * test reads them there. They are cleared between storing and loading, so the checks at the end
 * see only what was stored.
 */
#include "dialogs/sounds/input_devices_sheet.h"

#include "core/tree/tree_node.h"
#include "dialogs/sounds/midi_setup_host.h"
#include "gui/application/gui_framework.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "playback/playback_preferences.h"
#include "sounds/keyboard_preferences.h"
#include "sounds/midi_in_event.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

namespace {

constexpr int kFirstChannel = 1059;
constexpr int kUsesPitch = 1062;
constexpr int kUsesDuration = 1064;
constexpr int kVelocity = 1070;
constexpr int kSixStrings = 1073;
constexpr int kUsesStrings = 1079;

// Stands in for the MIDI setup without touching a device: its calls do nothing or report success.
// Only the two preference objects are real, and they are public so that the test can reach them.
class NoDevices : public MIDISetupHost {
public:
    void TestOutput(int32_t, const MIDIPatch&, uint16_t) override {}
    void TestSound(int32_t, int, const MIDIPatch&) override {}
    bool RescanDevices() override { return true; }
    bool OpenInput() override { return true; }
    void AddInputListener(MIDIInPlayCallback&) override {}
    void RemoveInputListener(MIDIInPlayCallback&) override {}
    bool IsThru() const override { return true; }
    void SetThru(bool) override {}
    DeviceOwnership GetOwnership() const override { return DeviceOwnership::Always; }
    bool PlaysInBackground() const override { return true; }
    void SetOwnership(DeviceOwnership, bool) override {}
    PlaybackPreferences& GetPlaybackPreferences() override { return playback; }
    KeyboardPreferences& GetKeyboardPreferences() override { return keyboard; }
    SamplerOptions GetSamplePlayerOptions() const override { return {}; }
    void SetSamplePlayerOptions(const SamplerOptions&) override {}
    int CountSamplePlayerSlots() const override { return 0; }

    // Asks the filter about one note-on message. Velocity 0 makes it the MIDI way of ending a
    // note.
    bool Rejects(int key, int velocity) const {
        return keyboard.filter.RejectsMIDIEvent({0, PackMessage(kNoteOn, key, velocity)});
    }

    PlaybackPreferences playback;
    KeyboardPreferences keyboard;
};

} // namespace

TEST(InputDevicesSheet, WhatIsChosenHoldsAfterTheNextStart) {
    StartGuiFramework();
    UseProgramResources();
    NoDevices host;
    // The defaults: velocities below 10 are dropped, and no key range applies yet, so key 39 gets
    // through.
    EXPECT_TRUE(host.Rejects(60, 9));
    EXPECT_FALSE(host.Rejects(60, 10));
    EXPECT_FALSE(host.Rejects(39, 64));

    PropertySheetPageList pages;
    TabbedPropertySheet sheet(nullptr, u"MIDI Devices", pages, 0, {String(), String()});
    InputDevicesSheet page(&sheet, host);
    // The page needs the sheet to be made, so it joins the list only now, before Create.
    pages = {&page};
    sheet.Create();
    page.CheckButton(kUsesPitch, true);
    page.CheckButton(kUsesDuration, false);
    page.SetControlText(kVelocity, u"30");
    page.CheckButton(kUsesStrings, true);
    page.CheckButton(kSixStrings, true);
    page.SetControlText(kFirstChannel, u"3");
    ASSERT_TRUE(page.Apply());

    TreeNode section(u"Preferences");
    host.keyboard.filter.Store(section);
    host.keyboard.strings.Store(section);
    // Without this, a Load that did nothing would go unnoticed.
    host.keyboard = {};
    host.keyboard.filter.Load(section);
    host.keyboard.strings.Load(section);

    EXPECT_TRUE(host.Rejects(60, 29));
    EXPECT_FALSE(host.Rejects(60, 30));
    // Velocity 0 is below the limit of 30 but has to pass, or the note would never end.
    EXPECT_FALSE(host.Rejects(60, 0)); // the end of a note
    // The range holds both its ends: 40 and 79 pass, 39 and 80 don't.
    EXPECT_TRUE(host.Rejects(39, 64));
    EXPECT_FALSE(host.Rejects(40, 64));
    EXPECT_FALSE(host.Rejects(79, 64));
    EXPECT_TRUE(host.Rejects(80, 64));
    EXPECT_FALSE(host.keyboard.filter.RejectsDuration(1));
    EXPECT_TRUE(host.keyboard.strings.isUsed);
    // Six strings from channel 3 on take the channels 3 to 8, counted from 1 as users do.
    EXPECT_EQ(section.GetString(u"MIDIChannelToStringNumMap"), String(u"3,4,5,6,7,8"));
    // Here channels count from 0, so the first one is 2. Strings run down from 5 to 0 as channels
    // go up, and a channel outside the six gives -1.
    for (const auto& [channel, string] : {std::pair(2, 5), {6, 1}, {7, 0}, {0, -1}, {8, -1}})
        EXPECT_EQ(host.keyboard.strings.FindString(channel), string) << channel;
    EXPECT_EQ(IntListNextValue(host.keyboard.strings.channels), 3);
}
