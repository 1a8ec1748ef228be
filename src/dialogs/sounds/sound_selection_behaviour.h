#pragma once

#include "dialogs/sounds/sound_menu.h"
#include "gui/menus/menu_owner.h"

class GuiWindow;
class Music;

class SoundSelectionCallback {
public:
    // `stave` is null when the sound is chosen for no stave.
    virtual void SoundChosen(const MIDINamedPatch& sound, int channel, StaveChannel* stave) = 0;

protected:
    ~SoundSelectionCallback() = default;
};

// What the controls for a sound have in common: a menu of a device's sounds. The device is that of
// the stave, else the one that was set.
class SoundSelectionBehaviour : public MenuOwner {
public:
    SoundSelectionBehaviour(GuiWindow& owner, SoundSelectionCallback* callback);

    void SetListing(const SoundListing& listing) { listing_ = listing; }
    void SetDeviceType(const MIDIDeviceType* type) { type_ = type; }
    void SetMusic(const Music* music) { music_ = music; }
    void SetStaveChannel(StaveChannel* stave); // shows its sound, too

    void ShowMenu();
    bool MenuCommand(GuiMenu* menu, int command) override;

protected:
    ~SoundSelectionBehaviour() = default;
    virtual void ShowSoundName(const String& name) = 0;

private:
    const MIDIDeviceType* GetDeviceType() const;
    const MIDINamedPatch* FindSoundFor(const DefaultInstrument& instrument) const;
    void ChooseSound(const MIDINamedPatch& sound);

    GuiWindow& owner_;
    SoundSelectionCallback* const callback_;
    SoundListing listing_;
    const Music* music_ = nullptr;
    StaveChannel* stave_ = nullptr;
    const MIDIDeviceType* type_ = nullptr;
    std::vector<SoundMenuGroup> shown_; // by the last menu
};
