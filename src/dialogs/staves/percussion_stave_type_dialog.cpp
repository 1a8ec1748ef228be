/*
 * Edits the percussion sounds of a stave type: which head stands at which place, the pitch it is
 * written with and what it plays. The selection is kept as a place and an index, and GetSelected
 * looks the sound up in the draft's pitch map each time. Edits go through Change, which alters a
 * copy of the map, gives it to the draft and refreshes the stave. PlaceSound puts in new sounds
 * and moves old ones. With no sound selected the fields hold the choices for a new one, which
 * AddSoundAt reads when the stave is clicked.
 */
#include "dialogs/staves/percussion_stave_type_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/notehead_combo_box.h"
#include "dialogs/sounds/drum_kit_sound_control.h"
#include "dialogs/sounds/note_combo.h"
#include "dialogs/staves/stave_type_draft.h"
#include "gui/cursor.h"
#include "platform/controls.h"
#include "score/music.h"
#include "score/notes/note.h"
#include "texts/signs.h"

#include <algorithm>

namespace {

enum Control {
    kStave = 112,
    kHead = 113,
    kSound = 114,
    kAdd = 115,
    kDelete = 117,
    kPlaysPitch = 126,
    kPlayedNote = 127,
    kWrittenNote = 128,
    kPlayedOctave = 133,
    kWrittenOctave = 135,
    kArrows = 2093,
};

constexpr int kLowestOctave = -1;
constexpr int kHighestOctave = 8;
constexpr int kKeysInOctave = 12;
constexpr int kHighestKey = 127;

// Of the stave's picture.
constexpr int kUnitsInPixel = 3;
constexpr int kUnitsInStep = 16;

void Remove(PitchMap::SoundList& sounds, int index) {
    sounds.erase(sounds.begin() + index);
}

} // namespace

// The stave, with another pointer while it waits for the place of a new sound.
class PercussionPlaces : public PercussionStaveControl {
public:
    using PercussionStaveControl::PercussionStaveControl;

    // A cursor exists only while the stave waits, so the pointer also serves as the flag that
    // OnSetCursor tests.
    void SetWaiting(bool isWaiting) {
        cursor_.reset();
        if (isWaiting) cursor_ = std::make_unique<Cursor>(ResId(2104_cursor));
    }
    bool OnSetCursor() override {
        if (cursor_) cursor_->Set();
        // True tells Windows that the cursor has been set, which keeps the usual one from
        // replacing it.
        return cursor_ != nullptr;
    }

private:
    std::unique_ptr<Cursor> cursor_;
};

PercussionStaveTypeDialog::PercussionStaveTypeDialog(GuiPropertySheet* sheet, StaveTypeDraft& draft,
                                                     Music& music, PlayKey play)
    : PropertySheetPage(ResId(1120_dialog), sheet, ResId(Texts::PercussionPage).GetString()),
      draft_(draft), music_(music), play_(std::move(play)) {}

// Has to follow the definition of PercussionPlaces, which unique_ptr must know in full to delete
// it.
PercussionStaveTypeDialog::~PercussionStaveTypeDialog() = default;

void PercussionStaveTypeDialog::BuildControls() {
    // The rest of the page uses the pitch map without a check, so a type that has none gets its
    // line count set once more first.
    if (!draft_.Get().GetPitchMap()) draft_.Get().SetStaveLines(draft_.Get().StaveLines);
    stave_ = std::make_unique<PercussionPlaces>(this, kStave, draft_.Get(), music_, *this);
    heads_ = std::make_unique<NoteheadComboBox>(this, this, kHead);
    heads_->SetMusic(music_);
    heads_->SetSelection(0);
    written_ = MakePitchFields(kWrittenNote, kWrittenOctave);
    played_ = MakePitchFields(kPlayedNote, kPlayedOctave);
    sounds_ = std::make_unique<DrumKitSoundControl>(this, kSound, String());
    arrows_ = std::make_unique<UpDownControl>(this, kArrows);
    arrows_->SetListener(this);
    // Must come last, since showing the sound writes to all the fields made above.
    SelectFirst();
}

// The number of lines may be another one now.
void PercussionStaveTypeDialog::Activate() {
    stave_->SetStaveType(draft_.Get());
    ShowSound();
}

// --- Pitches: a key of the octave, and the octave ---

PercussionStaveTypeDialog::PitchFields PercussionStaveTypeDialog::MakePitchFields(int noteId,
                                                                                  int octaveId) {
    PitchFields fields{std::make_unique<NoteCombo>(this, this, noteId, false),
                       std::make_unique<GuiComboBox>(this, this, octaveId)};
    for (int octave = kLowestOctave; octave <= kHighestOctave; ++octave)
        fields.octave->AddString(String(octave));
    ShowPitch(fields, NaturalPitch(PitchMap::kMiddleStep));
    return fields;
}

// Pitches count two units to a key, so the highest is 254, which still fits the uint8_t fields of
// a sound. The first item of the octave list is octave -1, hence the offset.
int PercussionStaveTypeDialog::GetPitch(const PitchFields& fields) {
    return std::min(fields.note->GetPitch(fields.octave->GetSelection() + kLowestOctave),
                    2 * kHighestKey);
}

// A pitch of 120 is key 60: item 0 of the notes and item 5 of the octaves, which reads 4.
void PercussionStaveTypeDialog::ShowPitch(const PitchFields& fields, int pitch) {
    const int key = pitch / 2;
    fields.note->SetSelection(key % kKeysInOctave);
    fields.octave->SetSelection(std::min(key / kKeysInOctave, kHighestOctave - kLowestOctave));
}

// --- The selected sound ---

int PercussionStaveTypeDialog::GetPosition(const Place& place) const {
    // The place is kept as a distance from the middle, so it follows the middle when the lines
    // change: with the middle at 10, position 13 is kept as 3, and with the middle at 12 it is
    // read as 15.
    return draft_.Get().GetPitchMap()->GetCentralPosIndex() + place.fromMiddle;
}

const DrumKitSound* PercussionStaveTypeDialog::GetSelected() const {
    if (!selected_) return nullptr;
    const PitchMap::SoundList& sounds = draft_.Get().GetPitchMap()->At(GetPosition(*selected_));
    // Points into the draft's own map, so the pointer must not be kept across a Change.
    return &sounds[static_cast<size_t>(selected_->index)];
}

void PercussionStaveTypeDialog::SelectFirst() {
    const PitchMap& places = *draft_.Get().GetPitchMap();
    // Higher positions lie higher on the stave, so this finds the topmost place that has a sound.
    for (int position = places.Count() - 1; position >= 0; --position)
        if (!places.At(position).empty()) return SelectSound(position, 0);
    ClearSelection();
}

void PercussionStaveTypeDialog::SelectSound(int position, int index) {
    selected_ = Place{position - draft_.Get().GetPitchMap()->GetCentralPosIndex(), index};
    ShowSound();
}

void PercussionStaveTypeDialog::ClearSelection() {
    selected_.reset();
    ShowSound();
}

void PercussionStaveTypeDialog::ShowSound() {
    const DrumKitSound* const sound = GetSelected();
    stave_->SelectSound(sound);
    // Without a selection the fields keep what they show, ready for a new sound.
    if (sound) {
        heads_->SetSelection(sound->NoteHead);
        ShowPitch(written_, sound->MIDIInputPitch);
        CheckButton(kPlaysPitch, sound->UseHardWiredPitch);
        if (sound->UseHardWiredPitch) ShowPitch(played_, sound->HardWiredPitch);
        sounds_->SelectString(sound->Sound);
    }
    EnableFields();
}

// Head and sound can be chosen for a new sound too.
void PercussionStaveTypeDialog::EnableFields() {
    const bool playsPitch = IsButtonChecked(kPlaysPitch);
    EnableControl(kPlayedNote, playsPitch);
    EnableControl(kPlayedOctave, playsPitch);
    EnableControl(kSound, !playsPitch);
    // A new sound takes its written pitch from the place clicked, so these fields are of use only
    // for a selected sound.
    for (const int id : {kDelete, kWrittenNote, kWrittenOctave, kArrows})
        EnableControl(id, selected_.has_value() && !isAdding_);
}

void PercussionStaveTypeDialog::Change(const std::function<void(PitchMap&)>& change) {
    PitchMap places = *draft_.Get().GetPitchMap();
    change(places);
    draft_.Get().SetPitchMap(places);
    stave_->SetStaveType(draft_.Get());
    // Looks the sound up again, as the map has been replaced. The selection must therefore fit the
    // new map or be empty by now.
    stave_->SelectSound(GetSelected());
}

// For changes that leave the sound at its place and index; others go through PlaceSound.
void PercussionStaveTypeDialog::ChangeSelected(const std::function<void(DrumKitSound&)>& change) {
    if (!selected_) return;
    Change([&](PitchMap& places) {
        change(places.At(GetPosition(*selected_))[static_cast<size_t>(selected_->index)]);
    });
    Audition();
}

void PercussionStaveTypeDialog::ChangeSoundByFields() {
    ChangeSelected([&](DrumKitSound& sound) {
        sound.UseHardWiredPitch = IsButtonChecked(kPlaysPitch);
        // Only the kind of playing that is switched on is stored. If no drum sound is chosen, the
        // old name stays.
        if (sound.UseHardWiredPitch)
            sound.HardWiredPitch = static_cast<uint8_t>(GetPitch(played_));
        else if (sounds_->GetSelection() >= 0)
            sound.Sound = sounds_->GetItemText(sounds_->GetSelection());
    });
}

void PercussionStaveTypeDialog::OnComboSelectionChanged(GuiComboBox* combo) {
    if (combo == played_.note.get() || combo == played_.octave.get()) return ChangeSoundByFields();
    if (combo != heads_.get())
        return ChangeSelected([&](DrumKitSound& sound) {
            sound.MIDIInputPitch = static_cast<uint8_t>(GetPitch(written_));
        });
    if (!selected_) return;
    // A copy, because the original sits in the map that PlaceSound replaces. Going that way lets
    // Insert settle the index anew for the changed head.
    DrumKitSound sound = *GetSelected();
    sound.NoteHead = static_cast<uint16_t>(heads_->GetSelection());
    PlaceSound(sound, GetPosition(*selected_));
    Audition();
}

void PercussionStaveTypeDialog::PlaceSound(const DrumKitSound& sound, int position) {
    // Emptied before the change, since Change ends by looking up the selection, and the old index
    // may no longer exist once the sound is out.
    const std::optional<Place> old = std::exchange(selected_, std::nullopt);
    int index = 0;
    Change([&](PitchMap& places) {
        // Taken out before the insertion, so that the index from Insert is right for the finished
        // list.
        if (old) Remove(places.At(GetPosition(*old)), old->index);
        index = places.Insert(position, sound);
    });
    SelectSound(position, index);
}

// It moves to the next place, and its written pitch with it.
void PercussionStaveTypeDialog::UpDownDelta(int delta, int) {
    if (!selected_) return;
    DrumKitSound sound = *GetSelected();
    const int step = StepOfPitch(sound.MIDIInputPitch);
    // What the pitch has beyond the natural one of its step is carried along: if the natural is
    // 120 and the sound has 122, a move to a step with natural 124 gives 126.
    const int accidental = sound.MIDIInputPitch - NaturalPitch(step);
    const int last = draft_.Get().GetPitchMap()->Count() - 1;
    const int old = GetPosition(*selected_);
    const int position = std::clamp(old - delta, 0, last);
    // Measured after the clamp, so a sound at either end keeps its pitch as well as its place.
    const int moved = position - old;
    if (moved == 0) return;
    sound.MIDIInputPitch = static_cast<uint8_t>(NaturalPitch(step + moved) + accidental);
    PlaceSound(sound, position);
}

// --- New ones ---

void PercussionStaveTypeDialog::SetAdding(bool isAdding) {
    isAdding_ = isAdding;
    CheckButton(kAdd, isAdding);
    stave_->SetWaiting(isAdding);
    // Has to follow the assignment of isAdding_, which it reads.
    EnableFields();
}

int PercussionStaveTypeDialog::GetPositionAt(int y) const {
    const int above = (stave_->GetClientRectangle().bottom / 2 - y) * kUnitsInPixel;
    const int centre = draft_.Get().GetPitchMap()->GetCentralPosIndex();
    // Half a step is added to round to the nearest place: 10 pixels above the middle are 30 units,
    // and 30 + 8 over 16 gives 2 places up. The middle is added before the division because
    // integer division rounds negative numbers towards zero, which would put clicks below the
    // middle too high.
    return std::max((centre * kUnitsInStep + above + kUnitsInStep / 2) / kUnitsInStep, 0);
}

void PercussionStaveTypeDialog::AddSoundAt(int y) {
    // Done first, so the waiting ends even if no sound can be added.
    SetAdding(false);
    DrumKitSound sound;
    sound.NoteHead = static_cast<uint16_t>(std::max(heads_->GetSelection(), 0));
    sound.UseHardWiredPitch = IsButtonChecked(kPlaysPitch);
    sound.HardWiredPitch = static_cast<uint8_t>(GetPitch(played_));
    if (sounds_->GetSelection() >= 0) sound.Sound = sounds_->GetItemText(sounds_->GetSelection());
    // Neither a pitch nor a drum sound to play, so nothing is added.
    if (!sound.UseHardWiredPitch && sound.Sound.IsEmpty()) return;
    const int position = GetPositionAt(y);
    sound.MIDIInputPitch =
        static_cast<uint8_t>(NaturalPitch(draft_.Get().GetPitchMap()->PositionToPitch(position)));
    // PlaceSound takes out the selected sound; without this the new one would replace it.
    selected_.reset();
    PlaceSound(sound, position);
    Audition();
}

void PercussionStaveTypeDialog::DeleteSelected() {
    if (!selected_) return;
    const Place old = *selected_;
    // Cleared before the change for the same reason as in PlaceSound.
    selected_.reset();
    Change([&](PitchMap& places) { Remove(places.At(GetPosition(old)), old.index); });
    SelectFirst();
}

// --- Clicks ---

void PercussionStaveTypeDialog::PercussionStaveClicked(const DrumKitSound* sound, int position,
                                                       int y) {
    // While adding, only the height of the click counts, even if it hits a sound.
    if (isAdding_) return AddSoundAt(y);
    if (!sound) return ClearSelection();
    const PitchMap::SoundList& sounds = draft_.Get().GetPitchMap()->At(position);
    // The difference gives the index only if the pointer belongs to the draft's list at this
    // position.
    SelectSound(position, static_cast<int>(sound - sounds.data()));
    Audition();
}

void PercussionStaveTypeDialog::Audition() const {
    const DrumKitSound* const sound = GetSelected();
    if (!sound || !play_) return;
    // The fixed pitch is halved to get a key, 120 to 60. A drum sound is looked up by name, and
    // one without a key stays silent.
    const std::optional<uint8_t> key = sound->UseHardWiredPitch
                                           ? std::optional<uint8_t>(sound->HardWiredPitch >> 1)
                                           : FindDrumKey(GetDefaultDrumNotes(), sound->Sound);
    if (key) play_(std::min<uint8_t>(*key, kHighestKey));
}

bool PercussionStaveTypeDialog::OnCommand(int id, int code, HWND) {
    // A second press calls the adding off.
    if (id == kAdd) SetAdding(!isAdding_);
    if (id == kDelete) DeleteSelected();
    if (id == kPlaysPitch) {
        // The fields are switched first, then the selected sound, if there is one, takes over the
        // new state and is played.
        EnableFields();
        ChangeSoundByFields();
    }
    if (id == kSound && code == CBN_SELCHANGE) ChangeSoundByFields();
    return false;
}
