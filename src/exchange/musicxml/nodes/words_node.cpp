/*
 * Gathers words as runs, each with its own weight and slant, and makes a staff text of them.
 * AppendTo also lets the runs be written into a text that another item is building.
 */
#include "exchange/musicxml/nodes/words_node.h"

#include "document/import/score_texts.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "score/music.h"
#include "score/text/score_text_source.h"
#include "score/text/text_item.h"
#include "score/text/text_style_change.h"

namespace {

// Several lines become one.
String JoinLines(const String& text) {
    String joined;
    // A line break and the white space after it give one space: "a", a break and "  b" become "a
    // b". A break at the very end leaves a space there.
    for (int from = 0; from < text.Length();) {
        const int end = text.FindFirst(u'\n', from);
        if (end < 0) return joined + text.Mid(from);
        joined += text.Mid(from, end - from) + u" ";
        from = end + 1;
        while (from < text.Length() && IsSpaceChar(text.At(from)))
            ++from;
    }
    return joined;
}

} // namespace

WordsNode::WordsNode(const XMLNode& element, TextSide side)
    : place_(TextPlacement::FromAttributes(element)), side_(side) {
    AddWords(element);
}

void WordsNode::AddWords(const XMLNode& element) {
    // Escaped once, here, so GetText gives escaped text as well.
    runs_.push_back({EscapeFileText(JoinLines(element.GetText())),
                     element.GetAttribute(u"font-weight").Trimmed() == u"bold",
                     element.GetAttribute(u"font-style").Trimmed() == u"italic"});
}

void WordsNode::AppendTo(StyledString& text) const {
    for (const Run& run : runs_) {
        // Both are set for each run, even to false, or a bold run would carry over into the next.
        text.AppendStyleChange(StyleToggleChange(TextToggle::Bold, run.isBold));
        text.AppendStyleChange(StyleToggleChange(TextToggle::Italic, run.isItalic));
        text.AppendText(run.text);
    }
}

String WordsNode::GetText() const {
    String text;
    for (const Run& run : runs_)
        text += run.text;
    return text;
}

std::shared_ptr<Item> WordsNode::CreateItem(ItemTarget& target) const {
    TextPlacement place = place_;
    // Works on a copy, as the method is const, and comes before the text is made, which needs the
    // style.
    place.Complete(target.music, StyleIds::TextStaffTechnique, side_);
    StyledString text(String(), place.style, &target.music.GetTextSource());
    AppendTo(text);
    return std::make_shared<Text>(position, text, GetVoices(), place.dx, place.dy);
}
