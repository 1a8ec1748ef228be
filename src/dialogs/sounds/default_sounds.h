#pragma once

#include "dialogs/sounds/sound_selection_behaviour.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/property_sheet_page.h"

#include <functional>
#include <memory>

class GuiListBox;
struct PatchGroup;
class SoundSelectionButton;
class SoundSetDialog;

// The page of a sound set that says which sounds suit an instrument, best first. Users can add
// entries for ways of playing it.
class DefaultSounds : public PropertySheetPage,
                      public ListBoxCallback,
                      public SoundSelectionCallback {
public:
    explicit DefaultSounds(SoundSetDialog& dialog);
    ~DefaultSounds() override;

    void Fill(); // from the set

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void OnListSelectionChanged(GuiListBox* list) override;
    void SoundChosen(const MIDINamedPatch& sound, int channel, StaveChannel* stave) override;

    void AddMissingEntries();
    void ListEntries();
    int ListEntry(GuiListBox& list, const String& shown, const String& name);
    void SelectEntries(GuiListBox& list);
    void ForgetSelection();
    void UpdateSoundButtons();
    void ForSelectedEntries(const std::function<void(PatchGroup&)>& change);

    void RemoveSounds();
    void MoveSoundUp() { MoveSound(-1); }
    void MoveSoundDown() { MoveSound(1); }
    void MoveSound(int step);
    void AddEffect();
    void RemoveEffects();
    void Reset();

    SoundSetDialog& dialog_;
    std::unique_ptr<GuiListBox> others_; // that nobody plays, as the staves without a name
    std::unique_ptr<GuiListBox> instruments_;
    std::unique_ptr<GuiListBox> sounds_; // of the entry that was clicked last
    std::unique_ptr<SoundSelectionButton> addSound_;
    std::vector<String> names_;      // of the entries; the rows of both lists hold the index
    GuiListBox* active_ = nullptr;   // in which entries are selected
    std::vector<String> selected_{}; // their names
};
