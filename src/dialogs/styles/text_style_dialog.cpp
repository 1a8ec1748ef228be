/*
 * Lets the user edit a copy of a text style on five pages, and brings the copy into the score only
 * when it was accepted and differs from the style.
 */
#include "dialogs/styles/text_style_dialog.h"

#include "score/edits/unmoved_signs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/stream/score_out_memory.h"
#include "score/undo/edit_history.h"
#include "texts/text_styles.h"

namespace {

std::vector<uint8_t> ToBytes(const TextStyle& style) {
    ScoreOutMemory memory;
    style.Serialize(memory);
    return memory.Finish();
}

} // namespace

TextStyleDialog::TextStyleDialog(GuiWindow* parent, TextStyle& style, const Music& music)
    : TabbedPropertySheet(parent, ResId(Texts::TextStyle), pages_), general_(this, style, music),
      border_(this, style), alignment_(this, style), vertical_(this, style, music),
      repeat_(this, style), pages_{&general_, &border_, &alignment_, &vertical_, &repeat_} {}

bool EditTextStyle(GuiWindow* parent, TextStyle& style, Music& music) {
    TextStyle edited(style);
    if (!TextStyleDialog(parent, edited, music).Run()) return false;
    // Comparing the serialized bytes finds a change in whatever the style writes out. Equal bytes
    // return before an edit is opened, yet the result is true, as the user did accept.
    if (ToBytes(edited) == ToBytes(style)) return true;
    const ScopedEdit edit(music, ResId(Texts::EditTextStyle).GetString());
    // Built before the style changes and followed up inside the same edit.
    const UnmovedSigns signs(music);
    ChangeStyle(music.GetHouseStyle().TextStyles(), style, edited, edit);
    signs.Follow(edit);
    return true;
}
