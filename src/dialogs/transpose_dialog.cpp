/*
 * Asks for a transposition and turns the chosen direction, interval and quality into steps and
 * quarter tones. The choices start from those last accepted and are stored again by Accept;
 * cancelling leaves them alone. Whether keys can be transposed depends on the caller and on the
 * quality.
 */
#include "dialogs/transpose_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "texts/dialogs.h"

#include <iterator>

namespace {

enum Control {
    kUp = 100,
    kDown = 101,
    kInterval = 102,
    kQuality = 104,
    kKeys = 107,
    kDoubleAccidentals = 108,
};

// The fifteen intervals use the texts 1450 to 1464, right up to the first quality at 1465.
constexpr int kFirstIntervalText = 1450_text; // from the unison, one for each step
constexpr int kFirstQualityText = 1465_text;

// Semitones of the major and perfect intervals, by their steps.
constexpr int kSemitones[] = {0, 2, 4, 5, 7, 9, 11, 12, 14, 16, 17, 19, 21, 23, 24};
// What a quality adds: augmented, major or perfect, minor or diminished.
constexpr int kQualitySemitones[] = {1, 0, -1, 0};
// The row of the last quality, which adds no semitones.
constexpr int kWithinKey = 3;

// For the next time.
struct Choice {
    bool isUp = true;
    // Rows of the two boxes: at first an octave, 12 semitones, in its perfect form.
    int interval = 7;
    int quality = 1;
    bool keys = true;
    bool doubleAccidentals = true;
};
Choice last;

} // namespace

TransposeDialog::TransposeDialog(GuiWindow* parent, bool canTransposeKeys)
    : GuiDialog(ResId(1250_dialog), parent), canTransposeKeys_(canTransposeKeys) {}

void TransposeDialog::BuildControls() {
    intervals_ = std::make_unique<GuiComboBox>(this, this, kInterval);
    for (int i = 0; i < static_cast<int>(std::size(kSemitones)); ++i)
        intervals_->AddString(ResId(kFirstIntervalText + i).GetString());
    qualities_ = std::make_unique<GuiComboBox>(this, this, kQuality);
    for (int i = 0; i < static_cast<int>(std::size(kQualitySemitones)); ++i)
        qualities_->AddString(ResId(kFirstQualityText + i).GetString());
    intervals_->SetSelection(last.interval);
    qualities_->SetSelection(last.quality);
    CheckButton(last.isUp ? kUp : kDown, true);
    CheckButton(kKeys, canTransposeKeys_ && last.keys);
    if (!canTransposeKeys_) SetControlText(kKeys, ResId(Texts::KeysNeedWholeBars));
    CheckButton(kDoubleAccidentals, last.doubleAccidentals);
    // Called directly, so that the box for keys is enabled or greyed to suit the starting quality.
    OnComboSelectionChanged(qualities_.get());
}

// Within its key the music keeps it.
void TransposeDialog::OnComboSelectionChanged(GuiComboBox*) {
    EnableControl(kKeys, canTransposeKeys_ && qualities_->GetSelection() != kWithinKey);
}

void TransposeDialog::Accept() {
    // A greyed box was not the user's choice, so the earlier one is kept for the next time.
    if (IsEnabled(kKeys)) last.keys = IsButtonChecked(kKeys);
    last.isUp = IsButtonChecked(kUp);
    last.interval = intervals_->GetSelection();
    last.quality = qualities_->GetSelection();
    last.doubleAccidentals = IsButtonChecked(kDoubleAccidentals);

    const int direction = last.isUp ? 1 : -1;
    interval_.steps = direction * last.interval;
    // A minor third down has interval 2 and quality 2: 4 - 1 = 3 semitones, so -6 quarter tones
    // and -2 steps.
    interval_.quarterTones =
        direction * 2 * (kSemitones[last.interval] + kQualitySemitones[last.quality]);
    interval_.spelling = last.quality == kWithinKey ? ChordEditor::Spelling::WithinKey
                                                    : ChordEditor::Spelling::Chromatic;
    interval_.doubleAccidentals = last.doubleAccidentals;
    // False while the box is greyed, even if last.keys is still true.
    interval_.keys = IsEnabled(kKeys) && last.keys;
    EndModal(true);
}
