/*
 * Recognises tempo texts by the id of their text style, not by their words; without a style the
 * answer is no.
 */
#include "score/text/tempo_text.h"

#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/text/system_text_item.h"

bool SaysTempo(const TextStyle* style) {
    return style && (style->GetId() == StyleIds::TextSystemTempo ||
                     style->GetId() == StyleIds::TextSystemMetronome);
}

// The type must be checked first, as the cast relies on it.
bool IsTempoInWords(const Item& item) {
    if (item.TypeId() != TypeCode::SystemTextItem) return false;
    const TextStyle* const style = static_cast<const Text&>(item).GetTextStyle();
    return style && style->GetId() == StyleIds::TextSystemTempo;
}
