/*
 * Turns a lyric element into one syllable of a verse. The constructor gathers the words, whether
 * the word goes on, and whether an extender starts or ends here. SetLine brings the length and the
 * number of notes from outside, and CreateItem then chooses style and height by verse. Nodes that
 * only tell of an earlier syllable make no item.
 */
#include "exchange/musicxml/nodes/lyric_node.h"

#include "document/import/score_texts.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "exchange/musicxml/text_placement.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/text/score_text_source.h"

#include <algorithm>
#include <iterator>

// "2", but also "part1verse2".
static int ReadVerse(const String& number) {
    const String text = number.Trimmed();
    int start = 0;
    // Without a digit in front, only the digits at the end count: in "part1verse2" start goes from
    // 11 back to 10, which leaves "2".
    if (!IsDigitChar(text.At(0)))
        for (start = text.Length(); start > 0 && IsDigitChar(text.At(start - 1)); --start) {
        }
    return std::max(text.Mid(static_cast<unsigned>(start)).ToInt(), 1);
}

LyricNode::LyricNode(const XMLNode& element)
    : verse_(ReadVerse(element.GetAttribute(u"number"))),
      isChorus_(element.GetAttribute(u"name").ToLower().Contains(u"chorus")) {
    String text;
    for (const auto& child : element.GetChildren()) {
        // An element can hold several syllables joined by elisions; the last syllabic decides
        // whether the word goes on.
        if (child->Is(u"syllabic"))
            endsWord_ = child->GetText() != u"begin" && child->GetText() != u"middle";
        else if (child->Is(u"text"))
            text += child->GetText();
        else if (child->Is(u"elision"))
            text += u' ';
    }
    // The text is kept with codes, so the file's own characters must be escaped to stay plain
    // words.
    text_ = EscapeFileText(text);

    // Files can name only the note that it begins at, or all that it goes on to.
    const XMLNode* const extender = element.Find(u"extend");
    if (!extender) return;
    const String type = extender->GetAttribute(u"type");
    // An extender without a type counts as a start.
    hasExtender_ = type != u"stop" && type != u"continue";
    // A stop that has words of its own is a syllable, and sets neither flag.
    endsExtender_ = type == u"stop" && text.IsEmpty();
}

std::shared_ptr<Item> LyricNode::CreateItem(ItemTarget& target) const {
    if (!IsSyllable()) return nullptr;
    const StyleId* const verses[] = {
        &StyleIds::TextStaffSpaceHypenLyricsVerse1, &StyleIds::TextStaffSpaceHypenLyricsVerse2,
        &StyleIds::TextStaffSpaceHypenLyricsVerse3, &StyleIds::TextStaffSpaceHypenLyricsVerse4,
        &StyleIds::TextStaffSpaceHypenLyricsVerse5};
    const int last = static_cast<int>(std::size(verses));
    const StyleId& style =
        isChorus_ ? StyleIds::TextStaffSpaceHypenLyricsChorus : *verses[std::min(verse_, last) - 1];
    const Music& music = target.music;
    TextPlacement place;
    place.Complete(music, style, TextSide::OfStyle);
    // Verses beyond the fifth share its style and go down line by line: verse 7 gives further = 2
    // and stands two line distances lower. The clamp stops this at kMostFurtherLines, so verses
    // past that share a height.
    const int further = isChorus_ ? 0 : std::clamp(verse_ - last, 0, LyricItem::kMostFurtherLines);
    place.dy = static_cast<int16_t>(place.dy - further * LyricItem::kLineDistance);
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
