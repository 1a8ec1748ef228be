/*
 * Tells the texts that playback reads from all other items, by a flag in their style.
 */
#include "playback/words/played_text.h"

#include "score/housestyle/text_style.h"
#include "score/text/text_item.h"

bool IsPlayed(const Text& text) {
    const TextStyle* const style = text.GetTextStyle();
    return style && style->HasFlag(TextStyle::Plays);
}

const Text* AsPlayedText(const Item& item) {
    // The cast below is valid only after this check.
    if (item.TypeId() != TypeCode::Text) return nullptr;
    const auto& text = static_cast<const Text&>(item);
    return IsPlayed(text) ? &text : nullptr;
}
