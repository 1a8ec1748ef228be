/*
 * Opens a menu of a device's sounds and turns the picked command back into a sound and a channel
 * for the callback. ShowMenu keeps the list it built in shown_, and MenuCommand walks that same
 * list, so both must count commands alike. An item for an instrument has no sound yet; one is
 * looked up when it is picked. The music should be set before the stave, because SetStaveChannel
 * looks for the stave's device at once.
 */
#include "dialogs/sounds/sound_selection_behaviour.h"

#include "gui/gui_window.h"
#include "gui/menus/gui_menu.h"
#include "gui/menus/menu_text.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/stave_channel.h"
#include "sounds/midi_connections.h"

#include <algorithm>

namespace {

constexpr int kFirstCommand = 10000;
constexpr size_t kMostItems = 256; // of a menu that can still be used

// Items that don't show have a command too.
void AddItems(GuiMenu& menu, const SoundMenuGroup& group, int command) {
    // The cap limits only what is appended. The caller still moves on by the full size of the
    // group, so later commands keep their places.
    for (size_t i = 0; i < std::min(group.items.size(), kMostItems); ++i, ++command) {
        menu.AppendItem(command, ToMenuText(group.items[i].text));
        if (group.items[i].isInUse) menu.CheckItem(command);
    }
}

} // namespace

SoundSelectionBehaviour::SoundSelectionBehaviour(GuiWindow& owner, SoundSelectionCallback* callback)
    : owner_(owner), callback_(callback) {}

const MIDIDeviceType* SoundSelectionBehaviour::GetDeviceType() const {
    // With both stave and music, the stave's output decides alone: if it has none, the result is
    // null and type_ isn't used instead.
    if (!stave_ || !music_) return type_;
    const MIDIEquipment* const output = FindEquipment(*music_, *stave_);
    return output ? output->type : nullptr;
}

void SoundSelectionBehaviour::SetStaveChannel(StaveChannel* stave) {
    stave_ = stave;
    // Without a stave the name shown last stays as it is.
    if (!stave) return;
    const MIDIDeviceType* const type = GetDeviceType();
    const MIDINamedPatch* const sound = type ? FindSoundOf(*type, *stave) : nullptr;
    ShowSoundName(sound ? sound->name : String());
    owner_.Redraw(owner_.GetClientRectangle(), false);
}

void SoundSelectionBehaviour::ShowMenu() {
    const MIDIDeviceType* const type = GetDeviceType();
    if (!type) return;
    shown_ = ListSounds(*type, listing_, stave_);
    GuiMenu menu(true);
    menu.SetOwner(this);
    int command = kFirstCommand;
    size_t count = 0;
    for (const SoundMenuGroup& group : shown_) {
        // Items of a nameless group go into the menu itself and don't count towards the limit on
        // sub-menus.
        if (group.name.IsEmpty()) {
            AddItems(menu, group, command);
        } else if (count++ < kMostItems) {
            auto sounds = std::make_unique<GuiMenu>(true);
            AddItems(*sounds, group, command);
            const String mark = group.HasSoundInUse() ? String(u"> ") : String();
            menu.InsertPopup(menu.ItemCount(), std::move(sounds), mark + ToMenuText(group.name));
        }
        // Counts hidden items and skipped groups too. After a group of 300 sounds, of which 256
        // show, the next begins 300 commands further on.
        command += static_cast<int>(group.items.size());
    }
    const POINT corner{};
    menu.ShowPopup(owner_, &corner);
}

bool SoundSelectionBehaviour::MenuCommand(GuiMenu*, int command) {
    // Takes off the size of each group until the index falls inside one. With groups of 3 and 5
    // items, command 10004 gives 4, then 1: the second item of the second group.
    int index = command - kFirstCommand;
    for (const SoundMenuGroup& group : shown_) {
        const int count = static_cast<int>(group.items.size());
        if (index >= 0 && index < count) {
            const SoundMenuItem& item = group.items[static_cast<size_t>(index)];
            const MIDINamedPatch* const sound =
                item.sound ? item.sound : FindSoundFor(*item.instrument);
            if (sound) ChooseSound(*sound);
            break;
        }
        index -= count;
    }
    return true;
}

// On the channel that the fewest other staves have.
const MIDINamedPatch*
SoundSelectionBehaviour::FindSoundFor(const DefaultInstrument& instrument) const {
    const MIDIDeviceType* const type = GetDeviceType();
    if (!type || !music_ || !stave_) return nullptr;
    const auto choice =
        type->ChooseBestPatch(instrument.GetName(), CountChannelsBeside(*music_, *stave_));
    // Null when no patch suits or none has a channel; MenuCommand then leaves the sound as it is.
    return choice && choice->channel >= 0 ? type->FindNamedPatch(choice->patch, choice->channel)
                                          : nullptr;
}

void SoundSelectionBehaviour::ChooseSound(const MIDINamedPatch& sound) {
    // A sound with no channels can't be played on any, so nothing is shown or reported.
    if (!sound.channelMask) return;
    int channel = 0;
    if (stave_) {
        channel = stave_->GetChannelNumber();
        // The stave keeps its channel if the sound is there too, and moves only if it must.
        if (!sound.IsOnChannel(channel)) channel = sound.FirstChannel();
    }
    ShowSoundName(sound.name);
    if (callback_) callback_->SoundChosen(sound, channel, stave_);
}
