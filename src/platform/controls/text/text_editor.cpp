/*
 * Edits formatted text through a selection and keeps what is needed to take edits back. Replacing,
 * typing and deleting end in Put, which records the edit, changes the text and sets the caret
 * behind it; composing goes past the undo list. Caret moves end in Select, which clips positions
 * and drops state tied to the old place. The layout is that of the last Arrange, so a caller
 * arranges again after a change before it moves by lines or asks for line ends or direction.
 */
#include "platform/controls/text/text_editor.h"

#include <algorithm>

namespace platform {

namespace {

constexpr size_t kMostEdits = 1000;

enum class CharacterKind : uint8_t { Blank, Word, Sign };

CharacterKind KindOf(char16_t unit) {
    if (unit == u' ' || unit == u'\t' || unit == u'\n' || unit == 0x00A0 || unit == 0x3000)
        return CharacterKind::Blank;
    // The apostrophe keeps "don't" one word.
    const bool isAsciiWord = (unit >= u'0' && unit <= u'9') || (unit >= u'A' && unit <= u'Z') ||
                             (unit >= u'a' && unit <= u'z') || unit == u'_' || unit == u'\'';
    // Units from 0x00C0 up count as letters, except this block with its dashes and quotation
    // marks.
    const bool isPunctuation = unit >= 0x2010 && unit < 0x2070;
    return isAsciiWord || (unit >= 0x00C0 && !isPunctuation) ? CharacterKind::Word
                                                             : CharacterKind::Sign;
}

// The sign in "5.5" or "1,5" belongs to the number.
CharacterKind KindAt(const std::u16string& units, int position) {
    const auto i = static_cast<size_t>(position);
    const auto isDigit = [&](size_t at) {
        return at < units.size() && units[at] >= u'0' && units[at] <= u'9';
    };
    // In "5." the point is a sign, because isDigit answers false past the end.
    const bool isDecimalSign =
        (units[i] == u'.' || units[i] == u',') && i > 0 && isDigit(i - 1) && isDigit(i + 1);
    return isDecimalSign ? CharacterKind::Word : KindOf(units[i]);
}

// In Hebrew, Arabic and others they are typed after their letter, and deleted before it.
bool IsVowelSign(const std::u16string& units, int position) {
    constexpr char16_t first = 0x0590;
    // The caller passes caret - 1, which is -1 at the start of the text.
    return position >= 0 && units[static_cast<size_t>(position)] >= first &&
           IsMark(units[static_cast<size_t>(position)]);
}

} // namespace

void TextEditor::Arrange(const TextFlow& flow, TextMeasure& measure) {
    TextFlow own = flow;
    // An empty text has no run to take a format from, so the layout is told the one that typing
    // would use.
    own.emptyFormat = TypingFormat();
    layout_.Build(text_, own, measure);
}

void TextEditor::Select(int anchor, int caret) {
    const int caretBefore = caret_;
    anchor_ = std::clamp(anchor, 0, text_.Length());
    caret_ = std::clamp(caret, 0, text_.Length());
    column_.reset();
    composed_ = 0;
    // A format chosen for the next typing survives a call that leaves the caret where it was with
    // nothing selected.
    if (caret_ != caretBefore || HasSelection()) typingFormat_.reset();
}

bool TextEditor::IsRightToLeft() const {
    return layout_.Lines()[static_cast<size_t>(layout_.LineOf(caret_))].isRightToLeft;
}

void TextEditor::SelectWordAt(int position) {
    const std::u16string& units = text_.Units();
    if (units.empty()) return;
    // A position at the very end means the last character.
    int start = std::clamp(position, 0, text_.Length() - 1);
    int end = start;
    const CharacterKind kind = KindAt(units, start);
    const auto belongs = [&](int i) { return KindAt(units, i) == kind; };
    while (start > 0 && belongs(start - 1))
        --start;
    while (end < text_.Length() && belongs(end))
        ++end;
    Select(start, end);
}

int TextEditor::WordBreak(int position, bool forward) const {
    const std::u16string& units = text_.Units();
    const auto kindAt = [&](int i) { return KindAt(units, i); };
    if (forward) {
        const int length = text_.Length();
        if (position >= length) return length;
        // In "ab, cd" going forward stops at 0, 2, 4 and 6: first past units of one kind, then
        // past the blanks behind them.
        for (const CharacterKind kind = kindAt(position);
             position < length && kind != CharacterKind::Blank && kindAt(position) == kind;)
            ++position;
        while (position < length && kindAt(position) == CharacterKind::Blank)
            ++position;
        return position;
    }
    // Backward the blanks go first, so from 4 in "ab, cd" it stops at 2, before the comma.
    while (position > 0 && kindAt(position - 1) == CharacterKind::Blank)
        --position;
    if (position == 0) return 0;
    for (const CharacterKind kind = kindAt(position - 1);
         position > 0 && kindAt(position - 1) == kind;)
        --position;
    return position;
}

int TextEditor::StepFrom(int position, Step step, bool forward) const {
    switch (step) {
    case Step::Character:
        return forward ? NextCharacter(text_.Units(), position)
                       : PreviousCharacter(text_.Units(), position);
    case Step::Word:
        return WordBreak(position, forward);
    case Step::LineEnd: {
        const TextLine& line = layout_.Lines()[static_cast<size_t>(layout_.LineOf(position))];
        return forward ? line.end : line.start;
    }
    case Step::Text:
        return forward ? text_.Length() : 0;
    }
    return position;
}

void TextEditor::MoveTo(int position, bool extend) {
    Select(extend ? anchor_ : position, position);
}

void TextEditor::Move(Step step, bool forward, bool extend) {
    // Leaving a selection with an arrow key goes to its end on that side.
    if (step == Step::Character && HasSelection() && !extend)
        return MoveTo(forward ? SelectionEnd() : SelectionStart(), false);
    MoveTo(StepFrom(caret_, step, forward), extend);
}

void TextEditor::MoveLines(int lines, bool extend) {
    const int column = column_.value_or(layout_.XOf(caret_));
    const int last = static_cast<int>(layout_.Lines().size()) - 1;
    const int line = std::clamp(layout_.LineOf(caret_) + lines, 0, last);
    MoveTo(layout_.PositionAt(text_.Units(), line, column), extend);
    // Set last, because MoveTo clears it through Select. Thus a way through a short line comes
    // back to the old x in the next long one.
    column_ = column;
}

FormatId TextEditor::TypingFormat() const {
    if (typingFormat_) return *typingFormat_;
    if (text_.Length() == 0) return baseFormat_;
    // A caret at 4 takes the format of character 3, a selection from 4 that of character 4, and a
    // caret at 0 that of the first.
    return text_.FormatAt(std::max(SelectionStart() - (HasSelection() ? 0 : 1), 0));
}

void TextEditor::SetText(std::u16string_view text) {
    // Read before the text is overwritten: the new text takes the format of the old one's first
    // character.
    baseFormat_ = text_.Length() > 0 ? text_.FormatAt(0) : TypingFormat();
    text_ = StyledText(text, baseFormat_);
    // The recorded positions belong to the old text.
    ForgetUndo();
    Select(0, 0);
    typingFormat_.reset();
}

void TextEditor::Put(int start, int end, const StyledText& text, bool canUndo, bool isTyping) {
    redo_.clear();
    if (!canUndo) {
        undo_.clear(); // the kept edits would no longer fit
    } else if (isTyping && start == end && !undo_.empty() && undo_.back().isTyping &&
               undo_.back().start + undo_.back().length == start) {
        // Typing that goes on where the last typed edit ended makes that edit longer: "abc" typed
        // at 5 is one edit of start 5 and length 3, and one Undo removes it.
        undo_.back().length += text.Length();
    } else {
        // A full list loses its oldest edit.
        if (undo_.size() == kMostEdits) undo_.erase(undo_.begin());
        undo_.push_back({start, text.Length(), text_.Copy(start, end), isTyping});
    }
    // Has to be asked before the text changes; if the edit empties the text, this is all that is
    // left of its format.
    const FormatId format = TypingFormat();
    text_.Replace(start, end, text);
    if (text_.Length() == 0) baseFormat_ = format;
    const int behind = start + text.Length();
    Select(behind, behind);
}

void TextEditor::Replace(std::u16string_view text, bool canUndo) {
    // Returning here keeps the redo list, which Put would clear.
    if (text.empty() && !HasSelection()) return;
    const FormatId format = TypingFormat();
    Put(SelectionStart(), SelectionEnd(), StyledText(text, format), canUndo, false);
}

void TextEditor::Type(std::u16string_view character) {
    const FormatId format = TypingFormat();
    Put(SelectionStart(), SelectionEnd(), StyledText(character, format), true, true);
}

void TextEditor::Delete(Step step, bool forward) {
    const bool takesSign =
        step == Step::Character && !forward && IsVowelSign(text_.Units(), caret_ - 1);
    // The step becomes a selection that Replace then removes. At the start or end of the text the
    // step goes nowhere, nothing is selected and no edit is recorded.
    if (!HasSelection()) anchor_ = takesSign ? caret_ - 1 : StepFrom(caret_, step, forward);
    if (HasSelection()) Replace({});
}

void TextEditor::Compose(std::u16string_view text) {
    if (text.empty() && !composed_) return;
    // The selected text goes as an edit of its own, which Undo can bring back.
    if (HasSelection()) Replace({});
    const FormatId format = TypingFormat();
    // With "ni" composed at 4 the caret is at 6, so the next call replaces 4 to 6.
    const int start = caret_ - composed_;
    text_.Replace(start, caret_, StyledText(text, format));
    const int length = static_cast<int>(text.size());
    Select(start + length, start + length);
    // Both of these follow Select, which resets them.
    composed_ = length;
    typingFormat_ = format;
}

bool TextEditor::TakeBack(Edits& from, Edits& to) {
    if (from.empty()) return false;
    const Edit edit = std::move(from.back());
    from.pop_back();
    const int end = edit.start + edit.length;
    // The opposite edit goes to the other list, so one method serves both ways. If "abc" replaced
    // "x" at 2, the edit with length 3 and "x" gives one with length 1 and "abc". It isn't marked
    // as typing, so later typing starts an edit of its own.
    to.push_back({edit.start, edit.before.Length(), text_.Copy(edit.start, end), false});
    if (text_.Length() > 0) baseFormat_ = text_.FormatAt(0); // for when it is empty
    text_.Replace(edit.start, end, edit.before);
    Select(edit.start, edit.start + edit.before.Length());
    return true;
}

bool TextEditor::Undo() {
    return TakeBack(undo_, redo_);
}

bool TextEditor::Redo() {
    if (!TakeBack(redo_, undo_)) return false;
    // TakeBack selects what it put in, and the next key would replace that.
    Select(caret_, caret_); // typing goes on
    return true;
}

void TextEditor::ForgetUndo() {
    undo_.clear();
    redo_.clear();
}

} // namespace platform
