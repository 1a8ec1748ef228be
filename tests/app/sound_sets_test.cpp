// Sound sets of the user's, edited in the running editor.
#include "core/files/disk_folder.h"
#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"
#include "sounds/midi_device_type.h"
#include "support/driven_program.h"
#include "support/program_folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <sstream>

namespace {

// Uses the coordinates that the windows command lists and the click command takes.
struct Place {
    int left = 0;
    int top = 0;
    int width = 0;
    int height = 0;
};

class SoundSetEditor {
public:
    // Leaves the program with the dialog open, which the other methods count on.
    SoundSetEditor() : program_(ProgramFile("vellomar"), std::vector<std::string>()) {
        Send("idle 3300\nchoose 4278");
    }

    std::string Send(const std::string& commands) { return program_.Send(commands + "\nidle\n"); }

    // The control of the dialog in front.
    Place Find(int id) {
        std::istringstream windows(Send("windows"));
        for (std::string line; std::getline(windows, line);) {
            std::istringstream words(line);
            std::string handle, parent, kind, shown;
            int number = 0;
            Place place;
            words >> handle >> parent >> kind >> number >> place.left >> place.top >> place.width >>
                place.height >> shown;
            // A line with fewer fields leaves the stream failed and is passed over. Hidden
            // controls are too, so a control on another tab is not found.
            if (words && number == id && shown == "shown") return place;
        }
        // The failure is noted but the test goes on, with a place of zeros.
        ADD_FAILURE() << "no control " << id;
        return {};
    }
    void Click(int x, int y) { Send("click " + std::to_string(x) + ' ' + std::to_string(y)); }
    void Press(int id) {
        const Place place = Find(id);
        Click(place.left + place.width / 2, place.top + place.height / 2);
    }

private:
    DrivenProgram program_;
};

enum Control { kOk = 1, kTabs = 3, kCopy = 1007, kSounds = 1018, kPlay = 1032 };

// Where the columns of the grid are, and its rows once it was scrolled to sound 73.
constexpr int kBankHigh = 20, kBankLow = 70, kProgram = 115, kName = 220;
// Rows are 20 high: sound 73 is clicked at 30, 74 at 50 and 76 at 90. This holds only after the
// wheel has been turned as the test does.
constexpr int RowOf(int sound) {
    return 30 + (sound - 73) * 20;
}

} // namespace

TEST(SoundSets, ACopyIsEditedStoredAndPlayed) {
    const std::filesystem::path folder =
        std::filesystem::path(getenv("VELLOMAR_HOME")) / "data/Vellomar Software/Vellomar 4/Sounds";
    std::filesystem::remove_all(folder);
    // The editor takes over the environment when it starts. The variable is removed right after
    // that, so programs started later do not get it.
    setenv("VELLOMAR_MIDI", "test", 1);
    SoundSetEditor editor;
    unsetenv("VELLOMAR_MIDI");
    editor.Press(kCopy);
    const Place tabs = editor.Find(kTabs);
    // The grid can be found only once its tab is in front.
    editor.Click(tabs.left + 75, tabs.top + 10);
    const Place sounds = editor.Find(kSounds);
    const auto clickCell = [&](int column, int sound) {
        editor.Click(sounds.left + column, sounds.top + RowOf(sound));
    };
    // The pointer has to be over the grid before the wheel is turned.
    editor.Send("move " + std::to_string(sounds.left + 50) + ' ' + std::to_string(sounds.top + 50) +
                "\nwheel -24");
    clickCell(kBankHigh, 74);
    editor.Send("text 1\nkey return");
    clickCell(kBankLow, 74);
    editor.Send("text 2\nkey return");
    clickCell(kName, 74);
    clickCell(kName, 74);
    editor.Send("text My Flute\nkey return");

    clickCell(kProgram, 76);
    // The grid counts programs from 1, the set from 0. The typed 75 is therefore the stored 74,
    // which sound 75 has already; sound 76 keeps its stored 75, as checked at the end.
    const std::string refused = editor.Send("text 75\nkey return\nidle\nwindows");
    EXPECT_NE(refused.find("Another sound has this bank"), std::string::npos);
    editor.Send("key return");

    clickCell(kName, 74);
    // This reply is put aside, so only what is sent around the button is looked into.
    editor.Send("midisent");
    editor.Press(kPlay);
    const std::string sent = editor.Send("midisent");
    // C0 changes the program on the first channel, and hexadecimal 49 is 73, the stored program of
    // sound 74. The next check finds note 60 struck at full strength, 127.
    EXPECT_NE(sent.find("C0 49"), std::string::npos) << sent;
    EXPECT_NE(sent.find("90 3C 7F"), std::string::npos) << sent;
    editor.Press(kOk);
    EXPECT_EQ(editor.Send("key return\nidle\nwindows").find("\tSound Sets\n"), std::string::npos);

    const auto tree =
        ReadConfigurationFile(String::FromUtf8((folder / "General MIDI 2.set").c_str()));
    ASSERT_TRUE(tree);
    const MIDIDeviceType set(*tree);
    EXPECT_EQ(set.name, u"General MIDI 2");
    EXPECT_EQ(set.GetPatches()[73]->name, u"My Flute");
    // The cast compares the numbers alone, without the name: program 73 and the two bank numbers
    // typed above, 1 and 2.
    EXPECT_EQ(static_cast<const MIDIPatch&>(*set.GetPatches()[73]), (MIDIPatch{73, 1, 2}));
    EXPECT_EQ(set.GetPatches()[75]->program, 75);
    EXPECT_EQ(set.GetGroups().size(), 17U);
    EXPECT_TRUE(set.GetDefaultPatch());
    std::filesystem::remove_all(folder);
}
