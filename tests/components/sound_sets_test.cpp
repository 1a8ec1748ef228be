/*
 * Fills the user's sound folder with cut-off and odd sets, loads all sound sets and checks that
 * usable ones are still found. The loaded sets are shared by the whole program, so the folder is
 * removed and the sets are cleared at the end.
 */
#include "components/sound_sets.h"

#include "core/files/disk_file.h"
#include "sounds/midi_device_type.h"
#include "support/program_resources.h"
#include "support/read_file.h"
#include "support/test_application.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

TEST(SoundSets, DamagedOnesDontKeepTheOthersFromBeingRead) {
    const TestApplication application;
    UseProgramResources();
    const std::string whole = ReadFile("resources/trees/151-general-midi.tree");

    const std::filesystem::path folder =
        TestApplication::GetUserFolder(u"Sounds").GetPathString().Chars();
    std::filesystem::create_directories(folder);
    const auto write = [&](const std::string& name, const std::string& content) {
        // The stream is a temporary and closes with the statement, so each file is complete before
        // the sets are loaded.
        std::ofstream(folder / (name + ".set")) << content;
    };
    // The pieces go from nothing at all to 99 percent, so the text breaks off in many different
    // places.
    for (size_t i = 0; i < 100; ++i)
        write("Cut " + std::to_string(i), whole.substr(0, whole.size() * i / 100));
    const std::string header = "Set\n{\nFileVersion \"20002\"\nMIDIDevice ";
    // Three indexes are listed, two of them out of range: -1 and 4294967295, which is -1 again in
    // 32 bits. The group keeps one patch.
    write("Indexes", header + "\"Indexes\"\nPrograms\n{\n//5 \"Horn\"\n}\nGroups\n{\n"
                              " \"All\"\n{\n-1\n4294967295\n0\n}\n}\n}\n");
    // Here the program's line has no slashes before its number, and the set is not taken in at
    // all.
    write("Label", header + "\"Label\"\nPrograms\n{\n5 \"Horn\"\n}\n}\n");

    LoadSoundSets();
    const MIDIDeviceTypes& sets = GetMIDIDeviceTypes();
    ASSERT_TRUE(sets.GetDefault());
    EXPECT_TRUE(sets.Find(u"Sampler"));
    ASSERT_TRUE(sets.Find(u"Indexes"));
    EXPECT_EQ(sets.Find(u"Indexes")->GetGroups()[0].patches.size(), 1U);
    EXPECT_FALSE(sets.Find(u"Label"));
    std::filesystem::remove_all(folder);
    GetMIDIDeviceTypes().Clear();
}
