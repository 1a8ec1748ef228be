#include "exchange/musicxml/nodes/lyric_node.h"

#include "document/import/score_texts.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "exchange/musicxml/text_placement.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/text_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/text/score_text_source.h"

#include <algorithm>
#include <iterator>

namespace {

// Songs with more verses than the house style has lines get styles of their own, a line further
// down each.
StyleId AddVerseStyle(Music& music, int verse) {
    constexpr int mostVerses = 20;
    constexpr int lastLine = 5;
    StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    const TextStyle* const last = styles.Find(StyleIds::TextStaffSpaceHypenLyricsVerse5);
    const TextStyle* const before = styles.Find(StyleIds::TextStaffSpaceHypenLyricsVerse4);
    if (!last || !before) return StyleIds::TextStaffSpaceHypenLyricsVerse5;
    verse = std::min(verse, mostVerses);
    const String name = last->GetName().Replace(String(lastLine), String(verse));
    if (const TextStyle* const known = styles.FindByName(name)) return known->GetId();

    auto style = std::make_unique<TextStyle>(*last);
    style->SetName(name);
    EditableTypeOptions place = last->GetDefaultPosition();
    const EditableTypeOptions& above = before->GetDefaultPosition();
    const int lines = verse - lastLine;
    place.DefaultDy += static_cast<int16_t>(lines * (place.DefaultDy - above.DefaultDy));
    place.DefaultDyInParts +=
        static_cast<int16_t>(lines * (place.DefaultDyInParts - above.DefaultDyInParts));
    style->SetDefaultPosition(place);
    return AddStyle(styles, std::move(style), NewStyleId::Derive, EditContext())->GetId();
}

StyleId FindVerseStyle(Music& music, int verse) {
    const StyleId* const lines[] = {
        &StyleIds::TextStaffSpaceHypenLyricsVerse1, &StyleIds::TextStaffSpaceHypenLyricsVerse2,
        &StyleIds::TextStaffSpaceHypenLyricsVerse3, &StyleIds::TextStaffSpaceHypenLyricsVerse4,
        &StyleIds::TextStaffSpaceHypenLyricsVerse5};
    return verse <= static_cast<int>(std::size(lines)) ? *lines[verse - 1]
                                                       : AddVerseStyle(music, verse);
}

} // namespace

LyricNode::LyricNode(const XMLNode& element)
    : verse_(std::max(element.GetAttribute(u"number").ToInt(), 1)),
      isChorus_(element.GetAttribute(u"name").ToLower().Contains(u"chorus")),
      hasExtender_(element.Has(u"extend")) {
    String text;
    for (const auto& child : element.GetChildren()) {
        if (child->Is(u"syllabic"))
            endsWord_ = child->GetText() != u"begin" && child->GetText() != u"middle";
        else if (child->Is(u"text"))
            text += child->GetText();
        else if (child->Is(u"elision"))
            text += u' ';
    }
    text_ = EscapeCodes(text);
}

std::shared_ptr<Item> LyricNode::CreateItem(ItemTarget& target) const {
    const StyleId style = isChorus_ ? StyleIds::TextStaffSpaceHypenLyricsChorus
                                    : FindVerseStyle(target.music, verse_);
    const Music& music = target.music;
    TextPlacement place;
    place.Complete(music, style, TextSide::OfStyle);
    auto lyric = std::make_shared<LyricItem>(
        position, StyledString(text_, place.style, &music.GetTextSource()), lineLength_,
        music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffLyric), place.dy);
    lyric->StoreVoices(GetVoices());
    const BarEditContext unrecorded(EditContext(), target.bar);
    lyric->SetNumNotes(noteCount_, unrecorded);
    lyric->SetSyllableType(
        endsWord_ ? LyricItem::Syllable::EndOfWord : LyricItem::Syllable::WithinWord, unrecorded);
    return lyric;
}
