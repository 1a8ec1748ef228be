/*
 * Sets how chord diagrams and tablature are drawn. BuildControls binds most controls through the
 * base class, but the text of the fret number and the count of frets have writers of their own.
 * Two check boxes enable the fields that depend on them, and a button opens the dialog of chord
 * names from within the sheet.
 */
#include "dialogs/engraving/hs_frame_dialog.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "dialogs/chords/edit_chord_names_dialog.h"
#include "gui/controls/masked_combo_box.h"
#include "score/music.h"
#include "texts/engraving.h"
#include "texts/gui.h"

namespace {

enum Control {
    kChordNames = 333,
    kTopLine = 518,
    kLongStrings = 521,
};

} // namespace

HS_FrameDialog::HS_FrameDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::GuitarDiagramsAndTabPage, 826_dialog) {}

void HS_FrameDialog::BuildControls() {
    BindDistance(506, ENGRAVING_RULE(FrameCellWidth));
    BindDistance(507, ENGRAVING_RULE(FrameCellHeight));
    SetControlText(510, GetRules().GetFretnumStr());
    // A Setting carries numbers only, so this text is read and written directly.
    BindWriter([this] { GetRules().SetFretnumStr(GetControlText(510), GetEdit()); });
    BindDistance(513, ENGRAVING_RULE(OpenSymbolRadius));
    BindDistance(515, ENGRAVING_RULE(CrossLineLength));
    BindDistance(517, ENGRAVING_RULE(ExtendedLength));
    BindDistance(522, ENGRAVING_RULE(NameYOffset));
    BindCheckBox(kTopLine, ENGRAVING_RULE(ShowTopLine));
    BindButtons(ENGRAVING_RULE(LeftOfFrame), {{519, 1}, {520, 0}});
    BindCheckBox(kLongStrings, ENGRAVING_RULE(ExtendStrings));
    BindFrets();
    BindPen(508, StyleIds::PenGuitarframe);
    BindPen(514, StyleIds::PenGuitarframeO);
    BindPen(516, StyleIds::PenGuitarframeX);
    BindPen(509, StyleIds::PenGuitarframeTop);
    BindCheckBox(340, ENGRAVING_RULE(UseFullInTabBends));
    BindCheckBox(342, ENGRAVING_RULE(UseArrowsInTabBends));
    BindCheckBox(344, ENGRAVING_RULE(DrawGraceNotesWithTabLetters));
    BindButtons(ENGRAVING_RULE(FingeringsPosition), {{524, 0}, {525, 1}});
    BindDistance(526, ENGRAVING_RULE(FingeringsDistance));
    BindStyleButton(252, [] { return StyleIds::TextStaffTabNumbers; });
    // Comes after the bindings, as it reads the boxes they have checked.
    EnableLengths();
}

void HS_FrameDialog::BindFrets() {
    auto frets = std::make_unique<MaskedComboBox>(this, nullptr, 511,
                                                  EditMask(ResId(Texts::Digits).GetString()));
    constexpr int fewest = 4, usualMost = 8;
    for (int count = fewest; count <= usualMost; ++count)
        frets->AddString(String(count));
    frets->SelectString(String(GetRules().GetNumFrets()));
    // The reference is to the control itself, not to the pointer, so it stays valid when Keep
    // takes over ownership below.
    BindWriter([this, &box = *frets] {
        constexpr int most = 24;
        const int count = box.GetText().ToInt();
        // The list offers 4 to 8, but other numbers can be typed. A count such as 0 or 25 leaves
        // both rules as they were.
        if (count < 1 || count > most) return;
        MusicOptions& rules = GetRules();
        rules.SetNumFrets(count, GetEdit());
        // The separation is kept below the count of frets: with 5 frets, a separation of 5 or more
        // becomes 4.
        if (rules.GetMaxSeparation() >= count) rules.SetMaxSeparation(count - 1, GetEdit());
    });
    Keep(std::move(frets));
}

// Field 509 is the pen of the top line and 517 the length of the extended strings; each can be
// used only while its box is checked.
void HS_FrameDialog::EnableLengths() {
    EnableControl(509, IsButtonChecked(kTopLine));
    EnableControl(517, IsButtonChecked(kLongStrings));
}

bool HS_FrameDialog::OnCommand(int id, int code, HWND control) {
    if (id == kTopLine || id == kLongStrings) EnableLengths();
    // Runs while the sheet stays open, and is given the music but not the edit of the sheet.
    if (id == kChordNames) EditChordNamesDialog(this, GetMusic()).DoModal();
    return HouseStylePage::OnCommand(id, code, control);
}
