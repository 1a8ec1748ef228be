/*
 * Declares the page that edits the sounds of a percussion stave in a draft shared with its owner.
 * Clicks on the stave, choices in the combo boxes and steps of the arrows come in through three
 * callback interfaces that the page itself implements. The selection is kept as numbers in an
 * optional, and two equal pairs of fields hold a note and an octave each.
 */
#pragma once

#include "dialogs/sounds/percussion_stave_control.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/up_down_control.h"
#include "gui/dialogs/property_sheet_page.h"

#include <functional>
#include <memory>
#include <optional>

class DrumKitSoundControl;
class GuiComboBox;
class NoteCombo;
class NoteheadComboBox;
class PercussionPlaces;
class PitchMap;
class StaveTypeDraft;

// The page of a percussion stave with its sounds: where each stands, with which notehead, and what
// it plays.
class PercussionStaveTypeDialog : public PropertySheetPage,
                                  public PercussionStaveControlCallback,
                                  public ComboBoxCallback,
                                  public UpDownControlCallback {
public:
    using PlayKey = std::function<void(uint8_t key)>;
    // The draft and the music are kept as references and must outlive the page; `play` is kept as
    // the page's own function object.
    PercussionStaveTypeDialog(GuiPropertySheet* sheet, StaveTypeDraft& draft, Music& music,
                              PlayKey play);
    // Has to be defined where the control classes are complete: here they are only declared, and
    // the unique pointers must be able to delete them.
    ~PercussionStaveTypeDialog() override;

    void BuildControls() override;
    void Activate() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    // Holds no pointer to the sound, so it can't dangle when the draft replaces its sounds, but it
    // has to be looked up again for each use.
    struct Place {      // of a sound in the draft
        int fromMiddle; // as the places move when the stave gets other lines
        int index;
    };
    struct PitchFields {
        std::unique_ptr<NoteCombo> note;
        std::unique_ptr<GuiComboBox> octave;
    };

    void PercussionStaveClicked(const DrumKitSound* sound, int position, int y) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void UpDownDelta(int delta, int controlId) override;

    PitchFields MakePitchFields(int noteId, int octaveId);
    // Static, like ShowPitch: both work on the fields they are given, so one pair of methods can
    // serve written_ and played_ alike.
    static int GetPitch(const PitchFields& fields);
    static void ShowPitch(const PitchFields& fields, int pitch);

    int GetPosition(const Place& place) const;
    const DrumKitSound* GetSelected() const;
    void SelectFirst(); // the highest
    void SelectSound(int position, int index);
    void ClearSelection();
    void ShowSound();
    void EnableFields();
    void Change(const std::function<void(PitchMap&)>& change);
    void ChangeSelected(const std::function<void(DrumKitSound&)>& change);
    void ChangeSoundByFields();

    void PlaceSound(const DrumKitSound& sound, int position); // the selected one leaves its place

    int GetPositionAt(int y) const;
    void AddSoundAt(int y);
    void SetAdding(bool isAdding);
    void DeleteSelected();
    void Audition() const;

    StaveTypeDraft& draft_;
    Music& music_;
    const PlayKey play_;
    // Empty while no sound is selected, so it must be tested before a place is read from it.
    std::optional<Place> selected_;
    bool isAdding_ = false;

    std::unique_ptr<PercussionPlaces> stave_;
    std::unique_ptr<NoteheadComboBox> heads_;
    PitchFields written_;
    PitchFields played_;
    std::unique_ptr<DrumKitSoundControl> sounds_;
    std::unique_ptr<UpDownControl> arrows_;
};
