/*
 * Edits which sounds a sound set holds for the catalogue's instruments and for the user's own
 * effects. Fill adds an empty entry for instruments that have none, then spreads the entries over
 * two list boxes. A row carries an index into names_, where the entry's real name is, since the
 * shown text can differ. Selecting rows copies those names to selected_, and ForSelectedEntries
 * applies added, removed and moved sounds to the entries so named. Changes go straight into the
 * dialog's set.
 */
#include "dialogs/sounds/default_sounds.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/new_effect_dialog.h"
#include "dialogs/sounds/sound_selection_button.h"
#include "dialogs/sounds/sound_set_dialog.h"
#include "gui/controls/gui_list_box.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/ensemble.h"
#include "texts/sound_sets.h"

#include <algorithm>
#include <unordered_map>

namespace {

enum Control {
    kAddSound = 1025,
    kRemoveSounds = 1026,
    kAddEffect = 1027,
    kRemoveEffects = 1028,
    kMoveUp = 1029,
    kMoveDown = 1030,
    kSounds = 1036,
    kReset = 1038,
    kOthers = 1039,
    kInstruments = 1041,
};

// Entries of the user's are called "Effect:Instrument".
bool IsOfUser(const String& entry) {
    return entry.FindFirst(u':') >= 0;
}

String GetInstrumentName(const String& entry) {
    // "Pizzicato:Violin" has its colon at 9, so the text from 10 on is "Violin". With no colon, or
    // with nothing after it, the entry itself is the name.
    const String after = entry.Mid(static_cast<unsigned>(entry.FindFirst(u':') + 1));
    return after.IsEmpty() ? entry : after;
}

String ShowEntry(const String& entry) {
    return CleanInstrumentName(entry.Replace(u":", u": "));
}

// Some of these differ only in where they are offered.
String NameWithPlace(const DefaultInstrument& instrument) {
    const String name = u": " + instrument.GetDialogName();
    // The first ensemble with a family that has the instrument decides, and gives "Ensemble:
    // Family: Name".
    for (size_t i = 0; i < GetEnsembleCount(); ++i)
        if (const Ensemble::Family* const family = GetEnsemble(i)->FindFamilyOf(instrument))
            return (GetEnsemble(i)->name + u": " + family->name + name).Trimmed();
    return u"Hidden" + name;
}

auto FindSound(PatchGroup& entry, const String& name) {
    return std::ranges::find(entry.patches, name, &MIDINamedPatch::name);
}

} // namespace

DefaultSounds::DefaultSounds(SoundSetDialog& dialog)
    : PropertySheetPage(ResId(101_dialog), &dialog, ResId(Texts::InstrumentSoundsPage)),
      dialog_(dialog) {}

DefaultSounds::~DefaultSounds() = default;

void DefaultSounds::BuildControls() {
    others_ = std::make_unique<GuiListBox>(this, this, kOthers);
    instruments_ = std::make_unique<GuiListBox>(this, this, kInstruments);
    sounds_ = std::make_unique<GuiListBox>(this, this, kSounds);
    addSound_ = std::make_unique<SoundSelectionButton>(this, this, kAddSound);
    addSound_->SetListing({SoundListMode::ByGroup, dialog_.CountsProgramsFrom0()});
    addSound_->SetDeviceType(&dialog_.GetSet());
    Fill();
}

void DefaultSounds::Fill() {
    // Without controls there is nothing to fill; BuildControls calls this again once they are
    // there.
    if (!IsCreated()) return;
    AddMissingEntries();
    ListEntries();
    ForgetSelection();
}

void DefaultSounds::AddMissingEntries() {
    MIDIDeviceType& set = dialog_.GetSet();
    // Gathered apart and appended at the end, so that the set doesn't change between the lookups.
    std::vector<PatchGroup> missing;
    for (const auto& instrument : GetDefaultInstruments().GetEntries())
        if (!set.FindBestSounds(instrument->GetName()))
            missing.push_back({instrument->GetName(), {}});
    std::ranges::move(missing, std::back_inserter(set.EditBestSounds()));
}

void DefaultSounds::ListEntries() {
    // Of instruments with the same name, emplace keeps the first.
    std::unordered_map<String, const DefaultInstrument*> catalogue;
    for (const auto& instrument : GetDefaultInstruments().GetEntries())
        catalogue.emplace(instrument->GetName(), instrument.get());
    // Rows hold indices into names_, so it must be emptied together with both lists.
    names_.clear();
    others_->Clear();
    instruments_->Clear();
    for (const PatchGroup& entry : dialog_.GetSet().GetBestSounds()) {
        const auto found = catalogue.find(GetInstrumentName(entry.name));
        if (found == catalogue.end()) continue; // stays in the set
        // A user's entry goes to the instruments even if its instrument isn't real.
        if (found->second->isReal || IsOfUser(entry.name))
            ListEntry(*instruments_, ShowEntry(entry.name), entry.name);
        else
            ListEntry(*others_, NameWithPlace(*found->second), entry.name);
    }
}

int DefaultSounds::ListEntry(GuiListBox& list, const String& shown, const String& name) {
    // The index is tied to the row that the list reports, so names_ needn't be in the order of the
    // rows.
    const int row = list.AddString(shown);
    list.SetItemData(row, static_cast<intptr_t>(names_.size()));
    names_.push_back(name);
    return row;
}

// ---- What is selected

void DefaultSounds::OnListSelectionChanged(GuiListBox* list) {
    if (list == sounds_.get())
        UpdateSoundButtons();
    else
        SelectEntries(*list);
}

// Takes over the selection of one entry list and clears that of the other, so selected_ comes from
// one list at a time.
void DefaultSounds::SelectEntries(GuiListBox& list) {
    const auto nameAt = [&](int row) { return names_[static_cast<size_t>(list.GetItemData(row))]; };
    active_ = &list;
    selected_.clear();
    const TVArray<int> rows = list.GetSelectedItems();
    for (int i = 0; i < rows.Count(); ++i)
        selected_.push_back(nameAt(rows[i]));
    // With several entries selected, only the sounds of the current one are shown, though changes
    // reach them all. The lookup relies on listed names being in the set.
    if (const int current = list.GetSelection(); current >= 0) {
        sounds_->Clear();
        for (const MIDINamedPatch* const sound :
             dialog_.GetSet().FindBestSounds(nameAt(current))->patches)
            sounds_->AddString(sound->name);
    }
    EnableControl(kAddSound, true);
    EnableControl(kRemoveEffects, std::ranges::any_of(selected_, IsOfUser));
    UpdateSoundButtons();
    (&list == others_.get() ? instruments_ : others_)->SetItemSelected(-1, false);
}

// Needed after the lists are filled anew, as the rows behind selected_ are gone.
void DefaultSounds::ForgetSelection() {
    active_ = nullptr;
    selected_.clear();
    sounds_->Clear();
    EnableControl(kAddSound, false);
    EnableControl(kRemoveEffects, false);
    UpdateSoundButtons();
}

void DefaultSounds::UpdateSoundButtons() {
    const int count = sounds_->GetSelectedCount();
    EnableControl(kRemoveSounds, count > 0);
    // Several sounds can be removed at once, but only a single one can be moved.
    EnableControl(kMoveUp, count == 1);
    EnableControl(kMoveDown, count == 1);
}

// Entries are found by name at each call, because pointers to them could go stale when the list of
// entries grows or shrinks.
void DefaultSounds::ForSelectedEntries(const std::function<void(PatchGroup&)>& change) {
    for (PatchGroup& entry : dialog_.GetSet().EditBestSounds())
        if (std::ranges::find(selected_, entry.name) != selected_.end()) change(entry);
}

// ---- Sounds of the selected entries

void DefaultSounds::SoundChosen(const MIDINamedPatch& sound, int, StaveChannel*) {
    ForSelectedEntries([&](PatchGroup& entry) { entry.Add(sound); });
    sounds_->AddString(sound.name);
}

void DefaultSounds::RemoveSounds() {
    const TVArray<int> rows = sounds_->GetSelectedItems();
    // From the bottom up, as deleting a row shifts those below it: of rows 1 and 3, 3 goes first
    // and 1 is still right.
    for (int i = rows.Count() - 1; i >= 0; --i) {
        const String name = sounds_->GetText(rows[i]);
        ForSelectedEntries([&](PatchGroup& entry) {
            // Searched from the end, so the last sound of that name goes. The base of a reverse
            // iterator is one element further on, hence the step before erase. An entry without
            // the sound stays as it is.
            const auto last = std::find_if(entry.patches.rbegin(), entry.patches.rend(),
                                           [&](const auto* sound) { return sound->name == name; });
            if (last != entry.patches.rend()) entry.patches.erase(std::next(last).base());
        });
        sounds_->DeleteString(rows[i]);
    }
    UpdateSoundButtons();
}

void DefaultSounds::MoveSound(int step) {
    const TVArray<int> rows = sounds_->GetSelectedItems();
    if (rows.Count() != 1) return;
    const String name = sounds_->GetText(rows[0]);
    // The sound can stand at a different place in each entry, so each works out its own swap. With
    // a step of -1, a sound at 2 changes places with 1, while one at 0 would get -1 and stays.
    ForSelectedEntries([&](PatchGroup& entry) {
        const auto sound = FindSound(entry, name);
        if (sound == entry.patches.end()) return;
        const ptrdiff_t other = sound - entry.patches.begin() + step;
        if (other >= 0 && other < std::ssize(entry.patches))
            std::iter_swap(sound, entry.patches.begin() + other);
    });
    // Counted before the row is deleted: of 5 rows, row 4 with a step of 1 stays 4, which is the
    // end of the 4 rows left. The new row is selected so that the sound can be moved again.
    const int row = std::clamp(rows[0] + step, 0, sounds_->GetCount() - 1);
    sounds_->DeleteString(rows[0]);
    sounds_->InsertString(name, row);
    sounds_->SetItemSelected(row, true);
    UpdateSoundButtons();
}

// ---- Entries of the user's

void DefaultSounds::AddEffect() {
    NewEffectDialog dialog(this);
    if (!dialog.DoModal()) return;
    // After the colon comes GetName, not the name shown, because ListEntries looks that part up in
    // the catalogue.
    const String name =
        dialog.GetEffect().GetDialogName() + u":" + dialog.GetInstrument().GetName();
    if (dialog_.GetSet().FindBestSounds(name))
        return ShowMessage(String(ResId(Texts::EntryExists), ShowEntry(name)));
    // The entry must be in the set before SelectEntries looks up its sounds. The old selection is
    // cleared first, so that later changes reach the new entry alone.
    dialog_.GetSet().EditBestSounds().push_back({name, {}});
    instruments_->SetItemSelected(-1, false);
    instruments_->SetItemSelected(ListEntry(*instruments_, ShowEntry(name), name), true);
    SelectEntries(*instruments_);
}

void DefaultSounds::RemoveEffects() {
    if (!AskYesNo(ResId(Texts::DeleteSelectedEntries))) return;
    // Entries without a colon stay, even when they are selected too.
    std::erase_if(dialog_.GetSet().EditBestSounds(), [&](const PatchGroup& entry) {
        return IsOfUser(entry.name) && std::ranges::find(selected_, entry.name) != selected_.end();
    });
    // Listed anew at once, or rows would still lead to names that the set no longer has.
    ListEntries();
    ForgetSelection();
}

// Each entry has the sound of its own name, or none.
void DefaultSounds::Reset() {
    if (!AskYesNo(ResId(Texts::MatchSoundsByName))) return;
    MIDIDeviceType& set = dialog_.GetSet();
    std::unordered_map<String, const MIDINamedPatch*> sounds;
    for (const auto& sound : set.GetPatches())
        sounds.emplace(sound->name, sound.get());
    // Reaches entries that aren't listed too, and drops the sounds they had.
    for (PatchGroup& entry : set.EditBestSounds()) {
        entry.patches.clear();
        // The whole entry name is compared, colon included, so a user's entry gets a sound only if
        // one is called exactly that.
        const auto same = sounds.find(entry.name);
        if (same != sounds.end()) entry.Add(*same->second);
    }
    // Selecting again brings the shown sounds up to date.
    if (active_) SelectEntries(*active_);
}

bool DefaultSounds::OnCommand(int id, int, HWND) {
    // The table takes methods without arguments, so moving up and moving down are two methods.
    static constexpr struct {
        int id;
        void (DefaultSounds::*run)();
    } kButtons[] = {
        {kRemoveSounds, &DefaultSounds::RemoveSounds},   {kAddEffect, &DefaultSounds::AddEffect},
        {kRemoveEffects, &DefaultSounds::RemoveEffects}, {kMoveUp, &DefaultSounds::MoveSoundUp},
        {kMoveDown, &DefaultSounds::MoveSoundDown},      {kReset, &DefaultSounds::Reset}};
    for (const auto& button : kButtons)
        if (id == button.id) (this->*button.run)();
    if (id == kAddSound) addSound_->ShowMenu(); // by its key; the mouse opens it sooner
    return false;
}
