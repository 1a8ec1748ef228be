/*
 * Keeps a sound set and a working copy of it apart while three pages edit the copy. Save gathers
 * what is still in controls, checks the name, writes the file and only then replaces the set;
 * reverting copies the other way and refills the pages. The port for trying sounds is shared by
 * all such dialogs.
 */
#include "dialogs/sounds/sound_set_dialog.h"

#include "components/vellomar_component_manager.h"
#include "core/tree/tree_node.h"
#include "dialogs/sounds/midi_setup_host.h"
#include "gui/cursor.h"
#include "platform/dialogs.h"
#include "playback/playback_preferences.h"
#include "sounds/sound_set_edits.h"
#include "texts/files.h"
#include "texts/sound_sets.h"

namespace {

constexpr int kSaveButton = 10006;

// Outlives the dialog, so the next one begins with the same output; -1 means none.
int testPort = -1;

} // namespace

SoundSetDialog::SoundSetDialog(GuiWindow* owner, MIDIDeviceType& set,
                               VellomarComponentManager& files, MIDISetupHost& host)
    : TabbedPropertySheet(owner, ResId(Texts::SoundSet), pages_, 0,
                          {ResId(Texts::Save), ResId(Texts::Revert)}, this),
      set_(set), edited_(CopySoundSet(set)), files_(files), host_(host), main_(*this),
      sounds_(*this), defaults_(*this), pages_{&main_, &sounds_, &defaults_} {}

bool SoundSetDialog::Save() {
    // An open cell has to end first, or its text would be missing from what is written.
    if (!EndCellEdit()) return false;
    const BusyCursor busy;
    main_.Store();
    // Scores and outputs find a set by its name.
    const MIDIDeviceType* const sameName = GetMIDIDeviceTypes().Find(edited_.name);
    // Finding the set itself is no clash: it just means that the name hasn't changed.
    if (sameName && sameName != &set_) {
        ShowMessage(ResId(Texts::CannotRename));
        return false;
    }
    TreeNode tree(u"SoundSet");
    edited_.Write(tree);
    const TreeNodeForm form = edited_.isStoredAsText ? TreeNodeForm::Text8 : TreeNodeForm::Typed2;
    // If writing fails, the set is untouched and the copy still has the edits for another try.
    if (!files_.SaveComponentTree(set_.component, tree, form)) return false;
    // Copied rather than moved, since the pages go on editing edited_ if the dialog stays open.
    set_ = CopySoundSet(edited_);
    return true;
}

void SoundSetDialog::OnSecondExtraButton() {
    // This replaces the sounds that the pages were showing, so all three have to be filled again.
    edited_ = CopySoundSet(set_);
    main_.Fill();
    sounds_.Fill();
    defaults_.Fill();
}

void SoundSetDialog::EnableSaving(bool isEnabled) {
    EnableControl(IDOK, isEnabled);
    EnableControl(kSaveButton, isEnabled);
}

bool SoundSetDialog::CountsProgramsFrom0() const {
    return host_.GetPlaybackPreferences().programNumbersFrom0;
}

int SoundSetDialog::GetTestPort() {
    return testPort;
}

void SoundSetDialog::SetTestPort(int port) {
    testPort = port;
}

void SoundSetDialog::TestSound(const MIDINamedPatch& sound) {
    // Makes no sound without an output or when the sound has no channel.
    if (testPort >= 0 && sound.channelMask) host_.TestSound(testPort, sound.FirstChannel(), sound);
}
