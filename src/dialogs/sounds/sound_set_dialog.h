#pragma once

#include "dialogs/sounds/default_sounds.h"
#include "dialogs/sounds/sound_set_main.h"
#include "dialogs/sounds/sounds_tab.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "sounds/midi_device_type.h"

class MIDISetupHost;
class VellomarComponentManager;

// Edits a sound set of the user's. The pages change a copy, which saving stores.
class SoundSetDialog : public TabbedPropertySheet, private TabsPropertySheetOwner {
public:
    SoundSetDialog(GuiWindow* owner, MIDIDeviceType& set, VellomarComponentManager& files,
                   MIDISetupHost& host);

    MIDIDeviceType& GetSet() { return edited_; }
    bool EndCellEdit() { return sounds_.EndCellEdit(); } // false: it was refused
    bool Save();                                         // false: the set stays as it was
    void EnableSaving(bool isEnabled);
    bool CountsProgramsFrom0() const; // where sounds are chosen, by the preferences

    // The output on which sounds are tried, by its port; it is kept while the program runs.
    static int GetTestPort();
    static void SetTestPort(int port);
    void TestSound(const MIDINamedPatch& sound);

private:
    void OnFirstExtraButton() override { Save(); }
    void OnSecondExtraButton() override; // back to what is stored

    MIDIDeviceType& set_;
    MIDIDeviceType edited_;
    VellomarComponentManager& files_;
    MIDISetupHost& host_;
    SoundSetMain main_;
    SoundsTab sounds_;
    DefaultSounds defaults_;
    const PropertySheetPageList pages_;
};
