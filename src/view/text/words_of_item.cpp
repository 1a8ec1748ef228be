/*
 * Finds the words of an item by trying it as a Text, then as a LyricItem; for other kinds WordsOf
 * gives null, which StyleOf passes on.
 */
#include "view/text/words_of_item.h"

#include "score/lyrics/lyric_item.h"
#include "score/text/text_item.h"

StyledString* WordsOf(Item* item) {
    if (auto* const text = As<Text>(item)) return &text->GetStyledString();
    auto* const lyric = As<LyricItem>(item);
    return lyric ? &lyric->GetStyledString() : nullptr;
}

int WordsPartOf(const Item& item) {
    return item.TypeId() == TypeCode::LyricItem ? LyricItem::kTextPart : 0;
}

TextStyle* StyleOf(Item* item) {
    const StyledString* const words = WordsOf(item);
    return words ? words->GetTextStyle() : nullptr;
}
