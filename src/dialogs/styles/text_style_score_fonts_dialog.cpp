/*
 * Offers three font boxes and changes the chosen fonts of the score in one edit. The first row of
 * each box stands for the font in use, and whatever stays there is skipped when storing. A choice
 * for signs in texts may select the music font that goes with it, and every change of a box
 * updates which looks can be ticked. Nothing reaches the score before OK.
 */
#include "dialogs/styles/text_style_score_fonts_dialog.h"

#include "core/resources/resource_number.h"
#include "graphics/font_lookup.h"
#include "gui/controls/font_name_combo_box.h"
#include "platform/dialogs.h"
#include "score/edits/score_fonts.h"
#include "score/edits/unmoved_signs.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/undo/edit_history.h"
#include "texts/text_styles.h"

namespace {

enum Control { kMusicFont = 813, kBold, kItalic, kMainText, kMusicText, kSpecialSigns = 1000 };
// Indexed by Font, as are boxes_ and the names in BuildControls: the three orders must change
// together.
constexpr int kBoxes[] = {kMainText, kMusicText, kMusicFont}; // in the order of Font

} // namespace

TextStyleScoreFontsDialog::TextStyleScoreFontsDialog(GuiWindow* parent, Music& music)
    : GuiDialog(ResId(777_dialog), parent), music_(music), musicFont_(GetMusicFont(music)) {}

TextStyleScoreFontsDialog::~TextStyleScoreFontsDialog() = default;

void TextStyleScoreFontsDialog::BuildControls() {
    const String current[] = {music_.GetExtras().baseTextFont.name,
                              music_.GetExtras().musicTextFont.name, musicFont_.GetName()};
    for (size_t i = 0; i < boxes_.size(); ++i) {
        boxes_[i] = std::make_unique<FontNameComboBox>(this, this, kBoxes[i]);
        // Inserted at row 0, ahead of the names of fonts, because IsUnchanged goes by the row and
        // not by the text.
        boxes_[i]->InsertString(String(ResId(Texts::UnchangedFontStart)) + current[i] +
                                    String(ResId(Texts::UnchangedFontEnd)),
                                0);
        boxes_[i]->SetSelection(0);
    }
    CheckButton(kSpecialSigns, true);
    UpdateEnabling();
}

bool TextStyleScoreFontsDialog::IsUnchanged(Font font) const {
    // Also true for a negative selection, when no row is chosen.
    return boxes_[font]->GetSelection() <= 0;
}

String TextStyleScoreFontsDialog::GetChoice(Font font) const {
    return boxes_[font]->GetText();
}

void TextStyleScoreFontsDialog::OnComboSelectionChanged(GuiComboBox* box) {
    // Only this box leads: a music font chosen by hand stays until the font of signs in texts is
    // changed again.
    if (box == boxes_[MusicText].get()) ChooseMatchingMusicFont();
    UpdateEnabling();
}

// The signs in texts and those of the music are drawn alike.
void TextStyleScoreFontsDialog::ChooseMatchingMusicFont() {
    FontNameComboBox& signs = *boxes_[Signs];
    if (IsUnchanged(MusicText)) return signs.SetSelection(0);
    for (const String& font : GetInstalledMusicFonts()) {
        const StringList& group = *FindMusicFontGroup(font);
        constexpr auto text = static_cast<int>(MusicFontRole::MusicText);
        if (group.Count() <= text || group[text] != GetChoice(MusicText)) continue;
        // Starts at 1, as row 0 is the entry for no change. When no group matches, or its font is
        // not in the box, the selection stays as it was.
        for (int i = 1; i < signs.GetCount(); ++i)
            if (signs.GetItemText(i) == font) return signs.SetSelection(i);
    }
}

// Music fonts have one look alone.
void TextStyleScoreFontsDialog::UpdateEnabling() {
    const bool isUnchanged = IsUnchanged(Signs);
    const bool hasLooks = !isUnchanged && !FindMusicFontGroup(GetChoice(Signs));
    EnableControl(kBold, hasLooks);
    EnableControl(kItalic, hasLooks);
    EnableControl(kSpecialSigns, !isUnchanged);
    if (!isUnchanged) return;
    // Back at the unchanged entry, the greyed boxes show the looks of the present font again, not
    // ticks left from another choice.
    CheckButton(kBold, musicFont_.IsBold());
    CheckButton(kItalic, musicFont_.IsItalic());
}

void TextStyleScoreFontsDialog::Store() {
    const ScopedEdit edit(music_, ResId(Texts::ChangeFonts).GetString());
    const UnmovedSigns signs(music_);
    if (!IsUnchanged(MainText)) SetMainTextFont(music_, GetChoice(MainText), edit);
    if (!IsUnchanged(MusicText)) SetMusicTextFont(music_, GetChoice(MusicText), edit);
    if (!IsUnchanged(Signs)) {
        // A greyed look counts as not chosen. If bold was ticked for an ordinary font and a music
        // font is selected next, the tick may remain but the new font is not bold.
        const auto isChosen = [&](int id) { return IsEnabled(id) && IsButtonChecked(id); };
        const FontFace font(GetChoice(Signs), isChosen(kBold), isChosen(kItalic));
        // Choosing the present font by its name, with the same looks, changes nothing.
        if (!(font == musicFont_)) SetMusicFont(music_, font, IsButtonChecked(kSpecialSigns), edit);
    }
    signs.Follow(edit);
}

bool TextStyleScoreFontsDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK) Store();
    if (id == IDOK || id == IDCANCEL) EndModal(id == IDOK);
    return false;
}
