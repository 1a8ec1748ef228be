/*
 * Shows each note style of the score as a row with its number and two heads. SetMusic makes one
 * row for each style, and the row is the index of the style when it is drawn.
 */
#include "dialogs/controls/notehead_combo_box.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/music.h"

namespace {

constexpr int kNumberX = 16;
constexpr int kHeadsX = 96; // behind the number

} // namespace

void NoteheadComboBox::SetMusic(Music& music) {
    MusicComboBox::SetMusic(music);
    Clear();
    for (size_t i = 0; i < music.GetHouseStyle().NoteStyles().size(); ++i)
        AddString(String(static_cast<int>(i)));
}

void NoteheadComboBox::DrawEntry(MusicPainter& painter, int row, int width, int height) const {
    const auto& styles = GetMusic().GetHouseStyle().NoteStyles();
    // The rows were counted in SetMusic, so a house style that has since become shorter may have
    // no style for this one.
    if (row >= static_cast<int>(styles.size())) return;
    const NoteStyle& style = *styles[static_cast<size_t>(row)];
    const int middle = height / 2;
    // The room behind the number is halved: a width of 392 gives 148, which centres slot 0 at 170
    // and slot 1 at 318.
    const int distance = (width - kHeadsX) / 2;
    for (const int slot : {NoteStyle::Black, NoteStyle::Minim})
        DrawCentred(painter, style.GetNotehead(slot), kHeadsX + distance / 2 + slot * distance,
                    middle);
    painter.ClearForcedColour(); // the heads alone are marked
    MusicPicturePainter::DrawNumber(painter, row, kNumberX, middle);
}
