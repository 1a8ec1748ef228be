/*
 * A name typed into the dialog for saving sound gets the ending .wav unless it has it already, and
 * other dots in the name do not count as an ending.
 */
#include "dialogs/files/save_audio_dialog.h"

#include "core/files/disk_folder.h"
#include "gui/application/gui_framework.h"
#include "platform/dialogs.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

TEST(SaveAudioDialog, SoundFilesAreCalledSoWhateverStandsBehindADot) {
    StartGuiFramework();
    UseProgramResources();
    constexpr int kName = 1002;
    const DiskFolder folder(u"/tmp");
    // "Op. 10" would lose its number, or get no .wav, if whatever follows the last dot were taken
    // for an ending.
    const std::pair<const WChar*, const WChar*> names[] = {{u"Etude Op. 10", u"Etude Op. 10.wav"},
                                                           {u"Work.vlm", u"Work.vlm.wav"},
                                                           {u"Song", u"Song.wav"},
                                                           {u"Song.wav", u"Song.wav"}};
    for (const auto& [typed, name] : names) {
        // A new dialog for each name, so that no row starts from the result of the one before.
        SaveAudioDialog dialog(nullptr, {DiskFile(folder, u"x.wav"), true}, 0, 0);
        dialog.Create();
        dialog.SetControlText(kName, typed);
        dialog.OnCommand(IDOK, 0, nullptr);
        EXPECT_EQ(dialog.GetSettings().file.GetName(), String(name));
    }
}
