#include "score/text/tempo_text.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/staves/system_stave.h"
#include "score/text/page_texts.h"
#include "score/text/system_text_item.h"

#include <algorithm>

bool SaysTempo(const TextStyle* style) {
    return style && (style->GetId() == StyleIds::TextSystemTempo ||
                     style->GetId() == StyleIds::TextSystemMetronome);
}

bool IsTempoInWords(const Item& item) {
    if (item.TypeId() != TypeCode::SystemTextItem) return false;
    const TextStyle* const style = static_cast<const Text&>(item).GetTextStyle();
    return style && style->GetId() == StyleIds::TextSystemTempo;
}

bool BeginsWithOwnTempo(const Music& music, int bar) {
    if (bar <= 1) return false;
    const auto isAtStart = [](const Item* item) {
        return item->Position() <= 0 && IsTempoInWords(*item);
    };
    const bool beginsSection =
        music.GetScoreBar(bar - 1).IsSectionEnd(kFullScore) &&
        std::ranges::any_of(music.GetSystemStave().GetBarAt(bar)->Items(), isAtStart);
    return beginsSection || BeginsSong(music, bar);
}
